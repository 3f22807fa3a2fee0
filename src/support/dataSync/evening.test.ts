import { writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { itemIdOf } from '../../../dev-server/events/roadbookRecord'
import type { Roadbook } from '../../../dev-server/events/roadbooks'
import { devServer } from '../../../test/devServer'
import { ExplorePhone } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import { passOf } from '../../../test/stagePhone'
import type { LocalSync } from './localSync'

vi.mock('@/platform/network', async (original) => ({
  ...(await original<typeof import('@/platform/network')>()),
  connectionType: async () => 'cellular' as const,
}))

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
const SU = 'user-suhe'
const STAGE = { eventId: 'event-yadan', stageId: 'stage-yadan-1' }
const roadbook = () => server.state.events.roadbooks.get(STAGE.eventId, STAGE.stageId) as Roadbook

let accessToken: string
let local: LocalSync | null
let stopWatching = () => {}

/** What the frame brings up for a user, and the line that the user reads. */
async function enter(userId: string): Promise<void> {
  stopWatching()
  accessToken = phone.signIn(userId)
  const { useExecutionStore } = await import('@/execution/executionStore')
  const { usePhotoStore } = await import('@/capture/photos/photoStore')
  const { watchLocalSync } = await import('./watchLocalSync')
  local = null
  stopWatching = watchLocalSync(userId, (sync) => {
    local = sync
  })
  await phone.state.hydrateOfflineQueue(userId)
  const roadbookVersionId = roadbook().versionId
  const cached = { cachedRoadbookVersionId: roadbookVersionId, cachedRoadbookChecksum: null }
  await useExecutionStore.getState().hydrate({ currentUserId: userId, ...cached })
  expect(await line()).toBeNull()
  phone.state.setTrackContext({ userId, ...STAGE, roadbookVersionId })
  await usePhotoStore.getState().hydrate(userId)
  await explore.enter(userId)
}

async function line(): Promise<string | null> {
  await phone.wait(1000)
  const { buildSyncOverview } = await import('./syncOverview')
  const { judgeSync, syncLine } = await import('./syncVerdict')
  if (!local) return null
  return syncLine(judgeSync(buildSyncOverview({ ...local, now: Date.now(), serverTracks: null }), local.explore))
}

async function takePhoto(id: string, consentAt: string | null): Promise<void> {
  const { photoState } = await import('@/capture/photos/photoState')
  const { buildPhotoRecord } = await import('@/capture/photos/journeyPhoto')
  const localUri = `journey-photos/${id}.jpg`
  await disk.writeText(localUri, '')
  writeFileSync(disk.at(localUri), Buffer.from('ffd8ffe000104a46', 'hex'))
  const { trackId } = phone.state
  const run = { trackId, ...STAGE, roadbookVersionId: 'v1', nowMs: Date.now(), clockOffsetMs: 0 }
  const photo = buildPhotoRecord(id, localUri, { ...run, lastPoint: null, currentIndex: 3, odometerM: 900 }, null)
  const records = [...photoState.getState().records, { ...photo, status: 'ready' as const, consentAt }]
  photoState.setState({ records })
}

async function driveStage(): Promise<string> {
  const { useExecutionStore } = await import('@/execution/executionStore')
  const run = useExecutionStore.getState()
  const { trackId } = phone.state
  const roadbookVersionId = roadbook().versionId
  run.beginStage({ userId: LIN, ...STAGE, roadbookVersionId, roadbookChecksum: null, trackId })
  run.dispatch({ type: 'roadbook_downloaded' })
  run.dispatch({ type: 'precheck_passed' })
  await phone.state.startJourney({ accessToken, title: '魔鬼城环线' })
  run.dispatch({ type: 'started' })
  await phone.wait(8000, () => phone.fix())
  run.enqueuePass(passOf(1, itemIdOf(roadbook(), 1)))
  return trackId
}

async function finishStage(): Promise<void> {
  const { finishCurrentStage } = await import('@/execution/finish/finishStage')
  const finished = finishCurrentStage({ accessToken })
  await phone.settle()
  await finished
}

async function sendEverything(): Promise<void> {
  const { sendEverything: send } = await import('./sendEverything')
  const sent = send({ userId: LIN, accessToken })
  let isOver = false
  void sent.then(() => {
    isOver = true
  })
  while (!isOver) await phone.wait(100)
}

beforeEach(() => enter(LIN))

test('a day without network: nothing is called sent before all of it is', async () => {
  expect(await line()).toBe('已同步')
  server.moods.unreachable()
  const trackId = await driveStage()
  await takePhoto('p000000001', '2026-05-01T02:00:00.000Z')
  await takePhoto('p000000002', null)
  await finishStage()
  expect(await line()).toBe('8 条待补传')
  expect(local?.photos).toHaveLength(1)

  // Whatever is refused for now must not hold up the rest.
  server.moods.calm()
  server.moods.refuse(503, { path: '/points' })
  await sendEverything()
  expect(server.state.nodePasses.of(trackId)).toHaveLength(1)
  expect(await line()).toBe('8 条待补传')

  server.moods.calm()
  server.moods.refuse(503, { path: '/finish' })
  await sendEverything()
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: false })
  expect(await line()).not.toBe('已同步')
  expect(local?.journeys).toMatchObject([{ points: 0, owesFinish: true }])

  server.moods.calm()
  await sendEverything()
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: true })
  expect(server.state.photos.list()).toHaveLength(1)
  expect(await line()).toBe('已同步')
})

