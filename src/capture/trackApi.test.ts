/*
 * Runs creation, upload and finish of a track against a development server, and the reading of
 * refusals on tables of values. Uploads ask the provider set before each test for their token,
 * while creation and finish get the same token as an argument. Tests that look at the server's
 * copy of a track create it first. The patience in `trackApi` is module state that outlives a
 * test; an answer within half the plain limit sets it back to 1.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { isNetworkRequestError } from '@/server/apiRequest'
import { devServer } from '../../test/devServer'
import {
  createMobileTrack,
  describeFailure,
  finishMobileTrack,
  ingestPath,
  isEndedByOrganizer,
  isPermanentRejection,
  setUploadAccessTokenProvider,
  TrackBindingConflictError,
  uploadPointBatch,
} from './trackApi'
import type { NormalizedPoint } from './trackPoint'

const server = devServer()
const TRACK = 'track-20260501T020000Z-abc123'
let accessToken: string

beforeEach(() => {
  server.state.reset()
  server.moods.calm()
  const [account] = server.state.accounts.list()
  accessToken = account ? server.state.accounts.issueTokens(account).access_token : ''
  // Set anew each time, so that the failing provider of one test doesn't reach the next.
  setUploadAccessTokenProvider(() => accessToken)
})

const points: NormalizedPoint[] = [
  { sequence_no: 1, device_time: 1777600800000, lat: 40, lng: 94, provider: 'gps', source: 'system_location' },
]
/**
 * The slash after the URL is there to be stripped; without `timeoutMs` the default of 15 s holds.
 */
const upload = (timeoutMs?: number) =>
  uploadPointBatch({
    apiBaseUrl: `${server.url}/`,
    ingestPathTemplate: '/api/v1/tracks/{track_id}/points',
    trackId: TRACK,
    deviceId: 'dev-android-1',
    points,
    timeoutMs,
  })
/**
 * A stage without a roadbook version is left out of the body, so the server never hears of this
 * one.
 */
const create = () =>
  createMobileTrack({
    accessToken,
    eventId: 'event-dunes',
    deviceId: 'dev-android-1',
    trackId: TRACK,
    sourceMode: 'gps_connector_mock',
    stageId: 'stage-without-a-roadbook',
  })

test.each([
  ['/api/v1/tracks/{track_id}/points', '/api/v1/tracks/a%2Fb/points'],
  ['tracks/{track_id}/to/{track_id}', '/tracks/a%2Fb/to/a%2Fb'],
  ['/tracks/', '/tracks/a%2Fb/points'],
])('the path of %s', (template, path) => {
  expect(ingestPath(template, 'a/b')).toBe(path)
})

