// node scripts/licences.mjs: writes public/licences.txt, the licence texts of all packages whose code ships with the app.
// Run it after packages have changed, and when the app begins to use another part of one: a test only sees whether all
// of package.json are there. Gradle's own libraries are not among them.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { giveUp, root, run, TEST_RELEASE, temporaryFolder, tool } from './setup.mjs'

const packages = join(root, 'node_modules')

/** The packages that a release is made from, as its source map names them. */
async function shippedPackages(platform) {
  const folder = temporaryFolder('licences')
  const settings = { ...TEST_RELEASE, CI: '1', EXPO_NO_TELEMETRY: '1' }
  const args = ['export', '--platform', platform, '--source-maps', '--no-bytecode', '--output-dir', folder]
  if (!(await run(tool('expo'), args, settings))) giveUp('The build failed; the reason stands above.')
  const maps = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.map'))
  const sources = maps.flatMap((name) => JSON.parse(readFileSync(join(folder, name), 'utf8')).sources)
  return sources.flatMap((source) => source.match(/.*node_modules\/((?:@[^/]+\/)?[^/]+)\//)?.[1] ?? [])
}

function licenceOf(name) {
  const folder = join(packages, name)
  if (!existsSync(join(folder, 'package.json'))) return null
  const { license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'))
  const file = readdirSync(folder).find((one) => /^(licen[cs]e|copying)(\.\w+)?$/i.test(one))
  return { name, text: file ? readFileSync(join(folder, file), 'utf8').trim() : `Licence: ${license}` }
}

// Some have code for the phone's side alone, which no source map names.
const { dependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const shipped = [...(await shippedPackages('web')), ...(await shippedPackages('android'))]
const names = [...new Set([...Object.keys(dependencies), ...shipped])].sort()
const byText = new Map()
for (const { name, text } of names.flatMap((name) => licenceOf(name) ?? [])) {
  byText.set(text, [...(byText.get(text) ?? []), name])
}
const parts = [...byText].map(([text, users]) => `${users.join('\n')}\n\n${text}\n`)
writeFileSync(join(root, 'public/licences.txt'), parts.join(`\n${'-'.repeat(80)}\n\n`))
console.log(`public/licences.txt: ${names.length} packages`)
