const ReactNativeEnvironment = require('@react-native/jest-preset/jest/react-native-env')
const tsx = require('tsx/cjs/api')

// A worker that only runs out of work takes a second to tidy up its memory, and jest reports that as a leak.
if (process.send) process.once('beforeExit', () => process.exit())

/** Gives each test file a local server of its own. It runs outside, on plain Node, where no part of the app reaches it. */
module.exports = class extends ReactNativeEnvironment {
  async setup() {
    await super.setup()
    const { startDevServer } = tsx.require('../dev-server/server.ts', __filename)
    this.server = await startDevServer({ port: 0 })
    this.global.devServer = this.server
    this.global.serverWorld = globalThis
  }

  async teardown() {
    await this.server?.close()
    await super.teardown()
  }
}
