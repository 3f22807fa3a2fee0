import { canUndo, DEFAULT_ODOMETER_CONFIG, resetPartial, resetTotal, undoReset } from '@/execution/odometer'
import type { SettableOdometer } from '@/execution/setReadings'
import { now } from '@/platform/clock'
import { tapFeedback } from '@/ui/cues'
import { DOUBLE_TAP_MS } from '@/ui/sheets/doubleTap'
import { lastTripFix, useToolsStore } from '../toolsStore'

const changeOdometer = (change: (odometer: SettableOdometer) => SettableOdometer) =>
  useToolsStore.getState().updateTrip((trip) => ({ ...trip, odometer: change(trip.odometer) }))

export const canUndoClear = (odometer: SettableOdometer): boolean =>
  odometer.undo?.action === 'partial' && canUndo(odometer)

/** A second reset comes from a double tap or a jolt: the way back still leads to what the first one took. */
export function clearTripPartial(): void {
  tapFeedback()
  changeOdometer((odometer) => {
    const cleared = lastTripFix.dateSet(resetPartial(odometer), 'partial')
    const { undo } = odometer
    if (!cleared.undo || !undo || !canUndoClear(odometer)) return cleared
    return { ...cleared, undo: { ...undo, expiresAt: cleared.undo.expiresAt } }
  })
}

export function undoClear(): void {
  const { undo } = useToolsStore.getState().trip.odometer
  // The key comes up near the card: a double tap there isn't meant for it.
  const isNew = undo !== null && undo.expiresAt - now() > DEFAULT_ODOMETER_CONFIG.undoWindowMs - DOUBLE_TAP_MS
  if (isNew) return
  changeOdometer((odometer) => {
    const next = undoReset(odometer)
    return next === odometer ? next : { ...next, setAt: { ...odometer.setAt, partial: undefined } }
  })
}

/** The total reads so much from now on. */
export const alignTotal = (distanceM: number): void =>
  changeOdometer((odometer) => lastTripFix.dateSet(resetTotal(odometer, distanceM), 'total'))

/** The total reads so many metres more. */
export function nudgeTotal(byM: number): void {
  tapFeedback()
  changeOdometer((odometer) => ({ ...odometer, totalOffsetM: odometer.totalOffsetM - byM }))
}
