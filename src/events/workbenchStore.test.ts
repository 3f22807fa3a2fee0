/*
 * Runs the workbench store against an in-process development server, with files in a test folder
 * and the drive recorder replaced by a small object that tests set by hand. Nearly all tests begin
 * by entering as a user, which clears the store and reads that user's files; entering again
 * therefore plays a restart, where memory is gone and the disk remains. Between those steps the
 * server's moods refuse, cut off or hold requests, so that answers arrive late or not at all.
 * Assertions then look at the store, at the requests the server has seen, and at the files on
 * disk.
 */
import { existsSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { askAgain } from '@/server/answers'
import { devServer } from '../../test/devServer'
import { disk } from '../../test/platform/byteFiles'
import { documentFolder } from '../../test/platform/files'
import type { RoadbookDocument } from './roadbook/roadbookDocument'
import { countMissingPictures } from './roadbook/roadbookPictures'
import { bringWhatIsMissing, fetchMissingPictures } from './workbench/missingRoadbooks'
import { selectActiveRoadbook, useWorkbenchStore } from './workbenchStore'

/**
 * Vitest moves `vi.mock` above the imports, so the object its factory closes over has to be
 * hoisted too, or it wouldn't be initialised when the mocked module is first loaded.
 */
const drive = vi.hoisted(() => ({
  isRecorded: false,
  versionId: null as string | null,
  checkedId: null as string | null,
}))
// The functions read `drive` at each call, not once, so a test can begin or end a drive while a
// download is still on its way. The factory replaces the whole module: an export that isn't listed
// here doesn't exist for the store.
vi.mock('@/capture/recordedDrive', () => ({
  // While this is true, `selectionAfterDownload` returns an empty change for a selection that
  // would leave the current event or stage.
  doesSelectionEndDrive: () => drive.isRecorded,
  drivenRoadbookVersion: () => drive.versionId,
  versionAwaitingStart: () => drive.checkedId,
}))

const LIN = 'user-linyuan'
const SU = 'user-suhe'
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

const { state: server, moods } = devServer()
/**
 * Reads the state anew at each call. The store replaces its state object at a change, so one kept
 * in a variable would go on showing the old values.
 */
const workbench = () => useWorkbenchStore.getState()
const tokenOf = (userId: string) =>
  server.accounts.issueTokens(server.accounts.byId(userId) as NonNullable<ReturnType<typeof server.accounts.byId>>)
    .access_token
const requestsTo = (path: string) => server.requestsTo(path).length

/**
 * The order matters: the store is cleared first, which also makes work begun for the earlier user
 * out of date, and only then are the files of `userId` read. The token comes back so that a test
 * can enter and ask in one expression.
 */
async function enter(userId: string) {
  workbench().reset()
  await workbench().hydrateCachedRoadbooks(userId)
  return tokenOf(userId)
}

// The mocked recorder keeps a reference to this one `drive` object, so its fields are put back one
// by one. The store isn't cleared here; tests do that themselves through `enter` or `reset`.
beforeEach(() => {
  server.reset()
  moods.calm()
  drive.isRecorded = false
  drive.versionId = null
  drive.checkedId = null
})

test('a downloaded stage is there after a restart without network, for its user alone', async () => {
  const token = await enter(LIN)
  await workbench().loadStageTasks(token, EVENT)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  const roadbook = selectActiveRoadbook(workbench())
  expect(roadbook?.items.length).toBeGreaterThan(30)
  // Polled, so that the test doesn't depend on the report having reached the server by the time
  // the download resolves.
  await expect
    .poll(() => server.requestsTo('/downloads/roadbooks')[0]?.body)
    .toMatchObject({
      event_id: EVENT,
      stage_id: STAGE,
      roadbook_version_id: roadbook?.currentVersion.id,
    })
  // Kept for comparison after the restart. Stored tasks pass through `offsetsToStore` and
  // `storedOffsets`, so equality later also shows that this round trip changes nothing.
  const tasks = workbench().stageTasksByEvent

  // From here on nothing can come from the server, so whatever the store shows has been read from
  // files. Another user enters in between to show that the snapshot is found by its owner.
  moods.unreachable()
  await enter(SU)
  expect(workbench()).toMatchObject({ events: [], stageRoadbookCache: {}, stageTasksByEvent: {} })
  await workbench().loadEvents(await enter(LIN))
  expect(workbench()).toMatchObject({
    eventsStatus: 'error',
    events: [{ eventId: EVENT }],
    selectedEventId: EVENT,
    selectedStageId: STAGE,
    stageTasksByEvent: tasks,
  })
  expect(selectActiveRoadbook(workbench())).toEqual(roadbook)
})

test('after a kill the running stage is there before the other roadbooks are read, and nothing is stored until then', async () => {
  const token = await enter(LIN)
  await workbench().downloadStageRoadbook(token, EVENT, 'stage-yadan-2')
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  workbench().reset()
  // The third argument is called with the roadbook of the run's stage while that is the only one
  // in memory. The stage downloaded last was the other one, so it is the run, not the last
  // selection, that decides what is shown.
  await workbench().hydrateCachedRoadbooks(LIN, { eventId: EVENT, stageId: 'stage-yadan-2' }, async (roadbook) => {
    expect(roadbook?.stage?.id).toBe('stage-yadan-2')
    expect(selectActiveRoadbook(workbench())).toBe(roadbook)
    expect(Object.keys(workbench().stageRoadbookCache)).toEqual(['stage-yadan-2'])
    // A choice made at this moment meets a half-read store, which `persistWorkbench` would write
    // as a whole. The expectations below show that it doesn't outlast the reading: the selection
    // ends on the run's stage, and both roadbooks are there.
    workbench().selectStage(STAGE)
  })
  expect(workbench()).toMatchObject({ cacheHydrated: true, selectedEventId: EVENT, selectedStageId: 'stage-yadan-2' })
  expect(Object.keys(workbench().stageRoadbookCache).sort()).toEqual([STAGE, 'stage-yadan-2'])
})

test('the roadbooks of events come by themselves, once', async () => {
  const token = await enter(SU)
  moods.refuse(404, { path: 'event-yadan/roadbook' })
  await workbench().loadEvents(token)
  // The first event whose roadbook could be had.
  expect(workbench()).toMatchObject({ eventsStatus: 'ready', selectedEventId: 'event-tengger' })
  expect(Object.keys(workbench().roadbookCache)).toEqual(['event-tengger'])

  moods.calm()
  // Counted before the second start, so that the last expectation proves the stored roadbook was
  // used. Only the event that was refused the first time is fetched now.
  const before = requestsTo('event-tengger/roadbook')
  await enter(SU)
  await workbench().loadEvents(token)
  expect(Object.keys(workbench().roadbookCache).sort()).toEqual(['event-tengger', EVENT])
  expect(requestsTo('event-tengger/roadbook')).toBe(before)
})

test('the roadbooks of finished events come last, and the server is asked once for those that have none', async () => {
  const token = await enter(LIN)
  const [today] = server.events.list()
  const old = ['event-old-1', 'event-old-2'].map(
    (id) => ({ ...today, id, status: 'finished' }) as NonNullable<typeof today>,
  )
  // Put at the front of the server's list, so that their coming last can't be due to the order in
  // which they were listed.
  server.events.list().unshift(...old)
  moods.refuse(404, { path: 'event-qilian/roadbook' })
  await workbench().loadEvents(token)
  const asked = () => server.requestsTo('/roadbook/current').map(({ path }) => path.match(/event-[^/]+/)?.[0])
  // The first two are asked for side by side.
  expect(asked().slice(0, 2).sort()).toEqual(['event-qilian', EVENT])
  expect(asked().slice(2)).toEqual(['event-old-1', 'event-old-2'])
  await enter(LIN)
  await workbench().loadEvents(token)
  // The first start made four requests, so what follows index 4 belongs to the second. One event
  // has its roadbook stored and the two finished ones are remembered in `eventsWithoutRoadbook`;
  // the one that was merely refused is asked for again.
  expect(asked().slice(4)).toEqual(['event-qilian'])
})

test('a stage that is driven keeps its roadbook version, also when the drive begins during the download', async () => {
  const token = await enter(LIN)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  const version = () => workbench().stageRoadbookCache[STAGE]?.currentVersion.id
  const driven = version() ?? ''
  server.events.publishRoadbook(EVENT, STAGE)
  const download = workbench().downloadStageRoadbook(token, EVENT, STAGE)
  // The drive begins after the download was started and before it is awaited, so a check made only
  // at the beginning would miss it.
  drive.versionId = driven
  await download
  expect(workbench()).toMatchObject({ roadbookStatus: 'error', roadbookError: expect.stringContaining('赛段进行中') })
  expect(version()).toBe(driven)
  // Entering again shows that the file, too, still holds the driven version. Once the drive is
  // over, the same call brings the new one.
  await enter(LIN)
  expect(version()).toBe(driven)
  drive.versionId = null
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  expect(version()).not.toBe(driven)
})

test('a check and a choice that were made during a download stand', async () => {
  const token = await enter(LIN)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  const version = () => workbench().stageRoadbookCache[STAGE]?.currentVersion.id
  const checked = version() ?? ''
  server.events.publishRoadbook(EVENT, STAGE)
  const download = () => workbench().downloadStageRoadbook(token, EVENT, STAGE)
  const onItsWay = download()
  // The check comes after the request, so this download must leave the checked version alone. The
  // second download below is asked for when the check already stands; that counts as the driver's
  // wish and replaces the version.
  drive.checkedId = checked
  workbench().selectStage('stage-yadan-2')
  await onItsWay
  expect(version()).toBe(checked)
  // Now it is asked for in spite of the check, and has its pictures already.
  const pictures = requestsTo('/media/')
  const another = download()
  // The download is for another stage than this one. When it ends, the roadbook is taken over but
  // the selection isn't, because the driver chose in the meantime.
  workbench().selectStage('stage-yadan-3')
  await another
  expect(requestsTo('/media/')).toBe(pictures)
  expect(version()).not.toBe(checked)
  expect(workbench().selectedStageId).toBe('stage-yadan-3')
})

/**
 * Gives undefined when the stage has no roadbook, so an expected 0 can't be met by a roadbook that
 * is absent.
 */
const missing = () => {
  const roadbook = workbench().stageRoadbookCache[STAGE]
  return roadbook && countMissingPictures(roadbook)
}

test('pictures that a weak network has kept back follow by themselves, also after a restart', async () => {
  const token = await enter(SU)
  // Cuts off pictures with a number from 20 to 49 in their path. The download still ends as
  // `idle`: lost pictures don't make it fail, they are left to later passes.
  moods.unreachable({ path: /\/media\/.*-[2-4]\d-/ })
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  expect(workbench()).toMatchObject({ roadbookStatus: 'idle', downloadingStageId: null })
  expect(missing()).toBeGreaterThan(20)
  await bringWhatIsMissing()
  const asked = requestsTo('/media/')
  // A timed pass right after one that failed makes no request, whereas the untimed pass after the
  // restart does, and fills the gaps.
  await bringWhatIsMissing({ isTimed: true })
  expect(requestsTo('/media/')).toBe(asked)
  await enter(SU)
  moods.calm()
  await bringWhatIsMissing()
  expect(missing()).toBe(0)
  // With nothing missing a further pass has to leave the roadbook as it is, still at version 1.
  await bringWhatIsMissing()
  expect(workbench().stageRoadbookCache[STAGE]).toMatchObject({ currentVersion: { versionNo: 1 } })
})

test('the pictures that are missing for tomorrow make way for those of the stage that is chosen now', async () => {
  const [NOW, TOMORROW] = ['stage-yadan-2', STAGE]
  const token = await enter(SU)
  for (const stage of [TOMORROW, NOW]) server.events.publishRoadbook(EVENT, stage)
  moods.unreachable({ path: /\/media\/.*-[2-4]\d?-/ })
  for (const stage of [TOMORROW, NOW]) await workbench().downloadStageRoadbook(token, EVENT, stage)
  workbench().selectStage(TOMORROW)
  moods.calm()
  const picture = moods.hold({ path: '/media/' })
  const pass = bringWhatIsMissing()
  // Waits until the pass is busy with a picture. Only then does the choice change, so the pass has
  // to turn to the other stage midway instead of finding the right one at its start.
  await picture.arrived
  workbench().selectStage(NOW)
  picture.letGo()
  await pass
  const { [NOW]: now, [TOMORROW]: tomorrow } = workbench().stageRoadbookCache
  expect(now && countMissingPictures(now)).toBe(0)
  // The pass ends with the stage that was left still incomplete; the next one completes it.
  expect(tomorrow && countMissingPictures(tomorrow)).toBeGreaterThan(0)
  await bringWhatIsMissing()
  expect(missing()).toBe(0)
})

test('a roadbook that came without the name of its stage is not completed for ever', async () => {
  const token = await enter(SU)
  moods.unreachable({ path: /\/media\/.*-[2-4]\d-/ })
  server.events.publishRoadbook(EVENT, STAGE)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  const roadbook = workbench().stageRoadbookCache[STAGE] as RoadbookDocument
  // Taking `stage` out of the roadbook leaves only the cache key to tell which stage it belongs
  // to. A pass that looked for it by its own stage again and again would never resolve, and the
  // test would time out.
  useWorkbenchStore.setState({ stageRoadbookCache: { [STAGE]: { ...roadbook, stage: null } } })
  moods.calm()
  await expect(bringWhatIsMissing()).resolves.toBeUndefined()
})

test('after a full disk the rest comes when the driver asks for it', async () => {
  const token = await enter('user-admin')
  const { freeBytes } = disk
  disk.freeBytes = 1e6
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  // Room is back before the restart, so pictures that are still missing after the automatic pass
  // aren't missing for want of space. That pass leaves them alone, and the explicit
  // `fetchMissingPictures` brings them.
  disk.freeBytes = freeBytes
  await enter('user-admin')
  await bringWhatIsMissing()
  const roadbook = workbench().stageRoadbookCache[STAGE]
  expect(missing()).toBeGreaterThan(20)
  await fetchMissingPictures(roadbook as NonNullable<typeof roadbook>)
  expect(missing()).toBe(0)
})

test('an old answer that comes last leaves the newer roadbook', async () => {
  const token = await enter(LIN)
  // Holds the first matching request only: the second download of the same path is awaited before
  // `letGo`, and gets through. The first answer thus arrives after the newer version is in place.
  const answer = moods.hold({ path: `${STAGE}/roadbook` })
  const late = workbench().downloadStageRoadbook(token, EVENT, STAGE)
  await answer.arrived
  server.events.publishRoadbook(EVENT, STAGE)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  answer.letGo()
  await late
  expect(workbench().stageRoadbookCache[STAGE]?.currentVersion.versionNo).toBe(2)
  // Checks the file as well, since a late answer could spare the memory and still overwrite what
  // is stored.
  await enter(LIN)
  expect(workbench().stageRoadbookCache[STAGE]?.currentVersion.versionNo).toBe(2)
})

test('a stage that the organiser takes off the list stays off it without network, until it is listed again', async () => {
  const token = await enter(LIN)
  // 0 means listed first, -1 means gone from the list, and undefined that the event has no list at
  // all.
  const place = () => workbench().stageTasksByEvent[EVENT]?.findIndex(({ stage }) => stage.id === STAGE)
  await workbench().loadStageTasks(token, EVENT)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  server.events.changeStage(STAGE, { isWithdrawn: true })
  // Who drives it comes to its end, also when the app is started anew and asks before the GPS is back.
  const run = { eventId: EVENT, stageId: STAGE }
  workbench().noteDrive(run, 'started')
  // Each turn ends with a restart, so the second one asks with a drive that is known only from the
  // stored `ownDrives`. The withdrawn stage has to keep its place both times.
  for (const _ of ['', 'anew']) {
    await workbench().loadStageTasks(token, EVENT)
    await enter(LIN)
    expect(place()).toBe(0)
  }
  workbench().noteDrive(run, 'finished')
  await workbench().loadStageTasks(token, EVENT)
  await enter(LIN)
  expect(place()).toBe(-1)
  // Read after a restart, so the withdrawal itself has been stored. Being listed again clears it.
  expect(workbench().withdrawnStages).toEqual([STAGE])
  server.events.changeStage(STAGE, { isWithdrawn: false })
  await workbench().loadStageTasks(token, EVENT)
  expect(place()).toBe(0)
  expect(workbench().withdrawnStages).toEqual([])
})

test.each([
  ['a drive has begun', () => (drive.isRecorded = true)],
  ['the driver has tapped it', () => workbench().selectEvent(EVENT)],
])('an event is selected before the roadbooks are there, and stays when %s', async (_, choose) => {
  const token = await enter('user-admin')
  // Takes away what the files brought, so that `loadEvents` has to propose an event by itself.
  // That event's roadbook is then refused, which would normally move the proposal on to the next
  // event that has one.
  useWorkbenchStore.setState({ selectedEventId: null, roadbookCache: {} })
  moods.refuse(404, { path: 'event-yadan/roadbook' })
  const roadbooks = moods.hold({ path: '/roadbook/current' })
  const loaded = workbench().loadEvents(token)
  // The proposal appears in the middle of the load, while the roadbooks are held. `choose` must
  // run in this gap: either a recorded drive or a tap then fixes what was only proposed.
  await expect.poll(() => workbench().selectedEventId).toBe(EVENT)
  expect(workbench().eventsStatus).toBe('loading')
  choose()
  roadbooks.letGo()
  await loaded
  expect(workbench()).toMatchObject({ eventsStatus: 'ready', selectedEventId: EVENT })
})

// With a drive recorded, leaving `event-closed` would end its track, so the selection stays though
// the server doesn't list the event. Without one, the listed event takes over.
test.each([
  [true, 'event-closed'],
  [false, EVENT],
])('drive recorded: %s; an event that is no longer listed gives way to %s', async (isRecorded, selected) => {
  drive.isRecorded = isRecorded
  const token = await enter(LIN)
  workbench().selectEvent('event-closed')
  await workbench().loadEvents(token)
  expect(workbench()).toMatchObject({ eventsStatus: 'ready', selectedEventId: selected })
})

test('a finished download leaves a recorded drive its stage, and a new token its selection', async () => {
  const token = await enter(LIN)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  drive.isRecorded = true
  await workbench().downloadStageRoadbook(token, EVENT, 'stage-yadan-2')
  // The download succeeds, hence `idle`, but `stage-yadan-1` would give way to `stage-yadan-2`.
  // `selectionAfterDownload` sees that this ends the track and returns no change.
  expect(workbench()).toMatchObject({ roadbookStatus: 'idle', selectedStageId: STAGE })
  workbench().selectEvent('event-qilian')
  // Brings in the same user without a reset before it, as a new token does. The run that is passed
  // would select another event and stage, yet the present selection stands.
  await workbench().hydrateCachedRoadbooks(LIN, { eventId: EVENT, stageId: 'stage-yadan-2' })
  expect(workbench()).toMatchObject({ selectedEventId: 'event-qilian', selectedStageId: STAGE })
})

test('what was asked for before a reset is dropped, except what belongs to nobody', async () => {
  const token = await enter(LIN)
  const { loadEvents, loadStageTasks, downloadRoadbook, loadPublicEvents } = workbench()
  const asked = [loadEvents(token), loadStageTasks(token, EVENT), downloadRoadbook(token, EVENT), loadPublicEvents()]
  // Nothing has been awaited yet, so all four answers come after the store was cleared. Those of
  // the user are dropped; the public events are kept, because they depend on no user.
  workbench().reset()
  await workbench().hydrateCachedRoadbooks('user-nobody')
  await Promise.all(asked)
  expect(workbench()).toMatchObject({ events: [], roadbookCache: {}, stageTasksByEvent: {}, selectedEventId: null })
  expect(workbench().publicEvents.length).toBeGreaterThan(1)
})

test('a screen that asks while the user is being brought in gets their files', async () => {
  await workbench().downloadStageRoadbook(await enter(LIN), EVENT, STAGE)
  workbench().reset()
  // Asked before any user has been brought in. The answer and the stored files then arrive side by
  // side, and neither may push out the other: the tasks are there, and so is the stored selection.
  const asked = workbench().loadStageTasks(tokenOf(LIN), EVENT)
  await Promise.all([workbench().hydrateCachedRoadbooks(LIN), asked])
  expect(workbench()).toMatchObject({ stageTasksStatus: 'ready', selectedStageId: STAGE })
  expect(workbench().stageTasksByEvent[EVENT]?.[0]?.assignment).not.toBeNull()
})

/** The pictures that the event's roadbook in memory names, and the phone does not have. */
const lostPictures = () =>
  [...JSON.stringify(workbench().roadbookCache[EVENT]).matchAll(/"(ranvik-roadbooks\/[^"]+)"/g)].filter(
    ([, path]) => !existsSync(join(documentFolder, path as string)),
  )

