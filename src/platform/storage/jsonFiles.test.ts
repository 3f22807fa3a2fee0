/*
 * Runs `createJsonFiles` on real files and breaks it off at chosen points: killed processes, moves
 * that never end, a full disk, damaged or locked files and power cuts. A new call of
 * `createJsonFiles` stands for the next run of the app: what was held in memory is gone and only
 * the files remain. Where time matters, only `Date` is faked, so file calls still finish while
 * hours pass in a loop.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import * as realFiles from '../../../test/platform/files'
import { PowerCuts } from '../../../test/powerCuts'
import * as jsonFiles from './jsonFiles'

/**
 * `Date` is looked up at each call, so a clock that a test fakes or advances later counts here
 * too.
 */
const createJsonFiles = (files: jsonFiles.FilePrimitives) => jsonFiles.createJsonFiles(files, () => Date.now())
const anything = (value: unknown) => value
const at = (name: string) => join(realFiles.documentFolder, name)
const namesOf = (name: string) => readdirSync(realFiles.documentFolder).filter((found) => found.startsWith(name))

/** Lets a process save until a random moment, kills it, and checks what it left. */
async function killWhileSaving(folder: string, round: number): Promise<void> {
  // Rounds start a million apart, so numbers from different rounds can't be confused.
  const first = round * 1_000_000
  const saver = spawn(process.execPath, ['--import', 'tsx', 'test/keepSaving.ts', String(first)], {
    env: { ...process.env, RANVIK_DOCUMENTS: folder },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  let output = ''
  saver.stdout.on('data', (data) => {
    output += data
  })
  // Waits for the first report so that there is a saved state to check. The saver's end counts
  // too, or one that fails at its start would hang the test.
  await Promise.race([once(saver.stdout, 'data'), once(saver, 'close')])
  await new Promise((resolve) => setTimeout(resolve, Math.random() * 60))
  saver.kill('SIGKILL')
  await once(saver, 'close')

  const reported = Number(output.trimEnd().split('\n').at(-1))
  const { state } = JSON.parse(readFileSync(join(folder, 'state.json'), 'utf8'))
  // The kill can fall between a save and its report: after a reported 41 the file may hold 41 or
  // already 42.
  expect([reported, reported + 1]).toContain(state)
}

test('a kill at any moment leaves one of the last two states', async () => {
  const rows = Array.from({ length: 5 }, () => mkdtempSync(join(tmpdir(), 'ranvik-kill-')))
  await Promise.all(
    rows.map(async (folder) => {
      // Rounds in one folder follow each other, so each saver starts on what the last kill left;
      // only the five folders run side by side.
      for (let round = 0; round < 10; round += 1) await killWhileSaving(folder, round)
    }),
  )
})

test.each([{ hasCopies: true }, {}])(
  'a text that was whole outlasts a kill before it took its place: %j',
  async (options) => {
    const name = `killed-${Object.keys(options)}.json`
    await createJsonFiles(realFiles)(name, anything).save('before')
    // A move that never ends stands for the kill: the save gets its text written whole and then
    // hangs before the text takes its place.
    const never = () => new Promise<never>(() => {})
    const written = new Promise<void>((resolve) => {
      const writeText: typeof realFiles.writeText = (path, text) => realFiles.writeText(path, text).then(resolve)
      const killed = createJsonFiles({ ...realFiles, writeText, moveFile: never })
      void killed(name, anything, options).save('just set')
    })
    await written
    const file = createJsonFiles(realFiles)(name, anything, options)
    expect([await file.load(), await file.isOutdated()]).toEqual(['just set', false])
    // Half a text counts for nothing.
    writeFileSync(at(`${name}.new`), '"half of')
    // The half text is still there under its `.new` name. `load` passes over it, but the name
    // alone makes `isOutdated` true.
    expect([await file.load(), await file.isOutdated()]).toEqual(['just set', true])
  },
)

test('a kill while a file is removed leaves its last state or none', async () => {
  const options = { hasCopies: true }
  // A removal makes six deletions: the `.new` file and the file itself, for the older copy, the
  // newer copy and then the main file. After 5 the main file still gives "last"; with 6 the
  // removal runs to its end and nothing is left.
  for (let steps = 0; steps < 7; steps += 1) {
    const name = `removed-${steps}.json`
    const file = createJsonFiles(realFiles)(name, anything, options)
    // The second save also puts "second" into a copy. If the main file were deleted first, a kill
    // would bring that back.
    for (const state of ['first', 'second', 'last']) await file.save(state)
    let left = steps
    await new Promise<void>((resolve) => {
      const deleteFile: typeof realFiles.deleteFile = async (path) => {
        left -= 1
        if (left >= 0) return realFiles.deleteFile(path)
        resolve()
        return new Promise<never>(() => {})
      }
      void createJsonFiles({ ...realFiles, deleteFile })(name, anything, options)
        .remove()
        .then(resolve)
    })
    expect(await createJsonFiles(realFiles)(name, anything, options).load()).toBe(steps < 6 ? 'last' : null)
  }
})

test('saves of one file keep their order, whoever holds it', async () => {
  const jsonFile = createJsonFiles(realFiles)
  // Each save asks for an object of its own. The turns are kept by path, not by object, so the
  // last one called is still written last.
  await Promise.all(Array.from({ length: 20 }, (_, i) => jsonFile('order.json', anything).save(i)))
  expect(await jsonFile('order.json', anything).load()).toBe(19)
})

test.each([
  ['text that is no JSON', '{"version":1,'],
  ['a record that is refused', '{"version":2}'],
])('%s reads as nothing and is set aside', async (kind, content) => {
  const name = `${kind.replaceAll(' ', '-')}.json`
  writeFileSync(at(name), content)
  const file = createJsonFiles(realFiles)(name, (value) =>
    (value as { version: number }).version === 1 ? value : null,
  )
  expect(await file.load()).toBeNull()
  await file.save({ version: 1 })
  expect(await file.load()).toEqual({ version: 1 })
  // The damaged file was moved by the first `load`, so its content is unchanged and the save found
  // the name free.
  expect(readFileSync(at(`${name}.damaged-1`), 'utf8')).toBe(content)
})

test('a file that could not be read is kept when something new is saved', async () => {
  writeFileSync(at('locked.json'), '"precious"')
  let locked = true
  const jsonFile = createJsonFiles({
    ...realFiles,
    readText: (path) => (locked ? Promise.reject(new Error('busy')) : realFiles.readText(path)),
  })
  const file = jsonFile('locked.json', anything)
  // The failed read marks the content as unknown. That mark makes the next save move the old file
  // aside before it writes.
  expect(await file.load()).toBeNull()
  locked = false
  await file.save('new')
  expect(await file.load()).toBe('new')
  expect(namesOf('locked.json').map((name) => readFileSync(at(name), 'utf8'))).toContain('"precious"')
})

test('a file with copies outlasts a disk that is full for an hour, and then a damaged file', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  let isFull = false
  const jsonFile = createJsonFiles({
    ...realFiles,
    writeText: async (path, text) => {
      // Leaves an empty file before it fails, as a full disk can, so the test also covers what a
      // broken write leaves behind.
      await realFiles.writeText(path, isFull ? '' : text)
      if (isFull) throw new Error('no space left')
    },
  })
  const file = jsonFile('kept.json', anything, { hasCopies: true })
  // The 61 seconds between saves are more than the 60 a file needs to settle, so each save moves
  // the main file into the newer copy. After three the main file holds 2 and the copies 1 and 0.
  for (let minute = 0; minute < 3; minute += 1) {
    await file.save(minute)
    vi.advanceTimersByTime(61_000)
  }
  isFull = true
  // Each try fails while writing the `.new` file, before the copies are touched, so sixty failures
  // push none out.
  for (let attempt = 0; attempt < 60; attempt += 1) {
    await file.save('more').catch(() => {})
    vi.advanceTimersByTime(60_000)
  }
  expect(await jsonFile('kept.json', anything, { hasCopies: true }).load()).toBe(2)
  isFull = false
  await file.save('last')
  writeFileSync(at('kept.json'), '')
  // Saving "last" moved the settled 2 into the newer copy, and that is read once the main file
  // turns out empty.
  expect(await createJsonFiles(realFiles)('kept.json', anything, { hasCopies: true }).load()).toBe(2)
  vi.useRealTimers()
})

/** Each power cut takes the last half minute of everything, and the next run of the app begins. */
function phoneWithBattery(options: jsonFiles.Safeguards) {
  const cuts = new PowerCuts()
  // Each call is made on the real files first and then reported, so `cuts` hears only of changes
  // that took place.
  const files = {
    ...realFiles,
    async writeText(path: string, text: string | readonly string[]) {
      await realFiles.writeText(path, text)
      cuts.written(path)
    },
    async appendText(path: string, text: string) {
      await realFiles.appendText(path, text)
      cuts.appended(path, text)
    },
    async moveFile(from: string, to: string) {
      await realFiles.moveFile(from, to)
      cuts.moved(from, to)
    },
  }
  return {
    cuts,
    // Each launch forgets when files were written, so whether one has settled must be told from
    // the files' own times. A stored 0 is refused and reads as nothing.
    launch: () => createJsonFiles(files)<number>('often.json', (value) => Number(value) || null, options),
  }
}

test.each([
  ['for seconds each day', 86_400],
  ['anew every few seconds', 3],
])('a file with copies outlasts a battery that dies while the app is opened %s', async (_, pause) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { cuts, launch } = phoneWithBattery({ hasCopies: true })
  for (let run = 0; run < 100; run += 1) {
    vi.advanceTimersByTime(pause * 1000)
    const file = launch()
    await file.load()
    await file.save(Date.now())
    vi.advanceTimersByTime(5000)
  }
  cuts.happen()
  // Finding nothing counts as time 0, which makes the loss decades long and fails the test.
  const lostMs = Date.now() - ((await launch().load()) ?? 0)
  // With a pause of 3 the limit is 150 seconds, the two and a half minutes that `hasCopies`
  // allows. With 86,400 it is 86,410, enough to fall back by one run of 86,405 seconds.
  expect(lostMs).toBeLessThanOrEqual(Math.max(150, pause + 10) * 1000)
  vi.useRealTimers()
})

