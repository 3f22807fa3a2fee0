import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ConnectionType } from '@/platform/network'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import * as disk from '../../../test/platform/files'
import { useIngestionStore } from '../ingestionStore'
import { buildPhotoRecord, type CaptureContext } from './journeyPhoto'
import { keepRawPhoto, loadPhotoIndex, photoPlace, savePhotoIndex } from './photoFiles'
import { movePhotos } from './photoState'
import { usePhotoStore } from './photoStore'

const phone = vi.hoisted(() => ({ connection: 'wifi' as ConnectionType, encoding: async () => {} }))

vi.mock('@/platform/network', async (original) => ({
  ...(await original<typeof import('@/platform/network')>()),
  connectionType: async () => phone.connection,
}))

vi.mock('@/platform/permissions', () => ({}))
vi.mock('@/platform/sensors/location', () => ({}))

vi.mock('@/platform/pictures/jpeg', () => ({
  async encodeJpeg(from: string) {
    await phone.encoding()
    if ((await disk.readText(from)) === null) throw new Error(`no picture: ${from}`)
    return { place: shot(), width: 2048, height: 1536 }
  },
}))

const TRACK = 'track-20261004T080000Z-abc123'
const CONTEXT: CaptureContext = {
  trackId: TRACK,
  eventId: 'event-yadan',
  stageId: 'stage-yadan-1',
  roadbookVersionId: 'v1',
  nowMs: Date.UTC(2026, 9, 4, 8),
  clockOffsetMs: 0,
  lastPoint: { lat: 40.51, lng: 93.02, accuracyM: 4, speedMps: 0, headingDeg: null },
  currentIndex: 6,
  odometerM: 8210,
}

/** A picture as the camera leaves it: a file of its own outside the app's folder. */
function shot(): string {
  const path = join(disk.documentFolder, `camera-${Math.random()}.jpg`)
  writeFileSync(path, '\xff\xd8\xff picture', 'latin1')
  return `file://${path}`
}

const token = () => useAuthStore.getState().session?.accessToken ?? ''
const cloud = () => devServer().state.photos.list()
const records = () => usePhotoStore.getState().records
const isReady = () => vi.waitFor(() => expect(records().every(({ status }) => status !== 'captured')).toBe(true))

async function enter(account: string): Promise<string> {
  await signIn(account)
  const id = useAuthStore.getState().session?.user.id ?? ''
  await usePhotoStore.getState().hydrate(id)
  return id
}

async function take(context: Partial<CaptureContext> = {}) {
  const photo = await usePhotoStore
    .getState()
    .capture(shot(), { width: 4000, height: 3000 }, { ...CONTEXT, ...context })
  await isReady()
  return photo?.id ?? ''
}

beforeEach(async () => {
  for (const name of await disk.listFiles('')) await disk.deleteFile(name)
  devServer().state.reset()
  devServer().moods.calm()
  phone.connection = 'wifi'
  phone.encoding = async () => {}
  const userId = await enter(LINYUAN)
  devServer().state.tracks.create({
    id: TRACK,
    userId,
    eventId: 'event-yadan',
    deviceId: 'd',
    sourceMode: 'gps_connector_mock',
    title: null,
    stageId: 'stage-yadan-1',
    roadbookVersionId: 'v1',
    continuesTrackId: null,
  })
})

afterEach(() => usePhotoStore.getState().hydrate(null))

const send = (manual = false) => usePhotoStore.getState().flushUploads({ accessToken: token(), manual })
const consent = (...ids: string[]) => usePhotoStore.getState().consentAndUpload(ids, token())

test('a photo goes to the cloud after the yes, with its place and time, and never without', async () => {
  const id = await take()
  const other = await take()
  await send(true)
  expect(cloud()).toEqual([])
  phone.connection = 'cellular'
  await consent(id)
  expect(cloud()).toMatchObject([
    {
      clientPhotoId: id,
      lat: 40.51,
      roadbookSeqNo: 7,
      capturedAt: '2026-10-04T08:00:00.000Z',
      stageId: 'stage-yadan-1',
    },
  ])
  expect(records().find((photo) => photo.id === other)?.consentAt).toBe(null)
})

test('what waits goes out by itself on Wi-Fi alone, once, and after the points of its track', async () => {
  const id = await take()
  devServer().moods.loseAnswer({ path: 'photos', times: 2 })
  await consent(id)
  const [{ nextAttemptAt = 0, error } = {}] = records()
  expect(error).toBe('网络不通，稍后自动重试')
  vi.spyOn(Date, 'now').mockReturnValue(nextAttemptAt)
  phone.connection = 'cellular'
  await send()
  phone.connection = 'wifi'
  useIngestionStore.setState({ pendingJourneyTrackIds: [TRACK] })
  await send()
  expect(records()[0]?.status).toBe('ready')
  useIngestionStore.setState({ pendingJourneyTrackIds: [] })
  await send()
  expect(records()[0]).toMatchObject({ status: 'uploaded', serverId: cloud()[0]?.id })
  expect(cloud()).toHaveLength(1)
})

