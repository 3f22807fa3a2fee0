// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { createLocalJourney, finishJourney, type LocalJourney, NO_CHECKIN } from '../journey/localJourney'
import { fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'
import { ExploreResultScreen } from './ExploreResultScreen'

// The map is replaced by nothing, so the result page can render in the test's DOM without it.
vi.mock('../map/TripMap', () => ({ TripMap: () => null }))

/**
 * Taken while the module loads, before a test puts its own flush into the store, so that afterEach
 * can restore the real one.
 */
const { flush: sendAll } = useExploreTripStore.getState()

afterEach(() => {
  cleanup()
  useExploreTripStore.setState({ flush: sendAll })
  // Two tests install fake timers; left in place, they would hold up the waits of the next test.
  vi.useRealTimers()
})

/** The result of a trip that has just ended, on the phone. */
async function endTrip(changes: Partial<LocalJourney>): Promise<void> {
  devServer().moods.calm()
  // Signing in comes first: the user id for hydrate and the token for fetchTrip are both read from
  // the session.
  await signIn(LINYUAN)
  await useExploreTripStore.getState().hydrate(signedInUserId())
  const trip = await fetchTrip('route-yadan-sunset', currentAccessToken())
  const journey = createLocalJourney(trip.routeId, Date.now())
  const finished = finishJourney(journey, Date.now(), { early: false, reason: null })
  // The changes are spread last, so a test can override any field of the finished journey, such as
  // its refusal or sync state.
  useExploreTripStore.setState({ trip, journey: { ...finished, ...changes } })
}

test('whose session has ended reads that it takes a sign-in, and finds it there', async () => {
  await endTrip({ syncIssue: 'server' })
  // The page flushes as soon as it is mounted; an empty flush keeps that from changing the sync
  // state under test.
  useExploreTripStore.setState({ flush: async () => {} })
  useAuthStore.setState({ connectionStatus: 'reauth_required' })
  render(<ExploreResultScreen />)
  await screen.findByText(/要重新登录才能上传/)
  expect(screen.getByRole('button', { name: '重新登录' })).toBeTruthy()
})

test.each([
  ['refuses as a whole', '不收。', true],
  ['has not answered yet', null, false],
])(
  'the open result of a trip that the server %s is sent every half minute, with waits: %s',
  async (_, refusal, isTimed) => {
    await endTrip({ refusal })
    const flush = vi.fn(async () => {})
    useExploreTripStore.setState({ flush })
    // Only the interval functions are faked. Promises and setTimeout run on, so loading the page
    // isn't held up by the stopped clock.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    render(<ExploreResultScreen />)
    await screen.findByText(/旅程已结束/)
    act(() => void vi.advanceTimersByTime(60_000))
    // The first call, without arguments, comes from mounting; the other two from the interval at
    // 30 and 60 seconds. Only a refusal given as text makes isTimed true.
    expect(flush.mock.calls).toEqual([[], [{ isTimed }], [{ isTimed }]])
  },
)

test('a decision that comes after the trip is on the page within five minutes, and without network what is known stays', async () => {
  const { state, moods } = devServer()
  state.reset()
  await endTrip({})
  const { journey, trip } = useExploreTripStore.getState()
  const place = trip?.points.find(({ name }) => name === '舰队出海')?.pointKey ?? ''
  const startedAt = new Date(Date.now() - 60_000).toISOString()
  const asked = { clientId: journey?.clientJourneyId ?? '', routeId: trip?.routeId ?? '', uploadScope: 'full' as const }
  // The server's side is set up directly: a journey begun a minute ago, already ended, with one
  // check-in at the chosen point and no decision on it.
  const sent = state.journeys.start(signedInUserId() ?? '', { ...asked, startedAt })
  sent.finish = { ended_at: new Date().toISOString(), early: false, reason: null }
  const nowhere = { lat: null, lng: null, accuracy_m: null, source: 'auto' as const, media_client_ids: [] }
  sent.checkins.set('c', { client_checkin_id: 'c', point_key: place, checkin_at: startedAt, ...nowhere })
  const own = { ...NO_CHECKIN, clientId: 'c', pointKey: place, synced: true, status: 'pending' }
  const finish = { at: Date.now(), early: false, reason: null, synced: true }
  // The page asks for later decisions only when the finish is synced and a server id is known, so
  // both are set along with the matching check-in.
  useExploreTripStore.setState({ journey: { ...journey, serverId: sent.id, checkins: [own], finish } as LocalJourney })

  // The fake clock also moves along with real time, so the waits of findByText can pass between
  // the five-minute jumps.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  render(<ExploreResultScreen />)
  await screen.findByText('0 / 5 · 0 / 2')
  await screen.findByText('暂无名次')
  // The decision is made on the server alone; the page can learn of it only by asking again, which
  // turns 0 / 5 into 1 / 5.
  sent.decisions.set(place, { status: 'valid', verdict_note: null })
  await act(() => vi.advanceTimersByTimeAsync(300_000))
  await screen.findByText('1 / 5 · 0 / 2')
  await screen.findByText('名次（初步）')
  sent.isRankFinal = true
  await act(() => vi.advanceTimersByTimeAsync(300_000))
  await screen.findByText('名次（正式）')
  // From here each request fails, and the final rank must still stand after another five minutes.
  moods.unreachable()
  await act(() => vi.advanceTimersByTimeAsync(300_000))
  await screen.findByText('名次（正式）')
})

test('a trip that waits for the end of one on another phone names that, and leads there', async () => {
  const { state } = devServer()
  state.reset()
  await endTrip({ refusal: '还有一段旅程没有结束。', syncIssue: 'server' })
  const { trip, cacheTrip } = useExploreTripStore.getState()
  if (trip) await cacheTrip(trip)
  const theirs = { clientId: 'theirs', routeId: 'route-dunhuang-town', uploadScope: 'full' as const }
  // The other trip exists only on the server, as if begun on a second phone; the local store knows
  // nothing of it.
  state.journeys.start(signedInUserId() ?? '', { ...theirs, startedAt: new Date().toISOString() })
  render(<ExploreResultScreen />)
  await screen.findByText(/^「绿洲老城一日」还没结束/)
  // The specific notice takes the place of the general one about a refusal, so the two must not
  // appear together.
  expect(screen.queryByText(/未被接受/)).toBeNull()
  fireEvent.click(screen.getByText('去看看'))
  expect(router.push).toHaveBeenCalledWith({ pathname: '/explore-start', params: { routeId: theirs.routeId } })

  // The page below the other trip stays with this one.
  const town = await fetchTrip(theirs.routeId, currentAccessToken())
  // Adopting puts the other trip into the store as the current one. The page was opened without an
  // id and holds on to the journey it began with, so its title must not change.
  act(() => void useExploreTripStore.getState().adopt(town, town.activeJourney as never))
  await screen.findByText('魔鬼城日落线 · 旅程已结束')
  // Once the other trip has ended and is sent, the waiting one can be taken too, and the page
  // changes from merely ended to the outcome 未完成.
  await act(() => useExploreTripStore.getState().finish({ early: true, reason: null }))
  await act(() => useExploreTripStore.getState().flush())
  await screen.findByText('魔鬼城日落线 · 未完成')
})
