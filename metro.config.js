const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)

// Transformed code has the kind of build written into it, so each kind keeps a cache of its own.
config.cacheVersion = `${config.cacheVersion ?? ''}${process.env.EXPO_PUBLIC_DEVELOPMENT === '1' ? 'development' : 'release'}`

module.exports = config
