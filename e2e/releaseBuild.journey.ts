import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { root } from '../scripts/setup.mjs'

const at = (path: string) => join(root, path)

/** All scripts of a build as one text; a phone's bytecode keeps its texts readable. */
const scriptsOf = (build: string) =>
  readdirSync(at(build), { recursive: true, encoding: 'utf8' })
    .filter((name) => /\.(js|hbc)$/.test(name))
    .map((name) => readFileSync(at(`${build}/${name}`), 'latin1'))
    .join('\n')

/** A text of each tool for development, which only that tool holds. */
const DEVELOPMENT_ONLY = { desk: 'ranvikDesk', 'local chat': '/api/chat-service' }

test.each(Object.entries(DEVELOPMENT_ONLY))('release builds hold nothing of the %s', (_, text) => {
  const builds = ['build/web', 'build/release-web', 'build/android']
  expect(builds.filter((build) => scriptsOf(build).includes(text))).toEqual(['build/web'])
})

test.each(['13800000001', 'ranvik-demo'])('no build holds %s of a demo account', (text) => {
  const builds = ['build/web', 'build/release-web', 'build/android']
  expect(builds.filter((build) => scriptsOf(build).includes(text))).toEqual([])
})