test('a roadbook that is asked for twice comes once, and a late answer takes no pictures from the shown one', async () => {
  const token = await enter('user-admin')
  const answer = moods.hold({ path: 'event-yadan/roadbook' })
  const late = workbench().loadEvents(token)
  await answer.arrived
  await Promise.all([workbench().downloadRoadbook(token, EVENT), workbench().downloadRoadbook(token, EVENT)])
  // The two downloads started together share one fetch of the pictures. The count is taken again
  // after the held answer, which must neither fetch them anew nor delete files that the shown
  // roadbook names.
  expect(requestsTo('/tulip-1-')).toBe(1)
  answer.letGo()
  await late
  expect(requestsTo('/tulip-1-')).toBe(1)
  expect(lostPictures()).toEqual([])
})

test('a roadbook that two lists are bringing already comes for who asks for it', async () => {
  // Pictures left on the disk needn't be fetched, and then there would be no request for the hold
  // below to catch.
  rmSync(join(documentFolder, 'ranvik-roadbooks'), { recursive: true, force: true })
  const token = await enter('user-admin')
  const picture = moods.hold({ path: /tulip-/ })
  const lists = [workbench().loadEvents(token), workbench().loadEvents(token)]
  await picture.arrived
  // The polls make sure that both lists, and then the download, have sent their own request before
  // the picture is let go. Otherwise the three might run one after the other and never overlap.
  await expect.poll(() => requestsTo('event-yadan/roadbook')).toBe(2)
  const asked = workbench().downloadRoadbook(token, EVENT)
  await expect.poll(() => requestsTo('event-yadan/roadbook')).toBe(3)
  picture.letGo()
  await Promise.all([asked, ...lists])
  expect(workbench().roadbookStatus).toBe('idle')
})

