const { CodeGenerator, withAppBuildGradle } = require('expo/config-plugins')

// The template signs releases with a key that everybody has: anybody's "update" could take the app's place, and with it
// the sign-in and the tracks. The environment names the operator's own key; without one there is no release.

const KEY = `        release {
            if (System.getenv('RANVIK_KEYSTORE')) {
                storeFile file(System.getenv('RANVIK_KEYSTORE'))
                storePassword System.getenv('RANVIK_KEYSTORE_PASSWORD')
                keyAlias System.getenv('RANVIK_KEY_ALIAS')
                keyPassword System.getenv('RANVIK_KEY_PASSWORD') ?: System.getenv('RANVIK_KEYSTORE_PASSWORD')
            }
        }`

const CHECK = `// Only what makes a release needs the key.
gradle.taskGraph.whenReady { graph ->
    def makesRelease = graph.hasTask(':app:packageRelease') || graph.hasTask(':app:packageReleaseBundle')
    def missing = ['RANVIK_KEYSTORE', 'RANVIK_KEYSTORE_PASSWORD', 'RANVIK_KEY_ALIAS'].findAll { !System.getenv(it) }
    if (makesRelease && missing) {
        throw new GradleException("A release is signed with a key of your own: set \${missing.join(', ')}. The README describes them.")
    }
}`

/** Over a project that was generated before, the new lines take the place of the old ones. */
const insert = (src, tag, newSrc, anchor, offset) =>
  CodeGenerator.mergeContents({ src, tag, newSrc, anchor, offset, comment: '//' }).contents

module.exports = (config) =>
  withAppBuildGradle(config, ({ modResults, ...rest }) => {
    const release = /(\n {8}release \{[^}]*?signingConfig signingConfigs\.)(debug|release)/
    if (!release.test(modResults.contents)) {
      throw new Error('The Android template has changed: no release that is signed')
    }
    const signed = modResults.contents.replace(release, '$1release')
    const withKey = insert(signed, 'ranvik-key', KEY, /^ {4}signingConfigs \{/, 1)
    const contents = insert(withKey, 'ranvik-key-check', CHECK, /^dependencies \{/, 0)
    return { modResults: { ...modResults, contents }, ...rest }
  })
