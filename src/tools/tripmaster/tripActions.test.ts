/*
 * Runs the trip actions against the real tools store under fake timers, because the undo window
 * and the dating of a setting both depend on time. The store is shared between the tests, so each
 * first sets the odometer values it relies on.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { INITIAL_ODOMETER, partialDistanceM, totalDistanceM } from '@/execution/odometer'
import { useToolsStore } from '../toolsStore'
import { alignTotal, canUndoClear, clearTripPartial, undoClear } from './tripActions'

afterEach(() => void vi.useRealTimers())

test('the undo of a double tap on the partial leads back to what the first tap took', () => {
  vi.useFakeTimers()
  const odometer = () => useToolsStore.getState().trip.odometer
  const partial = () => partialDistanceM(odometer())
  useToolsStore.getState().updateTrip((trip) => ({ ...trip, odometer: { ...trip.odometer, rawTraveledM: 400 } }))
  clearTripPartial()
  vi.advanceTimersByTime(150)
  clearTripPartial()
  vi.advanceTimersByTime(150)
  // The third tap meets the key that has just come up.
  undoClear()
  // This press comes 150 ms after the second clear, which renewed the window, so it is ignored and
  // the partial stays 0.
  expect(partial()).toBe(0)
  // Now 4950 ms have passed since the second clear: late in the window, but still inside it.
  vi.advanceTimersByTime(4800)
  undoClear()
  expect([partial(), canUndoClear(odometer())]).toEqual([400, false])
})

test('what is set in a tunnel stands when the signal is back, also on a phone that is five seconds fast', () => {
  const start = Date.UTC(2026, 4, 1)
  vi.useFakeTimers({ now: start })
  const { onLocation, updateTrip } = useToolsStore.getState()
  updateTrip((trip) => ({ ...trip, odometer: INITIAL_ODOMETER }))
  const fix = (metres: number) => {
    // Divides by the metres in one degree of latitude, so `metres` is the distance north of the
    // start.
    const coords = { latitude: metres / 111_194.93, longitude: 0, accuracy: 5, speed: 20, heading: 0 }
    onLocation({ coords: { ...coords, altitude: null, altitudeAccuracy: null }, timestamp: Date.now() - 5000 })
  }
  fix(0)
  vi.advanceTimersByTime(100_000)
  alignTotal(5000)
  clearTripPartial()
  vi.advanceTimersByTime(5000)
  fix(2100)
  const { odometer } = useToolsStore.getState().trip
  // 2100 m in 105 s is 20 m/s, so 2000 m fall before the setting at 100 s and 100 m after it. The
  // total is 5000 + 100, and the partial has just the 100.
  expect([totalDistanceM(odometer), partialDistanceM(odometer)].map(Math.round)).toEqual([5100, 100])
})
