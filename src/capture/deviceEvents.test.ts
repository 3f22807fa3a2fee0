/*
 * Runs the journal of device events against a test server: events are recorded, flushed, and
 * counted on the track where they should arrive. The tests cover batches, the limits of number and
 * age, a change of driver, and refusals. The journal and the access token are set anew before each
 * test, and flush reads both when it is called.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { freshPhone } from '../../test/phone'

const server = devServer()
const phone = freshPhone()
let journal: typeof import('./deviceEvents')
let accessToken: string

beforeEach(async () => {
  journal = await import('./deviceEvents')
  accessToken = await phone.enter('user-linyuan')
  for (const id of [A, B]) server.state.tracks.create({ ...TRACK, id })
})

const A = 'track-20260501T020000Z-aaaaaa'
const B = 'track-20260501T020000Z-bbbbbb'
const TRACK = {
  userId: 'user-linyuan',
  eventId: 'event-dunes',
  deviceId: 'dev-android-1',
  sourceMode: 'gps_connector_mock',
  title: null,
  stageId: null,
  roadbookVersionId: null,
  continuesTrackId: null,
}

const flush = () => journal.flushDeviceEvents({ accessToken, deviceId: 'dev-android-1' })
const arrived = (id: string) => server.state.tracks.get(id)?.deviceEvents ?? []
const record = (count: number, id = A) => {
  for (let left = count; left > 0; left -= 1) journal.recordDeviceEvent(id, 'manual_restart')
}

test('events go out by the hundred, each once, also after a restart', async () => {
  record(0)
  // Dropped for want of a track, so it isn't among the 251 below.
  journal.recordDeviceEvent('', 'manual_restart')
  record(250)
  await phone.wait(1000)
  await phone.restart()
  phone.signIn('user-linyuan')
  journal = await import('./deviceEvents')
  record(1)
  const counts = []
  for (let pass = 0; pass < 4; pass += 1) {
    await flush()
    counts.push(arrived(A).length)
  }
  // 250 from before the restart and 1 from after it: 100, 100, then 51, and nothing is left for
  // the fourth pass.
  expect(counts).toEqual([100, 200, 251, 251])
})

test('the newest 500 stay, for three days', async () => {
  record(1, B)
  record(500)
  await flush()
  // B's event was the oldest of 501, so the cut to 500 removed it before the flush.
  expect(arrived(B)).toEqual([])
  record(1, B)
  await phone.wait(0)
  await flush()
  expect(arrived(B)).toHaveLength(1)
  record(1, B)
  // One millisecond past the age limit: the event is dropped instead of sent, and the count stays
  // at 1.
  vi.setSystemTime(Date.now() + 3 * 86_400_000 + 1)
  await flush()
  expect(arrived(B)).toHaveLength(1)
})

test('the events of one driver wait while another one is signed in', async () => {
  record(2)
  accessToken = phone.signIn('user-suhe')
  await flush()
  // The flush doesn't even ask, as both events carry the other driver's id.
  expect(server.state.requestsTo('/device-events')).toEqual([])
  accessToken = phone.signIn('user-linyuan')
  await flush()
  expect(arrived(A)).toHaveLength(2)
})

test('a refused track keeps its events and doesn’t hold up the next one', async () => {
  record(2)
  record(3, B)
  server.moods.refuse(500, { path: A })
  await flush()
  // Both tracks had their turn in the same pass; the refusal of A only set a wait for A.
  expect([arrived(A).length, arrived(B).length]).toEqual([0, 3])
  server.moods.calm()
  await phone.wait(10_000)
  await flush()
  expect(arrived(A)).toHaveLength(2)
})

test('a track that the server will never know is asked for less and less', async () => {
  record(1, 'track-20260501T020000Z-cccccc')
  // 360 passes, ten seconds apart, make an hour. Without growing waits each pass would send a
  // request.
  for (let pass = 0; pass < 360; pass += 1) {
    await flush()
    vi.setSystemTime(Date.now() + 10_000)
  }
  expect(server.state.requestsTo('/device-events').length).toBeLessThan(12)
})
