/*
 * Checks that downloaded roadbooks outlast restarts, kills, full disks and bad networks. The tests
 * work with real files and the tests' own server. `startApp` loads the cache module anew, so that
 * only the disk carries anything over, and wraps the calls to the disk so that a test can count,
 * fail or hold them. `versionsOf` then plays one more start and tells what a user can open. The
 * documents are fetched once and shared, while the folder is emptied before each test.
 */
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import * as byteFiles from '../../../test/platform/byteFiles'
import * as files from '../../../test/platform/files'
import { fetchCurrentStageRoadbook } from './roadbookApi'
import type { RoadbookDocument } from './roadbookDocument'
import { countMissingPictures } from './roadbookPictures'

const { accounts, events } = devServer().state
const token = accounts.issueTokens(accounts.byId('user-linyuan') as never).access_token

/** A few boxes with bitmaps, a drawing and symbols. */
async function download(stageId = 'stage-yadan-2'): Promise<RoadbookDocument> {
  const document = await fetchCurrentStageRoadbook(token, 'event-yadan', stageId)
  // Six boxes keep the many downloads short. The copy is a new object, so `turnOf` knows no turn
  // for it and gives 0.
  return { ...document, items: document.items.slice(0, 6) }
}
const first = await download()
// Has to stand between the two downloads: `first` is the version before this publication and
// `second` the one after it, both of the same stage.
events.publishRoadbook('event-yadan', 'stage-yadan-2')
const second = await download()
const otherStage = await download('stage-yadan-4')

const ROOT = join(files.documentFolder, 'ranvik-roadbooks')
const put = (path: string, text: string) => {
  mkdirSync(join(ROOT, path, '..'), { recursive: true })
  writeFileSync(join(ROOT, path), text)
}
const filesBelow = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => statSync(join(folder, name)).isFile())

type Step = (name: string, ...details: unknown[]) => unknown

/** How many calls the disk is working on. */
let underWay = 0

/** The app after a start on the same disk. `beforeStep` sees each call for the disk, and can fail it or hold it up. */
async function startApp(beforeStep: Step = () => {}) {
  // Without this the import below would hand back the module already loaded, with all that it
  // remembers.
  vi.resetModules()
  // What the pattern matches is passed on untouched. `documentFolder` is one of these: it is a
  // text, and a wrapper would make a function of it.
  const watched = (module: object) =>
    Object.fromEntries(
      Object.entries(module).map(([name, call]) => [
        name,
        /Now$|^at$|Place$|Folder$/.test(name)
          ? call
          : async (...details: unknown[]) => {
              // Waits before the call is counted, so a step that a test holds for good is not
              // under way, and waiting for `underWay` to reach 0 comes to an end.
              await beforeStep(name, ...details)
              underWay += 1
              try {
                return await call(...details)
              } finally {
                underWay -= 1
              }
            },
      ]),
    )
  // Must come before the import, since it affects only later ones. The tests' own use of these
  // modules goes past the wrappers.
  vi.doMock('../../../test/platform/files', () => watched(files))
  vi.doMock('../../../test/platform/byteFiles', () => watched(byteFiles))
  return import('./roadbookCache')
}

/** The versions that a user can open, after a check that each picture is on the disk. */
async function versionsOf(userId: string): Promise<string[]> {
  const documents = await (await startApp()).loadDownloadedRoadbooksForUser(userId)
  for (const document of documents) {
    expect(countMissingPictures(document)).toBe(0)
    const pictures = [...JSON.stringify(document).matchAll(/"(ranvik-roadbooks\/[^"]+)"/g)].map(([, path]) => path)
    // Six boxes have more than six pictures between them; without this check the loop below could
    // pass with nothing to look at.
    expect(pictures.length).toBeGreaterThan(6)
    for (const path of pictures) expect(statSync(join(files.documentFolder, path as string)).size).toBeGreaterThan(0)
  }
  return documents.map(({ currentVersion }) => currentVersion.id)
}

const [V1, V2, OTHER] = [first, second, otherStage].map(({ currentVersion }) => currentVersion.id) as [
  string,
  string,
  string,
]