test('a download that ends after its user has been away leaves them a roadbook with pictures', async () => {
  const token = await enter(LIN)
  await workbench().downloadRoadbook(token, EVENT)
  const answer = moods.hold({ path: 'event-yadan/roadbook' })
  const download = workbench().downloadRoadbook(token, EVENT)
  await answer.arrived
  await enter(SU)
  // The same user is back, but the store has been cleared twice since the download began, so
  // `sameUserAsNow` would answer false for it. Its result may be dropped, but the pictures of the
  // roadbook on show must stay.
  await enter(LIN)
  answer.letGo()
  await download
  expect(workbench().roadbookCache[EVENT]?.items.length).toBeGreaterThan(30)
  expect(lostPictures()).toEqual([])
})

test('what one user asked for is stored for them alone, whoever is there by then', async () => {
  workbench().reset()
  const asked = workbench().downloadRoadbook(tokenOf('user-admin'), 'event-qilian')
  const first = workbench().hydrateCachedRoadbooks('user-admin')
  // Yields once, so that the first user's reading is under way but not awaited when the second
  // user comes in, without a reset between them.
  await Promise.resolve()
  await workbench().hydrateCachedRoadbooks('user-new')
  await Promise.all([first, asked])
  expect(workbench()).toMatchObject({ activeUserId: 'user-new', roadbookCache: {} })
  workbench().reset()
  // Memory was empty already; reading the second user's files again shows that nothing was stored
  // under the wrong name either.
  await workbench().hydrateCachedRoadbooks('user-new')
  expect(workbench().roadbookCache).toEqual({})
})

