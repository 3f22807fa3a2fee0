const { createHash } = require('node:crypto')
const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// Transformed code has the build's settings written into it, so each set of them has a cache of its own.
const settings = Object.entries(process.env).filter(
  ([name]) => /^(RANVIK_|EXPO_PUBLIC_)/.test(name) && !/KEY/.test(name),
)
config.cacheVersion = createHash('sha256')
  .update(JSON.stringify([config.cacheVersion, settings.sort()]))
  .digest('hex')

// In the browser, an import() first sees to the code that several of the later pages share (see asyncRequire.web.js).
const ASYNC_REQUIRE = 'expo/internal/async-require-module'
const ownAsyncRequire = join(__dirname, 'src/platform/asyncRequire.web.js')
config.resolver.resolveRequest = (context, name, platform) =>
  platform === 'web' && name === ASYNC_REQUIRE && context.originModulePath !== ownAsyncRequire
    ? { type: 'sourceFile', filePath: ownAsyncRequire }
    : context.resolveRequest(context, name, platform)

module.exports = config
