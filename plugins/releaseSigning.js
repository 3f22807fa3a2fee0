const { withAppBuildGradle } = require('expo/config-plugins')

// The template signs releases with a key that everybody has: anybody's "update" could take the app's place, and with it
// the sign-in and the tracks. The environment names the operator's own key; without one there is no release.

const KEY = `
        release {
            if (System.getenv('RANVIK_KEYSTORE')) {
                storeFile file(System.getenv('RANVIK_KEYSTORE'))
                storePassword System.getenv('RANVIK_KEYSTORE_PASSWORD')
                keyAlias System.getenv('RANVIK_KEY_ALIAS')
                keyPassword System.getenv('RANVIK_KEY_PASSWORD') ?: System.getenv('RANVIK_KEYSTORE_PASSWORD')
            }
        }`

const CHECK = `
// Only what makes a release needs the key.
gradle.taskGraph.whenReady { graph ->
    def makesRelease = graph.hasTask(':app:packageRelease') || graph.hasTask(':app:packageReleaseBundle')
    def missing = ['RANVIK_KEYSTORE', 'RANVIK_KEYSTORE_PASSWORD', 'RANVIK_KEY_ALIAS'].findAll { !System.getenv(it) }
    if (makesRelease && missing) {
        throw new GradleException("A release is signed with a key of your own: set \${missing.join(', ')}. The README describes them.")
    }
}
`

function replaceOnce(text, from, to) {
  if (text.split(from).length !== 2) throw new Error(`The Android template has changed: ${from}`)
  return text.replace(from, () => to)
}

module.exports = (config) =>
  withAppBuildGradle(config, ({ modResults, ...rest }) => {
    const release = /(\n {8}release \{[^}]*?)signingConfig signingConfigs\.debug/
    const [found, before] = modResults.contents.match(release) ?? []
    if (!found) throw new Error('The Android template has changed: no release that is signed')
    const signed = replaceOnce(modResults.contents, found, `${before}signingConfig signingConfigs.release`)
    const contents = `${replaceOnce(signed, '\n    signingConfigs {', `\n    signingConfigs {${KEY}`)}${CHECK}`
    return { modResults: { ...modResults, contents }, ...rest }
  })
