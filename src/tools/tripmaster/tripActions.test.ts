import { afterEach, expect, test, vi } from 'vitest'
import { partialDistanceM } from '@/execution/odometer'
import { useToolsStore } from '../toolsStore'
import { canUndoClear, clearTripPartial, undoClear } from './tripActions'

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
  expect(partial()).toBe(0)
  vi.advanceTimersByTime(4800)
  undoClear()
  expect([partial(), canUndoClear(odometer())]).toEqual([400, false])
})
