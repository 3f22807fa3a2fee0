import type { RegularitySegment } from './regularity'
import { segmentStart } from './regularity'

// What a driver types into the sheets of the regularity page.

const HIGHEST_KMH = 300
const LONGEST_KM = 2000

/** Null for a text that is no number. The comma may be a Chinese one. */
export function parseDecimal(text: string): number | null {
  const plain = text.trim().replace('，', '.')
  return /^-?(\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : null
}

/** Rounds to one decimal, upwards from the half. */
const tenths = (value: number) => Math.round(value * 10 + 1e-9) / 10

export function parseSpeed(text: string): number | null {
  const speed = parseDecimal(text)
  return speed !== null && speed > 0 && speed < HIGHEST_KMH ? tenths(speed) : null
}

/** Steps down end at 1 km/h; a lower speed that was typed goes up from there. */
export const stepSpeed = (speedKmh: number, by: number): number =>
  by > 0 ? tenths(speedKmh + by) : Math.max(1, tenths(speedKmh + by))

/** A segment, or what is wrong with it. Nothing can begin where the car has already been. */
export function parseSegment(km: string, speed: string, drivenM: number | null): RegularitySegment | string {
  const from = parseDecimal(km)
  if (from === null || from <= 0 || from > LONGEST_KM) return '请输入里程，例如 4.10（第一段从 0 起，不用填）'
  const speedKmh = parseSpeed(speed)
  if (speedKmh === null) return '请输入均速，例如 38'
  const fromM = segmentStart(from * 1000)
  return drivenM !== null && fromM <= drivenM ? '这个里程已经走过了，请填后面的' : { fromM, speedKmh }
}
