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

// What packages load for features of theirs that the app doesn't use: the checks of style sheets and maps of their source,
// drawings written as text again, the router's native tabs, toolbars and experimental stack.
const UNUSED = [
  'css-tree/data',
  'css-tree/lib/generator/sourceMap',
  'dom-serializer/lib',
  'expo-symbols/build',
  '@expo/ui/src/jetpack-compose/index',
  'expo-router/build/layouts/experimental-stack',
].map((part) => `/node_modules/${part}`)

config.resolver.resolveRequest = (context, name, platform) => {
  if (platform === 'web' && name === ASYNC_REQUIRE && context.originModulePath !== ownAsyncRequire) {
    return { type: 'sourceFile', filePath: ownAsyncRequire }
  }
  const found = context.resolveRequest(context, name, platform)
  return UNUSED.some((part) => found.filePath?.includes(part)) ? { type: 'empty' } : found
}

module.exports = config
