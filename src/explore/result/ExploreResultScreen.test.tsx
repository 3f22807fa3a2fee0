// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { createLocalJourney, finishJourney } from '../journey/localJourney'
import { fetchTrip } from '../trip/tripApi'
import { useExploreTripStore } from '../tripStore'
import { ExploreResultScreen } from './ExploreResultScreen'

vi.mock('../map/TripMap', () => ({ TripMap: () => null }))

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test.each([
  ['refuses as a whole', '不收。', true],
  ['has not answered yet', null, false],
])(
  'the open result of a trip that the server %s is sent every half minute, with waits: %s',
  async (_, refusal, isTimed) => {
    devServer().moods.calm()
    await signIn(LINYUAN)
    await useExploreTripStore.getState().hydrate(signedInUserId())
    const trip = await fetchTrip('route-yadan-sunset', currentAccessToken())
    const journey = finishJourney(createLocalJourney(trip.routeId, Date.now()), Date.now(), {
      early: false,
      reason: null,
    })
    const flush = vi.fn(async () => {})
    useExploreTripStore.setState({ trip, journey: { ...journey, refusal }, flush })
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    render(<ExploreResultScreen />)
    await screen.findByText(/旅程已结束/)
    act(() => void vi.advanceTimersByTime(60_000))
    expect(flush.mock.calls).toEqual([[], [{ isTimed }], [{ isTimed }]])
  },
)
