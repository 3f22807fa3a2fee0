// npm test: everything that has to hold before a change lands.
import { codeChecks, unitTests, vitest } from './check.mjs'
import { runLanes } from './lanes.mjs'
import { ensureBrowser, ensurePackages, tool } from './setup.mjs'

const build = (name) => ({ title: `Build: ${name}`, command: 'node', args: ['scripts/build.mjs', name] })
const journeys = (title, ...args) => ({ title, ...vitest('--config', 'e2e/vitest.config.mts', ...args) })
const androidJourneys = {
  title: 'Journeys in the Android app',
  command: tool('jest'),
  args: ['--config', 'e2e-android/jest.config.js'],
}
const RELEASE = 'e2e/releaseBuild.journey.ts'

ensurePackages()
ensureBrowser()
// Journeys in the browser mostly wait, as their users do; what computes fills the time between.
const inBackground = (step) => ({ ...step, inBackground: true })
await runLanes(
  [
    build('web'),
    journeys('Journeys in the browser', '--exclude', RELEASE),
    ...[build('release-web'), build('android'), journeys('Release builds', RELEASE)].map(inBackground),
  ],
  codeChecks,
  [unitTests, androidJourneys],
)