describe('a batch', () => {
  test('of a known track arrives with the token of the moment', async () => {
    await create()
    expect(await upload()).toMatchObject({ ok: true, status: 200, batchSize: 1 })
    expect(server.state.tracks.get(TRACK)?.points).toEqual(points)
  })

  test('of a phone whose clock began anew with an empty battery isn’t older than what is in it', async () => {
    await create()
    // Only `Date` is faked, so the timers of the request still run. 4,000,000 ms is little more
    // than an hour after the epoch, far before the point, so the point's time wins.
    vi.useFakeTimers({ toFake: ['Date'], now: 4_000_000 })
    const result = await upload().finally(() => vi.useRealTimers())
    expect(result).toMatchObject({ ok: true, sentAt: points[0]?.device_time })
  })

  test('goes out without a token when the provider fails, and the refusal is a result', async () => {
    setUploadAccessTokenProvider(() => {
      throw new Error('no session')
    })
    expect(await upload()).toMatchObject({ ok: false, status: 401 })
  })

  test('learns what became of the track, from a success only', async () => {
    await create()
    // Flags are read from a successful answer only. After the 503 the key is absent, not false.
    Object.assign(server.state.tracks.get(TRACK) ?? {}, { handedOver: true, endedByOrganizer: true })
    expect(await upload()).toMatchObject({ handedOver: true, endedByOrganizer: true })
    server.moods.refuse(503)
    expect(await upload()).not.toHaveProperty('handedOver')
  })

  test('that gets no answer in time says so', async () => {
    // The message says 1 second only while patience is 1. The time-out leaves it at 2, until a
    // quick answer.
    server.moods.slow(3000)
    const error = await upload(1000).catch((error) => error)
    expect(error.message).toBe('上传超时（1 秒没有响应），稍后自动重试。')
    expect(isNetworkRequestError(error)).toBe(true)
  })

  test('gets more time after that, so that a slow server is heard at last', async () => {
    await create()
    const outcomes = []
    // With patience at 1 the limits are 200, 400 and 800 ms, so the third attempt outlasts the 500
    // ms wait. `performance` moves with the timers: if that answer were measured as quick,
    // patience would fall back to 1 and the fourth attempt would time out again.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
    for (let attempt = 0; attempt < 4; attempt += 1) {
      const answer = server.moods.hold()
      // Both outcomes are handled at once, because the rejection comes during the advance, before
      // `sent` is awaited.
      const sent = upload(200).then(
        ({ ok }) => ok,
        () => false,
      )
      // The clock may move only when the request has reached the server.
      await answer.arrived
      await vi.advanceTimersByTimeAsync(500)
      answer.letGo()
      outcomes.push(await sent)
    }
    vi.useRealTimers()
    expect(outcomes.at(-1)).toBe(true)
  })
})

describe('behind a login page', () => {
  test.each([
    ['that takes the place of every answer', {}],
    ['that every request is sent on to', { redirect: true }],
    ['that comes as a refusal', { status: 403 }],
  ])('%s nothing counts as sent', async (_, page) => {
    await create()
    server.moods.loginPage(page)
    // A request that resolves fails here too, since its result is no network error. Even the 403
    // must not pass for a refusal by the server.
    for (const request of [upload, create, () => finishMobileTrack({ accessToken, trackId: TRACK })]) {
      expect(isNetworkRequestError(await request().catch((error) => error))).toBe(true)
    }
    expect(server.state.tracks.get(TRACK)).toMatchObject({ points: [], finished: false })
  })
})

test.each([
  [409, '{"detail":"活动已归档"}', '活动已归档'],
  [422, '{"detail":[{"loc":["body"]}]}', '服务器暂时没有收下数据（HTTP 422），稍后自动重试。'],
  [502, '<html>Bad Gateway</html>', '服务器暂时没有收下数据（HTTP 502），稍后自动重试。'],
  [0, '网络不通，联网后再试。', '网络不通，联网后再试。'],
])('a driver reads no %i %s', (status, message, shown) => {
  expect(describeFailure({ status, message })).toBe(shown)
})

test('a track is created without a stage when its roadbook is unknown, and finished without a body', async () => {
  expect(await create()).toMatchObject({ trackId: TRACK, stageId: null })
  await finishMobileTrack({ accessToken, trackId: TRACK })
  // The match also fixes the length: exactly one finish was sent.
  expect(server.state.requestsTo('/finish')).toMatchObject([{ status: 200, body: undefined }])
})

test.each([
  [409, 'track already bound to a different event', true],
  [409, 'something else', false],
  [400, 'track already bound to a different event', false],
])('a creation refused with %i "%s"', async (status, detail, isConflict) => {
  server.moods.refuse(status, { detail })
  const error = await create().catch((error) => error)
  expect(error.message).toBe(detail)
  expect(error instanceof TrackBindingConflictError).toBe(isConflict)
})

test('which refusals are final', () => {
  // 401, 404, 429 and the 5xx may succeed later; a status given as text is none.
  const statuses = [200, 400, 401, 404, 409, 410, 413, 422, 429, 500, 503, '409', undefined]
  expect(statuses.filter(isPermanentRejection)).toEqual([400, 409, 410, 413, 422])
  expect([isEndedByOrganizer('{"ended_by_organizer":true}'), isEndedByOrganizer('true')]).toEqual([true, false])
})
