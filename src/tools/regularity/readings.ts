import { kilometres } from '@/ui/texts/distance'
import { TONES, tp } from '../page/toolPalette'
import {
  catchUpSpeedKmh,
  currentSegmentIndex,
  idealElapsedMs,
  ON_TIME_MS,
  type RegularityState,
  type RegularityStatus,
  regularityStatus,
} from './regularity'

// How a section stands at one moment, for every page that shows it.

export const WORDS: Record<RegularityStatus, string> = { on_time: '准点', early: '快', late: '慢' }

export const STATUS_COLOURS: Record<RegularityStatus, string> = {
  on_time: TONES.ok.text,
  early: TONES.warn.text,
  late: TONES.bad.text,
}

/** A scale of ten seconds to each side; a crew that is ahead stands on the left. */
export const TIME_SCALE = { span: 10_000, tolerance: ON_TIME_MS }

/** `aheadM` is what the car has probably driven beyond the measured distance. */
export function readRegularity(state: RegularityState, now: number, aheadM = 0) {
  const { segments, startedAt, distanceM, startAheadM = 0 } = state
  const segment = currentSegmentIndex(segments, distanceM)
  const idealMs = idealElapsedMs(segments, distanceM + aheadM - startAheadM)
  const elapsedMs = startedAt === null ? 0 : now - startedAt
  const deviationMs = startedAt === null ? 0 : elapsedMs - idealMs
  const status = regularityStatus(deviationMs)
  const targetKmh = segments[segment]?.speedKmh ?? null
  return {
    segment,
    targetKmh,
    idealMs,
    elapsedMs,
    deviationMs,
    status,
    colour: startedAt === null ? tp.textMuted : STATUS_COLOURS[status],
    catchUpKmh: targetKmh === null ? null : catchUpSpeedKmh(targetKmh, deviationMs),
  }
}

export const seconds = (ms: number, decimals: number): string => (Math.abs(ms) / 1000).toFixed(decimals)

/** Kilometres as the tripmaster shows them. */
export const sectionKm = (metres: number): string => kilometres(metres, 2)