test('what the server refuses for good stays in sight, of its own user alone', async () => {
  server.moods.unreachable()
  await driveStage()
  await finishStage()
  server.moods.calm()
  server.moods.refuse(410, { path: '/points' })
  server.moods.refuse(410, { path: '/roadbook-node-passes' })
  await sendEverything()
  expect(await line()).toBe('2 条需处理')
  expect(local?.refused.map(({ label }) => label)).toEqual(['魔鬼城环线 轨迹 · 8 个点', '过点记录 · 1 条'])
  expect(local?.refused.map(({ help }) => help)).toEqual(Array(2).fill('把手机交给赛会工作人员导出。'))

  await enter(SU)
  expect(await line()).toBe('已同步')
  await enter(LIN)
  expect(await line()).toBe('2 条需处理')
})

test('a track of an event that was archived is refused, too', async () => {
  server.moods.unreachable()
  await driveStage()
  await finishStage()
  server.moods.calm()
  server.state.events.archive(STAGE.eventId)
  await sendEverything()
  expect(await line()).toMatch(/需处理$/)
  expect(local?.refused[0]).toMatchObject({ reason: '活动已归档，服务器不再接收。这条轨迹保留在本机。' })
})

test('who asks does not wait for the next turn of a photo that the server had no time for', async () => {
  const { usePhotoStore } = await import('@/capture/photos/photoStore')
  await driveStage()
  await takePhoto('p000000001', '2026-05-01T02:00:00.000Z')
  await takePhoto('p000000002', '2026-05-01T02:00:00.000Z')
  await finishStage()
  await phone.settle()
  server.moods.refuse(503, { path: '/photos' })
  const tried = usePhotoStore.getState().flushUploads({ accessToken, manual: true })
  await phone.settle()
  await tried
  expect(await line()).toBe('2 张照片待传')
  server.moods.calm()
  await sendEverything()
  expect(await line()).toBe('已同步')
  expect(server.state.photos.list()).toHaveLength(2)
})

test('an explore journey counts until the server has its finish, and when it refuses a part', async () => {
  const { fetchTrip } = await import('@/explore/trip/tripApi')
  const asked = fetchTrip('route-yadan-sunset', accessToken)
  await phone.settle()
  const trip = await asked
  server.moods.unreachable()
  expect(explore.state.start(trip)).toBe(true)
  await explore.drive(20)
  explore.state.finish({ early: false, reason: null })
  await phone.settle()
  expect(await line()).toMatch(/待补传$/)
  server.moods.calm()
  server.moods.refuse(503, { path: '/finish' })
  await sendEverything()
  expect(await line()).not.toBe('已同步')
  server.moods.calm()
  server.moods.refuse(422, { path: '/finish', detail: '结束时间不对。' })
  await sendEverything()
  expect(await line()).toBe('1 条需处理')
  expect(local?.explore.lastError).toBe('结束时间不对。')
  server.moods.calm()
  await sendEverything()
  expect(await line()).toBe('已同步')
  expect(local?.explore.lastError).toBeNull()
})

test('who comes back while the phone is full sees what it has taken from them', async () => {
  server.moods.unreachable()
  await driveStage()
  await finishStage()
  phone.diskFull = true
  await enter(SU)
  expect(await line()).toBe('已同步')
  await enter(LIN)
  expect(await line()).toBe('2 条需处理')
  expect(local?.refused.map(({ label }) => label)).toEqual(['魔鬼城环线 轨迹 · 8 个点', '过点记录 · 1 条'])
})

test('a finish that another user came before is not called sent', async () => {
  const trackId = await driveStage()
  await phone.wait(8000)
  server.moods.unreachable({ path: '/finish' })
  await finishStage()
  expect(await line()).toBe('结束确认待补传')
  await enter(SU)
  server.moods.calm()
  await enter(LIN)
  expect(server.state.tracks.get(trackId)).toMatchObject({ finished: false })
  expect(await line()).toBe('1 条需处理')
  expect(local?.refused[0]).toMatchObject({
    label: '魔鬼城环线 轨迹 · 结束确认',
    help: expect.stringMatching(/告诉赛会工作人员/),
  })
})

test.each([
  [409, 'has ended the track itself', '已同步'],
  [409, 'can’t end it yet', '结束确认待补传'],
  [410, 'won’t end it', '1 条需处理'],
  [422, 'won’t end it', '1 条需处理'],
])('a finish refused with %i by a server that %s reads "%s"', async (status, why, expected) => {
  const trackId = await driveStage()
  await phone.wait(8000)
  server.moods.unreachable({ path: '/finish' })
  await finishStage()
  server.moods.calm()
  server.moods.refuse(status, { path: '/finish' })
  Object.assign(server.state.tracks.get(trackId) ?? {}, { finished: why === 'has ended the track itself' })
  await phone.state.drainPendingJourneys({ accessToken: phone.signIn(LIN) })
  await phone.wait(1000)
  expect(await line()).toBe(expected)
})
