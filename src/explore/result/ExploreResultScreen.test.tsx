// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { createLocalJourney, finishJourney, type LocalJourney } from '../journey/localJourney'
import { fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'
import { ExploreResultScreen } from './ExploreResultScreen'

vi.mock('../map/TripMap', () => ({ TripMap: () => null }))

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/** The result of a trip that has just ended, on the phone. */
async function endTrip(changes: Partial<LocalJourney>): Promise<void> {
  devServer().moods.calm()
  await signIn(LINYUAN)
  await useExploreTripStore.getState().hydrate(signedInUserId())
  const trip = await fetchTrip('route-yadan-sunset', currentAccessToken())
  const journey = createLocalJourney(trip.routeId, Date.now())
  const finished = finishJourney(journey, Date.now(), { early: false, reason: null })
  useExploreTripStore.setState({ trip, journey: { ...finished, ...changes } })
}

test('whose session has ended reads that it takes a sign-in, and finds it there', async () => {
  await endTrip({ syncIssue: 'server' })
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
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    render(<ExploreResultScreen />)
    await screen.findByText(/旅程已结束/)
    act(() => void vi.advanceTimersByTime(60_000))
    expect(flush.mock.calls).toEqual([[], [{ isTimed }], [{ isTimed }]])
  },
)
