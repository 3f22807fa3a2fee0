const { createHash } = require('node:crypto')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// Transformed code has the build's settings written into it, so each set of them has a cache of its own.
const settings = Object.entries(process.env).filter(
  ([name]) => /^(RANVIK_|EXPO_PUBLIC_)/.test(name) && !/KEY/.test(name),
)
config.cacheVersion = createHash('sha256')
  .update(JSON.stringify([config.cacheVersion, settings.sort()]))
  .digest('hex')

module.exports = config