test('an answer that is lost leaves no doubt about what the cloud has', async () => {
  const id = await take()
  devServer().moods.loseAnswer({ method: 'POST', path: '/photos', times: 1 })
  await consent(id)
  expect(records()[0]).toMatchObject({ status: 'uploaded', serverId: cloud()[0]?.id })
  devServer().moods.loseAnswer({ method: 'DELETE', path: 'journey-photos', times: 1 })
  expect(await usePhotoStore.getState().deleteFromCloud(id, token())).toBe(true)
  expect(records()[0]).toMatchObject({ status: 'ready', cloudDeleted: true })
})

test.each([
  ['before the picture was taken over', async () => {}],
  ['after it', (camera: string) => keepRawPhoto(camera, TRACK, 'p1')],
])('a kill %s loses no photo', async (_, progress) => {
  const userId = usePhotoStore.getState().userId ?? ''
  await usePhotoStore.getState().hydrate(null)
  const camera = shot()
  await progress(camera)
  await savePhotoIndex(userId, [buildPhotoRecord('p1', camera, CONTEXT, null)], [])
  await usePhotoStore.getState().hydrate(userId)
  await isReady()
  expect(records()).toMatchObject([{ id: 'p1', status: 'ready', localUri: photoPlace(TRACK, 'p1') }])
  expect(await disk.readText(photoPlace(TRACK, 'p1'))).toContain('picture')
})

test('a photo that is deleted while the cloud refuses, or while it is on its way there, leaves no copy behind', async () => {
  const sent = await take()
  const onItsWay = await take()
  await consent(sent)
  devServer().moods.refuse(503, { method: 'DELETE', times: 1 })
  await usePhotoStore.getState().remove(sent, token())
  await vi.waitFor(() => expect(devServer().state.requestsTo('/journey-photos/')).toHaveLength(1))
  await send()
  expect(cloud()).toHaveLength(1)

  const upload = devServer().moods.hold({ path: '/photos' })
  const sending = consent(onItsWay)
  await upload.arrived
  await usePhotoStore.getState().remove(onItsWay, token())
  upload.letGo()
  await sending
  expect(records()).toEqual([])

  const userId = usePhotoStore.getState().userId
  await usePhotoStore.getState().hydrate(null)
  await usePhotoStore.getState().hydrate(userId)
  await send()
  expect(cloud()).toEqual([])
  expect(await disk.listFiles(photoPlace(TRACK, '').replace(/\/[^/]*$/, ''))).toEqual([])
})

test('a deletion that the cloud always refuses does not hold up the others', async () => {
  const [kept, gone] = [await take(), await take({ nowMs: CONTEXT.nowMs + 1000 })]
  await consent(kept, gone)
  const stubborn = records()[0]?.serverId ?? ''
  devServer().moods.refuse(500, { path: `/journey-photos/${stubborn}` })
  await usePhotoStore.getState().remove(kept, null)
  await usePhotoStore.getState().remove(gone, null)
  const time = performance.now()
  for (const minutes of [0, 40, 80]) {
    vi.spyOn(performance, 'now').mockReturnValue(time + minutes * 60_000)
    await send()
  }
  expect(cloud().map(({ id }) => id)).toEqual([stubborn])
})

test('the photos of the day are there when the battery dies while their list is being written', async () => {
  const ids = [await take(), await take()]
  const userId = usePhotoStore.getState().userId ?? ''
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 120_000)
  await usePhotoStore.getState().setStarred(ids[0] ?? '', true, null)
  await usePhotoStore.getState().hydrate(null)
  await disk.writeText(`journey-photos/index-${userId}.json`, '')
  await usePhotoStore.getState().hydrate(userId)
  expect(records().map(({ id }) => id)).toEqual(ids)
})

test('a photo that a full disk kept out of the list is written down once there is room', async () => {
  const userId = usePhotoStore.getState().userId ?? ''
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Nothing can be written where a folder stands.
  const inTheWay = join(disk.documentFolder, `journey-photos/index-${userId}.json.new`)
  mkdirSync(inTheWay, { recursive: true })
  const photo = await usePhotoStore.getState().capture(shot(), null, CONTEXT)
  while (records()[0]?.status !== 'ready') await new Promise(setImmediate)
  await usePhotoStore.getState().setStarred(photo?.id ?? '', true, null)
  rmSync(inTheWay, { recursive: true })
  await vi.advanceTimersByTimeAsync(11_000)
  vi.useRealTimers()
  await vi.waitFor(async () => expect((await loadPhotoIndex(userId)).records).toMatchObject([{ starred: true }]))
})

test('a hundred photos wait for the points of their track, then all go', async () => {
  const userId = usePhotoStore.getState().userId ?? ''
  const taken = Array.from({ length: 100 }, (_, index) =>
    buildPhotoRecord(`pmr3k2abc${index}`, shot(), { ...CONTEXT, nowMs: CONTEXT.nowMs + index }, null),
  )
  await usePhotoStore.getState().hydrate(null)
  await savePhotoIndex(userId, taken, [])
  await usePhotoStore.getState().hydrate(userId)
  useIngestionStore.setState({ pendingJourneyTrackIds: [TRACK] })
  await consent(...taken.map(({ id }) => id))
  expect(cloud()).toEqual([])
  useIngestionStore.setState({ pendingJourneyTrackIds: [] })
  await vi.waitFor(() => expect(records().every(({ status }) => status !== 'captured')).toBe(true))
  await send()
  expect(cloud()).toHaveLength(100)
  expect(new Set(cloud().map(({ clientPhotoId }) => clientPhotoId)).size).toBe(100)
})

