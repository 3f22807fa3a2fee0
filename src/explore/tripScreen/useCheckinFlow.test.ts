// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { LocationReading } from '@/platform/sensors/location'
import { createLocalJourney } from '../journey/localJourney'
import { normalizeTrip } from '../trip/exploreTrip'
import { useExploreTripStore } from '../tripStore'
import { useCheckinFlow } from './useCheckinFlow'

/**
 * The mock factories run before the imports, so what they share with the test has to be hoisted as
 * well.
 */
const receiver: { tell: (reading: LocationReading) => void; last: LocationReading | null } = vi.hoisted(() => ({
  tell: () => {},
  last: null,
}))
vi.mock('@/platform/permissions', () => ({ locationPermission: { check: async () => ({ granted: true }) } }))
vi.mock('@/platform/sensors/location', () => ({
  watchPosition: async (listener: typeof receiver.tell) => {
    receiver.tell = listener
    return () => {}
  },
  // Fails until the test sets a reading, like a phone that finds no position.
  currentPosition: async () => {
    if (!receiver.last) throw new Error('No position')
    return receiver.last
  },
}))

const MINUTE = 60_000
/**
 * The coordinates are those of the point, so only the age of a reading can hold the check-in up.
 */
const at = (timestamp: number) =>
  ({ coords: { latitude: 40, longitude: 93, accuracy: 5, heading: null, speed: null }, timestamp }) as LocationReading

test('who stands still checks in; without a position the sheet says so', async () => {
  // Only the date is faked. The real setTimeout has to run, since the flow opens its next layer
  // with it.
  vi.useFakeTimers({ toFake: ['Date'] })
  const trip = normalizeTrip({ route_id: 'r', points: [{ point_key: 'lion', lat: 40, lng: 93 }] })
  const [point] = trip.points
  if (!point) throw new Error('No point')
  useExploreTripStore.setState({ trip, journey: createLocalJourney('r', Date.now()) })
  // Awaited, because the listener reaches the receiver only when the watch begins.
  await useExploreTripStore.getState().startTracking()
  receiver.tell(at(Date.now()))
  const { result } = renderHook(() => useCheckinFlow(trip))
  const press = () => act(async () => result.current.checkIn(false))
  const checked = () => useExploreTripStore.getState().journey?.checkins.map(({ pointKey }) => pointKey)

  // The first fix is now a minute old, too old for an automatic check-in.
  vi.setSystemTime(Date.now() + MINUTE)
  await act(async () => {
    result.current.prompt(point, false)
    // One layer makes room for the next.
    await new Promise((resolve) => setTimeout(resolve))
  })
  // The stale fix sends checkIn to locate, which gets nothing here, so the prompt stays open with
  // its trouble.
  await press()
  expect(result.current.layer).toMatchObject({
    kind: 'prompt',
    prompt: { trouble: '定位正在恢复，等位置更新后再打卡' },
  })
  // A position does come, but it is as old as the first, so it must not count.
  receiver.last = at(Date.now() - MINUTE)
  await press()
  expect(checked()).toEqual([])
  receiver.last = at(Date.now())
  await press()
  expect(checked()).toEqual(['lion'])
  vi.useRealTimers()
})