beforeEach(() => {
  rmSync(ROOT, { recursive: true, force: true })
  // An app that a test has left tidies up no more.
  const start = setTimeout
  // Timers of a minute or more never fire, and shorter ones go to the function kept above, as the
  // stub would otherwise call itself. Tests that want the tidying up put fake timers in its place.
  vi.stubGlobal('setTimeout', (then: () => void, ms = 0) => (ms < 60_000 ? start(then, ms) : undefined))
})
afterEach(() => devServer().moods.calm())

test('a roadbook is there after a restart, until a new version replaces it with all its pictures', async () => {
  const app = await startApp()
  const saved = await app.saveDownloadedRoadbook(first, 'lin')
  await app.saveDownloadedRoadbook(otherStage, 'lin')
  expect(saved.items[5]?.tulipImageSvgXml).toContain('<svg')
  expect(await versionsOf('lin')).toEqual([V1, OTHER])
  expect(await versionsOf('su')).toEqual([])

  // Set before the save, so that the timer it starts is a fake one. Only `setTimeout` is faked;
  // the disk and the network go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  await app.saveDownloadedRoadbook(second, 'lin')
  const oldPictures = () => filesBelow(ROOT).filter((name) => name.includes(V1))
  // A battery that dies now brings the version before back, with its pictures.
  expect(oldPictures()).not.toEqual([])
  await vi.advanceTimersByTimeAsync(120_000)
  vi.useRealTimers()
  // The advanced timer only starts the deleting, which happens on the real disk and has to be
  // waited for.
  await expect.poll(oldPictures).toEqual([])
  // The replaced roadbook moves to the end of the list.
  expect(await versionsOf('lin')).toEqual([OTHER, V2])

  // After a replacement the new version must open even with this file emptied, so its text has to
  // be found elsewhere. A document that was saved only once has no such help, as the test of
  // damaged documents shows.
  writeFileSync(join(ROOT, 'users/lin/event-yadan-stage-yadan-2.json'), '')
  expect(await versionsOf('lin')).toEqual([OTHER, V2])
})

test('a disk that has no room for the document leaves what was there, and says so', async () => {
  await (await startApp()).saveDownloadedRoadbook(first, 'lin')
  // Only the text with the boxes fails to be written; other small files still find room.
  const app = await startApp((name, _path, text) => {
    if (name === 'writeText' && String(text).includes('"items"')) throw new Error('no space left')
  })
  await expect(app.saveDownloadedRoadbook(second, 'lin')).rejects.toThrow('空间')
  expect(await versionsOf('lin')).toEqual([V1])
})

test('pictures leave the last of the phone to the roadbook itself, and come when there is room', async () => {
  let left = 4
  // Sets the free space anew before each watched call. The fourth picture brings `left` from 1 to
  // 0, and from then on the disk reports 1 MB instead of 1 GB.
  const app = await startApp((name) => {
    if (name === 'downloadFile') left -= 1
    byteFiles.disk.freeBytes = left > 0 ? 1e9 : 1e6
  })
  const stored = await app.saveDownloadedRoadbook(first, 'lin')
  expect(stored.isDiskFull).toBe(true)
  expect(countMissingPictures(stored)).toBeGreaterThan(0)
  // The gaps and the mark of the full disk are stored too, so a later start knows that something
  // is still to come.
  expect(await app.loadDownloadedStageRoadbook('event-yadan', 'stage-yadan-2', 'lin')).toEqual(stored)
  left = 1e3
  expect(await app.completeRoadbook(stored, 'lin')).not.toHaveProperty('isDiskFull', true)
  expect(await versionsOf('lin')).toEqual([V1])
})

