import type { Odometer } from './odometer'

// What the crew sets while no fix comes has to stand: the step to the next one began long before.

export interface SettableOdometer extends Odometer {
  /** When readings were set that no fix has come after yet. */
  setAt?: Partial<Record<'total' | 'partial', number>> | null
}

/** Takes off the readings what of the step from `before` was driven until they were set, and is in them already. */
export function keepSetReadings<O extends SettableOdometer>(before: O, next: O, deviceTime: number): O {
  const { setAt, lastSample: last } = before
  if (!setAt || next.lastSample === last) return next
  const stepM = next.rawTraveledM - before.rawTraveledM
  const drivenUntil = (at: number | undefined) => {
    if (at === undefined || !last || stepM === 0) return 0
    const share = (at - last.deviceTime) / (deviceTime - last.deviceTime)
    return stepM * Math.min(1, Math.max(0, share))
  }
  return {
    ...next,
    totalOffsetM: next.totalOffsetM + drivenUntil(setAt.total),
    partialAnchorM: next.partialAnchorM + drivenUntil(setAt.partial),
    setAt: null,
  }
}
