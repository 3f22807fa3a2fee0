import { type Odometer, resetPartial, undoReset } from '@/execution/odometer'
import { tapFeedback } from '@/ui/cues'
import { useToolsStore } from '../toolsStore'

const changeOdometer = (change: (odometer: Odometer) => Odometer) =>
  useToolsStore.getState().updateTrip((trip) => ({ ...trip, odometer: change(trip.odometer) }))

export function clearTripPartial(): void {
  tapFeedback()
  changeOdometer((odometer) => resetPartial(odometer))
}

export const undoClear = (): void => changeOdometer((odometer) => undoReset(odometer))

/** The total reads so many metres more. */
export function nudgeTotal(byM: number): void {
  tapFeedback()
  changeOdometer((odometer) => ({ ...odometer, totalOffsetM: odometer.totalOffsetM - byM }))
}
