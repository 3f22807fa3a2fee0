/*
 * Tests runLanes from outside: each run starts a Node process that imports lanes.mjs, and the
 * tests compare its exit code and what it printed. The steps are small Node programs with a set
 * text, exit code and delay.
 */
import { spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

const LANES = fileURLToPath(new URL('lanes.mjs', import.meta.url))

/** A step that says something, after a while, and ends with a code. */
const step = (title: string, { says = 'noise', code = 0, after = 0, isQuick = false }) => ({
  title,
  command: process.execPath,
  args: ['-e', `setTimeout(() => { console.log(${JSON.stringify(says)}); process.exit(${code}) }, ${after})`],
  isQuick,
})

function run(...lanes: ReturnType<typeof step>[][]) {
  const script = `import { runLanes } from ${JSON.stringify(LANES)}; await runLanes(...${JSON.stringify(lanes)})`
  const { status, stdout } = spawnSync(process.execPath, ['--input-type=module', '-e', script], { encoding: 'utf8' })
  // Durations differ from run to run, so they are masked before comparing.
  return { status, said: stdout.replace(/\(\d+ s\)/g, '(… s)') }
}

test('a run that passes is a line for each step, and the counts', () => {
  // The delay lets Quick print first, as the lanes run side by side. Of the three lines only
  // "Tests" is a count.
  const suite = step('Suite', { says: 'noise\n      Tests  12 passed (12)\n   Start at  10:00', after: 300 })
  expect(run([step('Quick', {})], [suite])).toEqual({
    status: 0,
    said: '✓ Quick (… s)\n✓ Suite (… s)\n\nSuite\n      Tests  12 passed (12)\n\nAll passed.\n',
  })
})

test('a failure ends what takes long, lets the quick checks finish, and stands at the end with all it said', () => {
  const quick = [
    step('Style', { says: 'a comma\nis missing', code: 1, isQuick: true }),
    step('Dead code', { isQuick: true }),
    step('Types', { says: 'no number', code: 2, isQuick: true }),
  ]
  // Tests would take ten minutes, so the run returns soon only if Style's failure ends it.
  // Journeys, next in that lane, is then never started.
  const { status, said } = run(quick, [step('Tests', { after: 600_000 }), step('Journeys', {})])
  expect(status).toBe(1)
  expect(said).toBe(
    '✗ Style (… s)\n✓ Dead code (… s)\n✗ Types (… s)\n' +
      '\nNot run to the end: Tests, Journeys.\n' +
      '\n— Style\na comma\nis missing\n\n— Types\nno number\n\nFailed: Style, Types.\n',
  )
})
