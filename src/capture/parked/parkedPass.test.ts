/*
 * Runs passes over parked journeys from a phone against a dev server, then compares what the
 * server holds with the phone's counters, file and vault. Journeys come about by recording while
 * the server is out of reach; a test then sets how the server answers and starts one or more
 * passes. A refusal has to be set after parking, because parking ends by calming the server.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { Tracks } from '../../../dev-server/tracks/tracks'
import { devServer } from '../../../test/devServer'
import { freshPhone } from '../../../test/phone'
import { readTextNow } from '../../../test/platform/files'

const server = devServer()
const phone = freshPhone()
let accessToken: string

beforeEach(async () => {
  accessToken = await phone.enter('user-linyuan')
})

/** Records without network, ends the track and gives its id. */
async function parkedTrack(seconds: number, eventId: string | null = 'event-dunes'): Promise<string> {
  phone.state.setTrackContext({ eventId, userId: 'user-linyuan' })
  // Set before the start, so that neither points nor finish get through and the whole track is
  // parked at its end.
  server.moods.unreachable()
  await phone.state.start()
  // One fix a second: 450 seconds give 450 points, which go out in batches of 200, 200 and 50.
  await phone.wait(seconds * 1000, () => phone.fix())
  const { trackId } = phone.state
  await phone.state.endJourney({ accessToken, note: { early: true, reason: '车辆故障' } })
  server.moods.calm()
  return trackId
}

/**
 * The default is read at each call, so it is the token of the current test; an explicit null stays
 * null.
 */
const pass = (token: string | null = accessToken) => phone.state.drainPendingJourneys({ accessToken: token })
const track = (id: string) => server.state.tracks.get(id)
const requests = () => server.state.requests.filter(({ status }) => status > 0).map(({ path }) => path)

test('creates the track, sends its points in batches and reports the finish with its note, oldest first', async () => {
  const first = await parkedTrack(450)
  const second = await parkedTrack(3)
  expect(phone.state).toMatchObject({ pendingJourneyCount: 2, pendingJourneyPoints: 453 })
  const before = requests().length
  await pass()
  expect(requests().slice(before)).toEqual([
    '/api/v1/mobile/events/event-dunes/tracks',
    ...Array(3).fill(`/api/v1/tracks/${first}/points`),
    `/api/v1/mobile/tracks/${first}/finish`,
    '/api/v1/mobile/events/event-dunes/tracks',
    `/api/v1/tracks/${second}/points`,
    `/api/v1/mobile/tracks/${second}/finish`,
  ])
  expect(track(first)).toMatchObject({ finished: true, finishNote: { early: true, reason: '车辆故障' } })
  expect(track(first)?.points).toHaveLength(450)
  expect(phone.state).toMatchObject({ pendingJourneyCount: 0, pendingJourneyTrackIds: [] })
  // Each concluded journey overwrites the result, so the newest, sent last, is the one left.
  expect(phone.state.lastUploadResult?.message).toBe(`已补传一条旅程：${second}（3 个点）`)
})

test('a long backlog on a slow network is written down now and then, not with each batch', async () => {
  phone.state.setTrackContext({ eventId: 'event-dunes', userId: 'user-linyuan' })
  server.moods.unreachable()
  await phone.state.start()
  await phone.wait(300_000, () => {
    // Twenty points a second for 300 seconds make 6000, or 30 batches of 200; the offset keeps
    // their times apart.
    for (let number = 0; number < 20; number += 1) phone.fix({ device_time: Date.now() + number })
  })
  await phone.state.endJourney({ accessToken })
  await phone.wait(5000)
  const day = readTextNow('ranvik-pending-journeys.json')?.length ?? 0
  server.moods.calm()
  phone.bytesWritten = 0
  const { fetch } = globalThis
  globalThis.fetch = async (...request) => {
    await new Promise((resolve) => setTimeout(resolve, 1500))
    return fetch(...request)
  }
  // Not awaited: the wait below gives the pass its time, and 30 batches at 1.5 s need at least 45
  // s of it.
  void pass()
  await phone.wait(120_000)
  expect(phone.state.pendingJourneyCount).toBe(0)
  // Saving the shrinking list after each of 30 batches would write about 15 times the full file.
  expect(phone.bytesWritten / day).toBeLessThan(5)
})

test('a track without an event waits, and those after it don’t', async () => {
  const homeless = await parkedTrack(2, null)
  const next = await parkedTrack(2)
  await pass()
  expect(track(next)?.finished).toBe(true)
  expect(phone.state.pendingJourneyTrackIds).toEqual([homeless])
})

// A finish refused for good goes to the vault and the journey is concluded; after the other
// statuses it stays parked. The second pass may retry at once, since an untimed pass resets the
// waits.
test.each([
  [401, 1],
  [429, 1],
  [500, 1],
  [400, 0],
  [410, 0],
])('a finish refused with %i leaves %i journeys waiting', async (status, waiting) => {
  await parkedTrack(2)
  server.moods.refuse(status, { path: '/finish' })
  await pass()
  expect(phone.state.pendingJourneyCount).toBe(waiting)
  server.moods.calm()
  await pass()
  expect(phone.state.pendingJourneyCount).toBe(0)
})

describe('refused points', () => {
  test('go to the vault when it is for good; the rest is sent', async () => {
    const id = await parkedTrack(450)
    server.moods.refuse(410, { path: '/points', times: 1 })
    await pass()
    // The first batch of 200 is vaulted and the other 250 go out; the message counts only those.
    expect(track(id)?.points).toHaveLength(250)
    expect(phone.state.lastUploadResult?.message).toBe(`已补传一条旅程：${id}（250 个点）`)
    expect(phone.inVault('user-linyuan')[0]?.points).toHaveLength(200)
  })

  test('of an archived event stay on the phone and are not sent again', async () => {
    const id = await parkedTrack(5)
    server.moods.refuse(409, { path: '/points', detail: '活动已归档，服务器不再接收数据。' })
    await pass()
    server.moods.calm()
    await pass()
    // The count leaves out journeys refused as archived, while the ids list them still.
    expect(phone.state).toMatchObject({ pendingJourneyCount: 0, pendingJourneyTrackIds: [id] })
    expect(phone.state.collectUnsentJourneys()).toEqual([])
    expect(track(id)?.points).toEqual([])
  })

  test('of a track that the server has lost bring it back', async () => {
    const id = await parkedTrack(5)
    server.moods.refuse(503, { path: '/points' })
    await pass()
    server.state.tracks = new Tracks()
    server.moods.calm()
    await pass()
    // Two passes: the first finds the track gone and clears its ready mark, the second creates it
    // again and sends the points.
    await pass()
    expect(track(id)?.points).toHaveLength(5)
  })
})

test('without a token only points go out, for tracks that exist', async () => {
  const id = await parkedTrack(5)
  await pass(null)
  expect(track(id)).toBeUndefined()
  server.moods.refuse(503, { path: '/points' })
  // Creates the track but leaves its points parked, so the pass without a token has somewhere to
  // send them.
  await pass()
  server.moods.calm()
  await pass(null)
  expect(track(id)).toMatchObject({ finished: false })
  expect(track(id)?.points).toHaveLength(5)
  // The finish needs a token, so the journey stays parked with no points left.
  expect(phone.state).toMatchObject({ pendingJourneyCount: 1, pendingJourneyPoints: 0 })
})

test('nothing is sent while uploads are off', async () => {
  await parkedTrack(2)
  phone.state.toggleUploadEnabled()
  const before = requests().length
  await pass()
  expect(requests()).toHaveLength(before)
})
