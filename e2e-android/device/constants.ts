import { nativeModule } from './nativeModules'

// The settings that the build put into the app: those of a development build that talks to the test's own local server.

for (const name of Object.keys(process.env)) if (name.startsWith('RANVIK_')) delete process.env[name]
process.env.EXPO_PUBLIC_DEVELOPMENT = '1'
process.env.RANVIK_API_BASE_URL = (globalThis as unknown as { devServer: { url: string } }).devServer.url

const settings = require('../../app.config').default

nativeModule('ExponentConstants', {
  manifest: JSON.stringify(settings),
  executionEnvironment: 'bare',
  statusBarHeight: 24,
})
