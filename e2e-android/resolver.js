const resolve = require('@react-native/jest-preset/jest/resolver')
const { resolver } = require('../metro.config')

/** What the bundler leaves out is missing here too, so that a page which needs it shows. */
module.exports = (name, options) => {
  const filePath = resolve(name, options)
  const { type } = resolver.resolveRequest({ resolveRequest: () => ({ filePath }) }, name, 'android')
  return type === 'empty' ? resolver.emptyModulePath : filePath
}