test('a stage whose roadbook has a new version keeps the old one only in memory', async () => {
  const token = await enter(LIN)
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  server.events.publishRoadbook(EVENT, STAGE)
  await workbench().loadStageTasks(token, EVENT)
  expect(selectActiveRoadbook(workbench())?.currentVersion.versionNo).toBe(1)
  // With the memory emptied, only the file could bring the roadbook back. It doesn't, since its
  // version is no longer the one that the list names.
  useWorkbenchStore.setState({ stageRoadbookCache: {} })
  await workbench().loadStageTasks(token, EVENT)
  expect(selectActiveRoadbook(workbench())).toBeNull()
})

test('tells of a start that was moved until the driver has seen it', async () => {
  const token = await enter(LIN)
  // The first list is what the next one is compared with; without it there would be no earlier
  // start from which to tell a change.
  await workbench().loadStageTasks(token, EVENT)
  const event = server.events.get(EVENT)
  if (event) event.startTime += 600_000
  await workbench().loadStageTasks(token, EVENT)
  expect(workbench().startTimeChanges[EVENT]).toMatchObject([{ stageId: STAGE }, { stageId: 'stage-yadan-4' }])
  workbench().dismissStartTimeChange(EVENT, STAGE)
  expect(workbench().startTimeChanges[EVENT]).toMatchObject([{ stageId: 'stage-yadan-4' }])
})

