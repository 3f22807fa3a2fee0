/*
 * Shifts times that were stamped before the clock was corrected, in the trip, the section and the
 * controls. One function tells whether marked times exist, the other adds an offset to those and
 * hands unmarked entries back untouched.
 */
import type { KeptTools } from './toolsSnapshot'

type Stamped = Pick<KeptTools, 'trip' | 'regularity' | 'controls'>

export const hasUncorrected = ({ trip, regularity, controls }: Stamped): boolean =>
  Boolean(trip.startsUncorrected || regularity.startsUncorrected || controls.some((card) => card.stampedUncorrected))

/** Moves what was read off the phone's own clock; `isFinal` once that clock is corrected. */
export function moveUncorrected({ trip, regularity, controls }: Stamped, byMs: number, isFinal: boolean): Stamped {
  // Null means that no time was set, and it has to stay null rather than turn into the offset.
  const moved = (time: number | null) => (time === null ? null : time + byMs)
  const { startsUncorrected: tripMark, ...tripRest } = trip
  const { startsUncorrected: sectionMark, ...sectionRest } = regularity
  // Until the final move the mark is put back, so the same times can be moved again. Afterwards
  // the key is absent altogether.
  const mark = isFinal ? {} : { startsUncorrected: true as const }
  return {
    trip: tripMark ? { ...tripRest, startedAt: moved(trip.startedAt), pausedAt: moved(trip.pausedAt), ...mark } : trip,
    regularity: sectionMark ? { ...sectionRest, startedAt: moved(regularity.startedAt), ...mark } : regularity,
    controls: controls.map((card) => {
      const { stampedUncorrected, ...rest } = card
      if (!stampedUncorrected) return card
      return { ...rest, actualAt: moved(card.actualAt), ...(isFinal ? {} : { stampedUncorrected }) }
    }),
  }
}
