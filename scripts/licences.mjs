// node scripts/licences.mjs: writes public/licences.txt, the licence texts of all that ships with the app: packages, and
// what Gradle adds to them. Run it after packages have changed, and when the app begins to use another part of one: a
// test only sees whether all of package.json and androidContents.mjs are there.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { LIBRARIES } from './androidContents.mjs'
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

const read = (name, file) => readFileSync(join(packages, name, file), 'utf8').trim()

/** What a package says of itself. Its text is null where it brings none. */
function packageOf(name) {
  if (!existsSync(join(packages, name, 'package.json'))) return null
  const { license, author, repository } = JSON.parse(read(name, 'package.json'))
  const file = readdirSync(join(packages, name)).find((one) => /^(licen[cs]e|copying)(\.\w+)?$/i.test(one))
  return { name, licence: license, author, source: repository?.url ?? repository, text: file ? read(name, file) : null }
}

/** The common licences as one package each has them, from the line below the copyright on. */
const below = (words, text) => text.slice(text.indexOf(words))
const TERMS = {
  MIT: below('Permission is hereby', read('react-native', 'LICENSE')),
  ISC: below('Permission to use', read('semver', 'LICENSE')),
  'BSD-2-Clause': below('Redistribution and use', read('entities', 'LICENSE')),
}

function termsOf(licence, holder) {
  if (licence === 'Apache-2.0') return read('kotlin-compiler', 'license/LICENSE.txt')
  return TERMS[licence] ? `Copyright (c) ${holder}\n\n${TERMS[licence]}` : `Licence: ${licence}`
}

/** Packages of one source share a text. Of those without an author there is one, and its files name this one. */
const textFor = ({ licence, author = 'Meta Platforms, Inc. and affiliates.', source, text }, all) =>
  text ?? all.find((one) => one.text && one.source === source)?.text ?? termsOf(licence, author.name ?? author)

// Some have code for the phone's side alone, which no source map names.
const { dependencies } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
const shipped = [...(await shippedPackages('web')), ...(await shippedPackages('android'))]
const names = [...new Set([...Object.keys(dependencies), ...shipped])].sort()
const found = names.flatMap((name) => packageOf(name) ?? [])
const users = [
  ...found.map((one) => [one.name, textFor(one, found)]),
  ...LIBRARIES.flatMap(({ licence, holder, libraries }) =>
    Object.keys(libraries).map((name) => [name, termsOf(licence, holder)]),
  ),
]
const byText = new Map()
for (const [name, text] of users) byText.set(text, [...(byText.get(text) ?? []), name])
const parts = [...byText].map(([text, names]) => `${names.join('\n')}\n\n${text}\n`)
writeFileSync(join(root, 'public/licences.txt'), parts.join(`\n${'-'.repeat(80)}\n\n`))
console.log(`public/licences.txt: ${users.length} packages and libraries`)
