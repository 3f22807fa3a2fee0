// npm run journey NAME: brings the build up to date and runs the journeys of that name through it.
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { buildApp, ensureBrowser, ensurePackages, giveUp, root, run, tool } from './setup.mjs'

const ENDING = '.journey.ts'

const journeysIn = (folder) =>
  readdirSync(join(root, folder))
    .filter((file) => file.endsWith(ENDING))
    .map((file) => `${folder}/${file.slice(0, -ENDING.length)}`)

const wanted = process.argv.slice(2)
const firstOption = wanted.findIndex((word) => word.startsWith('-'))
/** Both runners know `-t TEXT`, which picks the tests with that text in their title. */
const options = firstOption < 0 ? [] : wanted.splice(firstOption)

const all = [...journeysIn('e2e'), ...journeysIn('e2e-android')]
const chosen = wanted.flatMap((name) => {
  const found = all.filter((journey) => journey === name || journey.endsWith(`/${name}`))
  if (found.length === 0) giveUp(`There is no journey "${name}". These are:\n  ${all.join('\n  ')}`)
  return found
})
if (chosen.length === 0) giveUp(`Which journey? These are:\n  ${all.join('\n  ')}`)

const files = (folder) => chosen.filter((journey) => journey.startsWith(`${folder}/`)).map((name) => name + ENDING)
const inBrowser = files('e2e')
const onAndroid = files('e2e-android')

ensurePackages()
let passed = true
if (inBrowser.length > 0) {
  ensureBrowser()
  buildApp('web')
  if (chosen.includes('e2e/releaseBuild')) for (const name of ['release-web', 'android']) buildApp(name)
  passed = await run(tool('vitest'), ['run', '--config', 'e2e/vitest.config.mts', ...inBrowser, ...options])
}
if (onAndroid.length > 0) {
  passed = (await run(tool('jest'), ['--config', 'e2e-android/jest.config.js', ...onAndroid, ...options])) && passed
}
process.exit(passed ? 0 : 1)
