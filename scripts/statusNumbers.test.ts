/*
 * Runs the real linter over small generated files and checks that its plugin reports exactly the
 * faulty ones. Each example becomes a file named by its index, which is how a report is traced
 * back to its example.
 */
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { root, tool } from './setup.mjs'

const HARMLESS = [
  'answer.size === 412',
  'answer.size >= 500',
  'answer.status < 300',
  '[200, 201].includes(answer.status)',
  '{ switch (answer.status) { case 201: return 412 } }',
]
const FAULTS = [
  'answer.status === 412',
  'answer.status >= 500',
  '[200, 403].includes(answer.status)',
  '{ switch (answer.status) { case 201: case 412: return 1 } }',
]

test('a number is taken for a status only beside one', () => {
  const folder = join(mkdtempSync(join(tmpdir(), 'ranvik-lint-')), 'src')
  mkdirSync(folder)
  const examples = [...HARMLESS, ...FAULTS].map((code) => `export const example = (answer: Response) => ${code}\n`)
  for (const [index, code] of examples.entries()) writeFileSync(join(folder, `${index}.ts`), code)
  const lint = ['lint', `--config-path=${root}`, folder]
  const { stderr } = spawnSync(tool('biome'), lint, { cwd: root, encoding: 'utf8' })
  // Captures the index from the file name in a plugin report, and counts only reports that end in
  // this advice.
  const found = [...stderr.matchAll(/(\d+)\.ts:[\d:]+ plugin[\s\S]*?Ask server\/meaning\.ts/g)]
  // The harmless examples take 0 to 4, so 5 to 8 are expected. The sort compares as text, which
  // matches number order while indexes have one digit.
  expect(found.map(([, index]) => Number(index)).sort()).toEqual(FAULTS.map((_, index) => HARMLESS.length + index))
})