test.each<[string, () => Step]>([
  [
    'a lost connection',
    () => {
      devServer().moods.unreachable({ path: /tulip-[3-6]/ })
      return () => {}
    },
  ],
  [
    'a login page',
    () => {
      devServer().moods.loginPage({ path: /\/media\// })
      return () => {}
    },
  ],
  [
    'a network that lets nobody through yet',
    () => {
      devServer().moods.refuse(403, { path: /notes-/ })
      return () => {}
    },
  ],
  [
    'an overloaded server',
    () => {
      devServer().moods.refuse(503, { path: /notes-/ })
      return () => {}
    },
  ],
])('%s costs a corrected roadbook some pictures, and the next download fetches those alone', async (_, arrange) => {
  const { state, moods } = devServer()
  await (await startApp()).saveDownloadedRoadbook(first, 'lin')
  // `arrange` runs only here, after the first version was saved over a good network. That is why
  // the table holds functions and not moods already set.
  const app = await startApp(arrange())
  const stored = await app.saveDownloadedRoadbook(second, 'lin')
  const missing = countMissingPictures(stored)
  expect(missing).toBeGreaterThan(0)
  expect(await app.loadDownloadedStageRoadbook('event-yadan', 'stage-yadan-2', 'lin')).toEqual(stored)

  moods.calm()
  const before = state.requestsTo('/media/').length
  await app.saveDownloadedRoadbook(second, 'lin')
  // Pictures that came the first time must not be requested again.
  expect(state.requestsTo('/media/').length - before).toBeLessThanOrEqual(missing)
  expect(await versionsOf('lin')).toEqual([V2])
})

test('a first download keeps what arrived; a picture that the server lacks stops no new version', async () => {
  const app = await startApp()
  devServer().moods.unreachable({ path: 'tulip-2' })
  const partial = await app.saveDownloadedRoadbook(first, 'lin')
  // The box keeps the address on the server while it has no local file, so a later download can
  // still fetch the picture.
  expect(partial.items[1]).toMatchObject({ tulipImageUrl: first.items[1]?.tulipImageUrl, tulipImageLocalUri: null })
  expect(countMissingPictures(partial)).toBe(1)

  devServer().moods.calm()
  await app.saveDownloadedRoadbook(first, 'lin')
  expect(await versionsOf('lin')).toEqual([V1])

  // What the server doesn't have is not missing, also after a restart.
  devServer().moods.refuse(404, { path: 'tulip-2' })
  // Unlike a lost connection, a 404 is an answer: the address is noted in the document, and
  // `versionsOf` below finds no picture missing.
  expect(await app.saveDownloadedRoadbook(second, 'lin')).toMatchObject({
    notOnServer: [second.items[1]?.tulipImageUrl],
  })
  expect(await versionsOf('lin')).toEqual([V2])
})

test('what the phone has of the next version stays while the one before is tidied up', async () => {
  const app = await startApp()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  await app.saveDownloadedRoadbook(first, 'lin', { nextVersion: () => V2 })
  // Throws when the new version wants to take the old one's place. By then its pictures have come,
  // and those are what must stay.
  const mayReplace = () => {
    throw new Error('赛前检查已通过')
  }
  await expect(app.saveDownloadedRoadbook(second, 'lin', { mayReplace })).rejects.toThrow('赛前检查已通过')
  const next = () => filesBelow(ROOT).filter((name) => name.includes(V2)).length
  const all = next()
  expect(all).toBeGreaterThan(6)
  // Belongs to neither version, so the tidying up has to remove it. Once it is gone the tidying
  // has run, and only then does the unchanged count below prove anything.
  const old = 'users/lin/assets/event-yadan/stage-yadan-2/assets/v0/killed/001.png'
  put(old, 'left over')
  await vi.advanceTimersByTimeAsync(120_000)
  vi.useRealTimers()
  await expect.poll(() => existsSync(join(ROOT, old))).toBe(false)
  expect(next()).toBe(all)
})

test('a download goes on with the pictures that a killed one has brought whole', async () => {
  const { state } = devServer()
  const fetched = async (work: () => Promise<unknown>) => {
    const before = state.requestsTo('/media/').length
    await work()
    return state.requestsTo('/media/').length - before
  }
  let pictures = 0
  // Lets ten pictures through and holds every later one for good, so this save never ends.
  const killed = await startApp((name) => (name === 'downloadFile' && ++pictures > 10 ? new Promise(() => {}) : null))
  void killed.saveDownloadedRoadbook(first, 'lin')
  await vi.waitFor(() => expect(pictures).toBeGreaterThan(10))
  // The pictures let through must be whole on the disk before the next app starts.
  while (underWay > 0) await new Promise(setImmediate)
  const [empty = ''] = filesBelow(ROOT).filter((name) => name.includes('tulip'))
  // An empty file must not pass for a picture. Ten came and one is spoilt, so the next download
  // saves 9 requests.
  writeFileSync(join(ROOT, empty), '')
  const rest = await fetched(async () => (await startApp()).saveDownloadedRoadbook(first, 'lin'))
  rmSync(ROOT, { recursive: true })
  const all = await fetched(async () => (await startApp()).saveDownloadedRoadbook(first, 'lin'))
  expect(rest).toBe(all - 9)
  expect(await versionsOf('lin')).toEqual([V1])
})

/** Saves in an app that is killed when it wants to take the step after `steps`; false when it came to that. */
async function saveUntilKilled(document: RoadbookDocument, steps: number): Promise<boolean> {
  let left = steps
  let kill = () => {}
  const killed = new Promise<boolean>((resolve) => {
    kill = () => resolve(false)
  })
  const app = await startApp(() => {
    // With `steps` at 2 the first two calls go through; the third reports the kill and hangs, like
    // all after it.
    left -= 1
    if (left >= 0) return
    kill()
    return new Promise(() => {})
  })
  // A held step keeps the save from ending, so the kill wins the race.
  const isSaved = await Promise.race([killed, app.saveDownloadedRoadbook(document, 'lin').then(() => true)])
  // What the disk was already doing gets done.
  do await new Promise(setImmediate)
  while (underWay > 0)
  return isSaved
}

test('a kill at any step of a download leaves the old or the new version, complete', async () => {
  const before = join(files.documentFolder, 'before')
  await (await startApp()).saveDownloadedRoadbook(first, 'lin')
  cpSync(ROOT, before, { recursive: true })
  const found: string[] = []
  // Moves the kill one call further each round, from before the first call on, until a save gets
  // through without one.
  for (let steps = 0, isSaved = false; !isSaved; steps += 1) {
    rmSync(ROOT, { recursive: true })
    cpSync(before, ROOT, { recursive: true })
    isSaved = await saveUntilKilled(second, steps)
    const versions = await versionsOf('lin')
    // Never none and never both, wherever the kill fell.
    expect(versions).toHaveLength(1)
    found.push(...versions)
  }
  // Another test expects nothing but the roadbooks' folder here.
  rmSync(before, { recursive: true })
  // Both outcomes must have come up, or the kills all fell on one side of the replacement.
  expect(new Set(found)).toEqual(new Set([V1, V2]))
})

test('a kill at any step of the first download loses no document that was written', async () => {
  for (let steps = 0, isSaved = false; !isSaved; steps += 1) {
    rmSync(ROOT, { recursive: true, force: true })
    // This catalog is readable and lists nothing, so a document written just before the kill can't
    // count on the catalog being taken for lost.
    put('catalog-lin.json', '{"version":1,"ownerUserId":"lin","entries":[]}')
    isSaved = await saveUntilKilled(first, steps)
    const versions = await versionsOf('lin')
    // Asked afterwards: what was written whole takes its place when it is read.
    const isWritten = existsSync(join(ROOT, 'users/lin/event-yadan-stage-yadan-2.json'))
    expect(versions).toEqual(isWritten ? [V1] : [])
  }
})

test.each(['..', '.', '../..', '../lin', 'users', 'catalog'])('the id "%s" leads nowhere', async (id) => {
  const app = await startApp()
  await app.saveDownloadedRoadbook(first, 'lin')
  const own = filesBelow(ROOT)
  const evil: RoadbookDocument = {
    ...first,
    event: { ...first.event, eventId: id },
    stage: { ...(first.stage as NonNullable<RoadbookDocument['stage']>), id },
    currentVersion: { ...first.currentVersion, id },
  }
  for (const userId of ['su', id, null]) {
    // The first save finds nothing under this id, the second has something to replace, so both
    // ways are taken with it.
    await app.saveDownloadedRoadbook(evil, userId)
    await app.saveDownloadedRoadbook(evil, userId)
  }
  // More files may have come, but none of the first user's may be gone.
  expect(filesBelow(ROOT)).toEqual(expect.arrayContaining(own))
  // On a busy machine the clock has kept its time beside them.
  const kept = readdirSync(files.documentFolder).filter((name) => name !== 'ranvik-clock.json')
  expect(kept).toEqual(['ranvik-roadbooks'])
  expect(readdirSync(join(ROOT, 'users/lin')).sort()).toEqual(['assets', 'event-yadan-stage-yadan-2.json'])
  expect(await versionsOf('lin')).toEqual([V1])
  // The odd id is no reason to refuse the document: it is stored and found again under that id.
  expect(await app.loadDownloadedStageRoadbook(id, id, 'su')).toMatchObject({ currentVersion: { id } })
})

test.each([
  ['damaged', () => put('catalog-lin.json', '{"version":1,')],
  ['lost', () => rmSync(join(ROOT, 'catalog-lin.json'))],
])('a catalog that is %s is made again from the folder, also by a download', async (_, spoil) => {
  const app = await startApp()
  await app.saveDownloadedRoadbook(first, 'lin')
  await app.saveDownloadedRoadbook(otherStage, 'lin')
  spoil()
  expect((await versionsOf('lin')).sort()).toEqual([V1, OTHER])
  // This time a download is the first to meet the spoilt catalog, and it must not lose the other
  // stage by writing a new one with its own entry alone.
  spoil()
  await (await startApp()).saveDownloadedRoadbook(second, 'lin')
  expect(await versionsOf('lin')).toEqual([OTHER, V2])
})

test('a damaged document hides no other one', async () => {
  const app = await startApp()
  await app.saveDownloadedRoadbook(first, 'lin')
  await app.saveDownloadedRoadbook(otherStage, 'lin')
  // Breaks off in the middle, as a write that was cut short would.
  put('users/lin/event-yadan-stage-yadan-2.json', '{"cacheSchemaVersion":3,"items":[')
  expect(await versionsOf('lin')).toEqual([OTHER])
})

test('what an earlier version has stored as it was sent is read as an answer is, and keeps its pictures', async () => {
  const saved = await (await startApp()).saveDownloadedRoadbook(first, 'lin')
  const [box, ...others] = saved.items
  // Values of the wrong type become undefined, while the distance '0' is read as the number 0. The
  // local paths in the box have to come through unchanged.
  const spoilt = {
    ...saved,
    currentVersion: { ...saved.currentVersion, itemCount: [6] },
    items: [{ ...box, title: { zh: '起点' }, seqNo: {}, distanceM: '0' }, ...others],
  }
  put('users/lin/event-yadan-stage-yadan-2.json', JSON.stringify(spoilt))
  const [read] = await (await startApp()).loadDownloadedRoadbooksForUser('lin')
  const sound = { ...saved, currentVersion: { ...saved.currentVersion, itemCount: undefined } }
  expect(read).toEqual({ ...sound, items: [{ ...box, title: undefined, seqNo: undefined, distanceM: 0 }, ...others] })
})

test('documents from before they had owners go to the first user, all or none', async () => {
  // Lies directly in the root, not below a user, and carries the older schema number, which
  // reading leaves as it is.
  const old = JSON.stringify({ ...first, cacheSchemaVersion: 2 })
  put('event-yadan-stage-yadan-2.json', old)
  const load = async (userId: string) => (await startApp()).loadDownloadedRoadbooksForUser(userId)
  expect(await load('lin')).toEqual([JSON.parse(old)])
  expect(await load('su')).toEqual([])
  expect(await load('lin')).toHaveLength(1)

  rmSync(ROOT, { recursive: true })
  put('event-yadan-stage-yadan-2.json', old)
  // One unreadable document holds back the sound one beside it as well. The owner is written down
  // all the same, so the files stay meant for the first user.
  put('event-yadan-event.json', '{')
  expect(await load('lin')).toEqual([])
  expect(readFileSync(join(ROOT, 'migration-owner.txt'), 'utf8')).toBe('lin')
})

test('a phone that can read nothing for a moment still has its roadbooks afterwards', async () => {
  const app = await startApp()
  await app.saveDownloadedRoadbook(first, 'lin')
  await app.saveDownloadedRoadbook(otherStage, 'lin')
  const blind = await startApp((name) => {
    if (name === 'readText') throw new Error('too many open files')
  })
  // What this gives back doesn't matter. It must not take the failed reads for an empty disk and
  // write that down, or the next start would find nothing.
  await blind.loadDownloadedRoadbooksForUser('lin')
  expect(await versionsOf('lin')).toEqual([V1, OTHER])
})