test('failures stand in the status, in the server’s words if it has any', async () => {
  const token = await enter(LIN)
  // Filled first, so that the empty `publicEvents` below is the effect of the failure and not the
  // initial state.
  await workbench().loadPublicEvents()
  moods.refuse(503, { detail: '维护中' })
  await workbench().loadEvents(token)
  await workbench().loadPublicEvents()
  await workbench().loadStageTasks(token, EVENT)
  await workbench().downloadRoadbook(token, EVENT)
  expect(workbench()).toMatchObject({
    eventsStatus: 'error',
    eventsError: '维护中',
    publicEventsStatus: 'error',
    publicEventsError: '维护中',
    publicEvents: [],
    stageTasksStatus: 'error',
    stageTasksError: '维护中',
    roadbookStatus: 'error',
    roadbookError: '维护中',
    downloadingEventId: null,
  })
  // Done apart from the event's download, because both write to the same `roadbookStatus` and
  // `roadbookError`.
  await workbench().downloadStageRoadbook(token, EVENT, STAGE)
  expect(workbench()).toMatchObject({ roadbookStatus: 'error', roadbookError: '维护中', downloadingStageId: null })
})

test('an older answer that comes last brings nothing back', async () => {
  const token = await enter(LIN)
  await workbench().loadStageTasks(token, EVENT)
  const starts = () => workbench().stageTasksByEvent[EVENT]?.map(({ schedule }) => schedule.startTime)
  const before = starts()
  const held = [moods.hold({ path: 'stage-tasks' }), moods.hold({ path: /mobile\/events$/ })]
  const late = [workbench().loadStageTasks(token, EVENT), workbench().loadEvents(token)]
  // Both old requests must have reached the server before its data change, or their answers
  // wouldn't be old.
  await Promise.all(held.map(({ arrived }) => arrived))
  const [event, joined] = [server.events.get(EVENT), server.events.get('event-kumtag')]
  if (event) event.startTime += 600_000
  joined?.members.push(LIN)
  // As after every change: what is on its way counts no more.
  await askAgain()
  for (const { letGo } of held) letGo()
  await Promise.all(late)
  expect(starts()).not.toEqual(before)
  expect(workbench().events.map(({ eventId }) => eventId)).toContain('event-kumtag')
})

test('ids that are numbers are found again after a restart', async () => {
  const token = await enter(LIN)
  const answer = globalThis.fetch
  const numbered = (text: string) => text.replaceAll(`"${EVENT}"`, '12').replaceAll(`"${STAGE}"`, '34')
  const named = (url: string) => url.replace('/12/', `/${EVENT}/`).replace('/34/', `/${STAGE}/`)
  // Answers carry bare numbers in place of the quoted ids, and paths with those numbers are turned
  // back into names the server knows. Passing the old response as the options keeps its status and
  // headers.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const response = await answer(named(String(url)), init)
    return new Response(numbered(await response.text()), response)
  })
  await workbench().loadStageTasks(token, '12')
  await workbench().downloadStageRoadbook(token, '12', '34')
  await enter(LIN)
  // Object keys are strings, so 34 finds the entry stored under '34', while the id inside the
  // roadbook is still a number after the round trip through the file.
  expect(workbench().stageRoadbookCache[34]?.stage?.id).toBe(34)
  vi.unstubAllGlobals()
})
