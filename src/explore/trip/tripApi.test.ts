/*
 * Runs the catalogue and trip calls against the dev server, so that the requests, the server's
 * answers and the readers are checked together. One account is signed in before the first test and
 * its token is shared, while the server's moods are calmed before each test, so a refusal set up
 * in one doesn't reach the next. The long journey test depends on its order: what follows the
 * start uses the id that the start returned. The last test replaces fetch instead, because it
 * needs a clock that it can move.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { fetchExploreActivities, fetchExploreActivity, fetchExploreRoute } from '../catalogue/catalogueApi'
import { forecastFinish } from './completion'
import {
  fetchJourney,
  fetchMyJourneys,
  fetchRoutePlan,
  fetchTrip,
  isPermanentTripError,
  postCheckin,
  postFinish,
  postPause,
  postResume,
  postTaskResult,
  postUploadScope,
  startJourney,
  TripRequestError,
  tileUrl,
  uploadTripPoints,
} from './tripApi'

const ROUTE = 'route-yadan-sunset'
const at = (minute: number) => new Date(Date.UTC(2026, 4, 1, 8, minute)).toISOString()
let token: string | null

beforeAll(async () => {
  await signIn(LINYUAN)
  token = currentAccessToken()
})
beforeEach(() => devServer().moods.calm())

test('the catalogue leads from the activities to a route', async () => {
  const activities = await fetchExploreActivities('敦煌')
  const activity = await fetchExploreActivity(activities[0]?.id ?? '', token)
  expect(activity).toMatchObject({ city: '敦煌', registration: { state: 'joined' } })
  const route = await fetchExploreRoute(activity.routes[0]?.id ?? '')
  expect(route.points.length).toBeGreaterThan(4)
  expect(route.inlineImages['1']?.largeUrl).toContain('/media/explore/')
})

test('a whole journey, as the server keeps it', async () => {
  const trip = await fetchTrip(ROUTE, token)
  // Only the first of these two points is checked in below. The second has to exist so that the
  // journey ends early with a check-in point still open.
  const [lion, fleet] = trip.points.filter(({ checkin }) => checkin !== 'none')
  if (!lion || !fleet) throw new Error('The route has no check-ins')
  const started = await startJourney(token, {
    clientJourneyId: 'ej-1',
    routeId: ROUTE,
    uploadScope: 'full',
    startedAt: at(0),
    roadbookVersionId: trip.roadbookVersionId,
    snapshotToken: trip.snapshotToken,
  })
  const { id } = started
  expect((await fetchTrip(ROUTE, token)).activeJourney?.id).toBe(id)
  // The time of a point is a number of milliseconds, unlike the other times of the journey, which
  // are sent as ISO strings.
  const point = { sequenceNo: 1, deviceTime: Date.parse(at(1)), accuracyM: 5, speedMps: null, isMock: false }
  await uploadTripPoints(token, id, 'ej-1-t1', [{ ...point, lat: lion.lat, lng: lion.lng }])
  await postPause(token, id, at(2))
  await postResume(token, id, at(4))
  const checkin = { clientCheckinId: 'ck-1', pointKey: lion.pointKey, checkinAt: at(5), mediaClientIds: [] }
  const here = { lat: lion.lat, lng: lion.lng, accuracyM: 5, source: 'auto' as const }
  const checked = await postCheckin(token, id, { ...checkin, ...here })
  expect(checked.checkins).toMatchObject([{ pointKey: lion.pointKey, status: 'valid' }])
  await postTaskResult(token, id, {
    clientResultId: 'tk-1',
    pointKey: lion.pointKey,
    answerText: null,
    mediaClientIds: [],
    completedAt: at(6),
  })
  await postUploadScope(token, id, 'checkins')
  const finished = await postFinish(token, id, { endedAt: at(12), early: true, reason: null, distanceM: 3210 })
  // From minute 0 to minute 12 are twelve minutes, and the pause from minute 2 to minute 4 takes
  // two of them away, which leaves the 600 s.
  expect(finished).toMatchObject({ status: 'finished', score: 15, durationSeconds: 600, distanceM: 3210 })
  // The client forecasts the result by itself, from the same point and task. Comparing it with the
  // server's record keeps the two sets of rules from drifting apart.
  const { complete, full, missing } = forecastFinish(trip, new Set([lion.pointKey]), new Set([lion.pointKey]))
  expect(finished).toMatchObject({ completed: complete, fullScore: full, missed: missing })
  expect(await fetchJourney(id, token)).toEqual(finished)
  // The list must hold this journey and nothing else, so no other test may leave a journey of this
  // account on the same route.
  expect(await fetchMyJourneys(token, ROUTE)).toEqual([finished])
})

test('a planned way', async () => {
  const plan = await fetchRoutePlan(token, { from: { lat: 40, lng: 94 }, to: { lat: 40.1, lng: 94 }, mode: 'cycling' })
  // A precision of -3 allows a difference of less than 500 m, so a distance between 11 and 12 km
  // passes. The straight line over 0.1 degrees of latitude is already about 11.1 km.
  expect(plan).toMatchObject({ distanceM: expect.closeTo(11_500, -3), steps: [{ road: '营地路' }, {}, {}] })
})

test.each([
  [404, '旅程不存在。', true],
  [409, undefined, true],
  [401, '登录已过期', false],
  [408, undefined, false],
  [429, undefined, false],
  [503, undefined, false],
])('a refusal with %i, "%s", is final: %s', async (status, detail, isFinal) => {
  devServer().moods.refuse(status, { times: 3, detail, path: '/me/journeys' })
  const error = await fetchJourney('j/1', token).catch((reason) => reason)
  expect(error).toBeInstanceOf(TripRequestError)
  expect(error).toMatchObject({ status, message: detail ?? '请求没成功，请稍后再试' })
  expect(isPermanentTripError(error)).toBe(isFinal)
  // The slash in the id has to arrive encoded. Sent as it is, it would split the id into two
  // segments of the path.
  expect(devServer().state.requestsTo('/journeys/j%2F1')).not.toHaveLength(0)
})

test("what isn't the server's answer is no record", async () => {
  devServer().moods.add({ kind: 'login-page' })
  const error = await fetchTrip(ROUTE, token).catch((reason) => reason)
  expect(error).toMatchObject({ name: 'NetworkRequestError' })
  await expect(fetchExploreActivities()).rejects.toMatchObject({ name: 'NetworkRequestError' })
  expect(isPermanentTripError(error)).toBe(false)
})

test.each([
  [404, '这条路线不存在或还没公开。'],
  [500, '加载失败，请稍后重试。'],
])('a route page after a %i', async (status, words) => {
  devServer().moods.refuse(status)
  await expect(fetchExploreRoute(ROUTE)).rejects.toThrow(words)
})

test('map tiles are drawn for signed-in users alone', async () => {
  const url = tileUrl('vec', 13, 6214, 3085)
  expect((await fetch(url)).status).toBe(401)
  const tile = await fetch(url, { headers: { authorization: `Bearer ${token}` } })
  expect([tile.status, tile.headers.get('content-type')]).toEqual([200, 'image/png'])
})

test('who has not registered can not set off', async () => {
  await signIn(SUHE)
  // The shared token still belongs to the first account, so this test asks for the one that has
  // just been signed in.
  const trip = await fetchTrip('route-dunhuang-town', currentAccessToken())
  expect(trip).toMatchObject({ canStart: false, startBlockReason: '报名通过后才能出发' })
})

test('a weak network may take three quarters of a minute for a batch of points', async () => {
  // The clock has to be replaced before the upload starts, or a time limit set during the call
  // would run on the real one.
  vi.useFakeTimers()
  const network = vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_, request) =>
      new Promise((resolve, reject) => {
        setTimeout(() => resolve(new Response('{}')), 45_000)
        // A time limit shorter than 45 s would abort the request and reject here, and the test
        // would fail. The upload allows 60 s.
        request?.signal?.addEventListener('abort', () => reject(new Error('aborted')))
      }),
  )
  const sent = uploadTripPoints(token, 'journey-1', 'ej-1-t1', []).then(() => 'sent')
  await vi.advanceTimersByTimeAsync(45_000)
  expect(await sent).toBe('sent')
  network.mockRestore()
  vi.useRealTimers()
})