test('another user on the phone sees none of them, and sends none of them', async () => {
  const ids = [await take(), await take()]
  const linyuan = usePhotoStore.getState().userId
  const upload = devServer().moods.hold({ path: '/photos' })
  const sending = consent(...ids)
  await upload.arrived
  await enter(SUHE)
  expect(records()).toEqual([])
  upload.letGo()
  await sending
  await send(true)
  expect(cloud()).toHaveLength(1)
  expect(
    devServer()
      .state.requestsTo('/photos')
      .every(({ status }) => status === 201),
  ).toBe(true)

  await signIn(LINYUAN)
  await usePhotoStore.getState().hydrate(linyuan)
  await send()
  expect(records().map(({ status }) => status)).toEqual(['uploaded', 'uploaded'])
  expect(cloud()).toHaveLength(2)
})

test('a photo that the cloud has deleted stays on the phone', async () => {
  const id = await take()
  await consent(id)
  expect(await usePhotoStore.getState().deleteFromCloud(id, token())).toBe(true)
  expect(cloud()).toEqual([])
  expect(records()).toMatchObject([{ status: 'ready', cloudDeleted: true, serverId: null }])
  expect(await disk.readText(records()[0]?.localUri ?? '')).toContain('picture')
  await consent(id)
  expect(cloud()).toEqual([])
})

test('a yes that comes before the last points of the track still counts on mobile data', async () => {
  const id = await take()
  phone.connection = 'cellular'
  useIngestionStore.setState({ pendingJourneyTrackIds: [TRACK] })
  await consent(id)
  expect(cloud()).toEqual([])
  useIngestionStore.setState({ pendingJourneyTrackIds: [] })
  await send()
  expect(cloud()).toHaveLength(1)
})

test.each<[string, (ids: string[]) => Promise<void>]>([
  [
    'the first one takes a minute',
    async (ids) => {
      const upload = devServer().moods.hold({ path: '/photos' })
      const sending = consent(...ids)
      await upload.arrived
      vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000)
      upload.letGo()
      await sending
    },
  ],
  [
    'one fails',
    async (ids) => {
      devServer().moods.refuse(503, { path: '/photos', times: 1 })
      await consent(...ids)
      vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 31_000)
    },
  ],
  [
    'their track takes five minutes',
    async (ids) => {
      useIngestionStore.setState({ pendingJourneyTrackIds: [TRACK] })
      await consent(...ids)
      const time = Date.now()
      for (let seconds = 10; seconds <= 300; seconds += 10) {
        vi.spyOn(Date, 'now').mockReturnValue(time + seconds * 1000)
        await send()
      }
      useIngestionStore.setState({ pendingJourneyTrackIds: [] })
    },
  ],
])('photos that were agreed to on mobile data all go there, although %s', async (_, agree) => {
  const ids = [await take(), await take({ nowMs: CONTEXT.nowMs + 1000 }), await take({ nowMs: CONTEXT.nowMs + 2000 })]
  phone.connection = 'cellular'
  await agree(ids)
  await send()
  expect(cloud()).toHaveLength(3)
})

test.each<[string, (ids: string[]) => Promise<void>]>([
  [
    'the yes was given on Wi-Fi, which broke off',
    async (ids) => {
      const { arrived, letGo } = devServer().moods.hold({ path: '/photos' })
      const sending = consent(...ids)
      await arrived
      phone.connection = 'cellular'
      letGo()
      await sending
    },
  ],
  [
    'the yes was given without network, hours ago',
    async (ids) => {
      await consent(ids[0] ?? '')
      phone.connection = 'none'
      await consent(...ids)
      phone.connection = 'cellular'
      vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 3 * 3_600_000)
    },
  ],
])('photos wait for Wi-Fi when %s', async (_, agree) => {
  await agree([await take(), await take({ nowMs: CONTEXT.nowMs + 1000 })])
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 3 * 3_600_000)
  await send()
  expect(cloud()).toHaveLength(1)
  phone.connection = 'wifi'
  await send()
  expect(cloud()).toHaveLength(2)
})

test('a run that gets another track takes along the photos that the cloud lacks', async () => {
  const sent = await take()
  await consent(sent)
  const left = await take()
  await movePhotos(TRACK, 'track-of-its-own')
  expect(records().map(({ id, trackId }) => [id, trackId])).toEqual([
    [sent, TRACK],
    [left, 'track-of-its-own'],
  ])
})

test('one photo whose file is gone does not hold up the others', async () => {
  const ids = [await take(), await take({ nowMs: CONTEXT.nowMs + 1000 })]
  await disk.deleteFile(records()[0]?.localUri ?? '')
  await consent(...ids)
  expect(records().map(({ status }) => status)).toEqual(['rejected', 'uploaded'])
})
