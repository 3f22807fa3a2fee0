// The browser calls this for each `import()`. The bundler puts all that two of the later pages share into one
// script and would load it with the first page, which needs none of it: a fifth of what has to arrive before anything
// shows. The build marks that script (scripts/setup.mjs), and it comes here, with the first code that may need it.
const asyncRequire = require('expo/internal/async-require-module')

module.exports = (id, paths, name) => {
  const shared = document.querySelector('script[type=later]')
  // Without a mark, as while developing, the script is there already.
  if (!shared) return asyncRequire(id, paths, name)
  try {
    // Code that came with the first page needs nothing more.
    return asyncRequire(id, null, name)
  } catch {
    return globalThis.__loadBundleAsync(shared.getAttribute('src')).then(() => {
      shared.remove()
      return asyncRequire(id, paths, name)
    })
  }
}