describe('a file with a log', () => {
  beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }))
  afterEach(() => vi.useRealTimers())

  test('loses no more than half a minute to dying batteries, however often it changes', async () => {
    const { cuts, launch } = phoneWithBattery({ hasLog: true })
    let state = 0
    // Seconds that each run lasts before its power cut, from well below the half minute to several
    // minutes.
    for (const seconds of [40, 90, 200, 3, 31, 64, 500]) {
      const file = launch()
      const found = (await file.load()) ?? 0
      // The state grows by one each second, so the difference is the number of seconds lost.
      expect(state - found).toBeLessThanOrEqual(30)
      // Counting goes on from what survived, so the loss of one cut isn't added to the next.
      state = found
      for (let second = 0; second < seconds; second += 1) {
        vi.advanceTimersByTime(1000)
        state += 1
        await file.save(state)
      }
      cuts.happen()
    }
    // The log is begun anew each minute.
    expect((await realFiles.listFiles('often-log')).length).toBeLessThanOrEqual(3)
  })

  test('is gone with all that it had once it is removed', async () => {
    const { launch } = phoneWithBattery({ hasLog: true })
    await launch().save(5)
    // This launch has not written the log itself, so the removal must find it on the disk.
    await launch().remove()
    expect(await launch().load()).toBeNull()
  })
})
