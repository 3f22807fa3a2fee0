// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLocalJourney } from '../journey/localJourney'
import type { TripFix } from '../location/tripFix'
import { normalizeTrip } from '../trip/exploreTrip'
import { approachOf } from '../trip/targets'
import { useExploreTripStore } from '../tripStore'
import { useCheckinFlow } from './useCheckinFlow'
import { usePrompts } from './usePrompts'

vi.mock('@/ui/cues', () => ({ tapFeedback() {}, waypointPassedFeedback() {}, finishZoneFeedback() {} }))

/**
 * A degree of latitude is about 111,320 metres, so distances along the road can be given in
 * metres.
 */
const northOf = (metres: number) => ({ lat: 40 + metres / 111_320, lng: 93 })
/**
 * The places are 40 m apart with a radius of 60 m each, so their areas overlap and the second is
 * reached before the first is left.
 */
const trip = normalizeTrip({
  route_id: 'r',
  points: [
    { point_key: 'lion', ...northOf(0), radius_m: 60, checkin: 'checkin' },
    { point_key: 'fleet', ...northOf(40), radius_m: 60, checkin: 'checkin' },
  ],
})

/** Somebody on the road that leads north by both places. */
function drive() {
  // No user is hydrated, so save and flush return early and the test touches neither files nor
  // network.
  useExploreTripStore.setState({ trip, journey: createLocalJourney('r', Date.now()) })
  const checked = () => new Set(useExploreTripStore.getState().journey?.checkins.map(({ pointKey }) => pointKey))
  const { result, rerender } = renderHook(
    ({ here, stillSince }: { here: TripFix | null; stillSince: number | null }) => {
      const flow = useCheckinFlow(trip)
      const approach = approachOf({ trip, here, accuracyM: 5, checked: checked(), next: null })
      usePrompts({ trip, here, stillSince, approach, isInFinishZone: false }, flow, false)
      return flow
    },
    { initialProps: { here: null, stillSince: null } as { here: TripFix | null; stillSince: number | null } },
  )
  const see = (metres: number, stillSince: number | null = null) => {
    const at = Date.now()
    const here = { ...northOf(metres), accuracyM: 5, headingDeg: 0, speedMps: 8, at, arrivedAt: at, isMock: false }
    // The store needs the fix as well as the props: checkIn judges its freshness from there.
    useExploreTripStore.setState({ here })
    rerender({ here, stillSince })
  }
  /** Lets the next layer open. */
  const settle = () => act(() => vi.advanceTimersByTime(1))
  const open = () => {
    const { layer } = result.current
    if (layer?.kind === 'prompt') return layer.prompt.point.pointKey
    return layer?.kind ?? null
  }
  return { flow: result, see, settle, open }
}

// With fake timers the gap between two layers lasts until settle, so a test can move the driver
// within it.
beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

test('who drives by without a touch sees the road again, and is offered the next place', () => {
  const { see, settle, open } = drive()
  // At 60 m the lion is still on its edge. At 70 m it has been left, and the fleet, 30 m away, is
  // offered at once. At 110 m the fleet is 70 m behind, and its sheet closes too.
  const offers = [-100, -60, 0, 60, 70, 100, 110].map((metres) => {
    see(metres)
    settle()
    return open()
  })
  expect(offers).toEqual([null, 'lion', 'lion', 'lion', 'fleet', 'fleet', null])
})

test('who stands at the edge keeps the sheet, and who chose a check-in by hand', () => {
  const { flow, see, settle, open } = drive()
  see(-64)
  settle()
  // 68 m is outside even with 5 m of accuracy added, but stillSince is set, so it doesn't count as
  // leaving.
  see(-68, Date.now())
  expect(open()).toBe('lion')
  see(-68)
  expect(open()).toBeNull()

  const [lion] = trip.points
  act(() => lion && flow.current.prompt(lion, true))
  settle()
  // A prompt by hand is never taken for an offered one, so distance doesn't close it.
  see(-200)
  expect(open()).toBe('lion')
})

test('a place that is reached between two layers isn’t offered there, and doesn’t count as offered', () => {
  const { flow, see, settle, open } = drive()
  see(-50)
  settle()
  act(() => flow.current.checkIn(false))
  // The fleet is 64 m away and just reached, while the success layer is still waiting to open.
  see(-24)
  settle()
  expect(open()).toBe('success')
  act(() => flow.current.close())
  // Out of the fleet's reach and back in, so that the arrival is new. Had the blocked offer been
  // remembered, nothing would open.
  see(110)
  see(100)
  settle()
  expect(open()).toBe('fleet')
})
