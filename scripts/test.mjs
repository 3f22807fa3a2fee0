// npm test: everything that has to hold before a change lands.
import { check } from './check.mjs'
import { buildApp, ensureBrowser, ensurePackages, run, tool } from './setup.mjs'

ensurePackages()
ensureBrowser()
check()

console.log('\n— Journeys in the Android app')
if (!run(tool('jest'), ['--config', 'e2e-android/jest.config.js'])) {
  console.error('\nJourneys in the Android app: failed.')
  process.exit(1)
}

buildApp('web', 'web', { development: true })
buildApp('release-web', 'web', { development: false })
buildApp('android', 'android', { development: false })
console.log('\n— Journeys in the browser')
if (!run(tool('vitest'), ['run', '--config', 'e2e/vitest.config.mts'])) {
  console.error('\nJourneys: failed.')
  process.exit(1)
}
console.log('\nAll tests passed.')
