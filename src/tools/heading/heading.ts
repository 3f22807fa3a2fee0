import { normalizeDegrees } from '@/execution/roadbook/navigation'

// Headings in degrees, clockwise from north.

/** Slower than a walk, the receiver's course means nothing. @public */
export const HEADING_MIN_SPEED_MPS = 1.4
/** After so long a change of course has been taken over, and a course that isn't renewed is old. @public */
export const HEADING_SMOOTH_MS = 3000
const TIME_CONSTANT_MS = 1000

/** How far beside the target still counts as on course, and from where on it is far off. */
const ON_COURSE_DEG = 5
const FAR_OFF_DEG = 20

export interface HeadingState {
  deg: number | null
  /** The heading follows a course that is driven now. */
  live: boolean
  /** When the last course came. */
  at: number | null
}

export const EMPTY_HEADING: HeadingState = { deg: null, live: false, at: null }

export const normalizeHeading = normalizeDegrees

/** The shorter way to turn: positive to the right, 180 for a half turn. */
export function headingDelta(fromDeg: number, toDeg: number): number {
  const turn = normalizeHeading(toDeg - fromDeg)
  return turn > 180 ? turn - 360 : turn
}

interface CourseSample {
  gpsDeg: number | null
  speedMps: number | null
  at: number
}

export function stepHeading(previous: HeadingState, { gpsDeg, speedMps, at }: CourseSample): HeadingState {
  if (gpsDeg === null || gpsDeg < 0 || (speedMps ?? 0) < HEADING_MIN_SPEED_MPS) {
    return previous.live ? { ...previous, live: false } : previous
  }
  const course = normalizeHeading(gpsDeg)
  // After a stop it doesn't swing over from where the car pointed before.
  if (previous.deg === null || previous.at === null || !previous.live) return { deg: course, live: true, at }
  const taken = 1 - Math.exp(-Math.max(0, at - previous.at) / TIME_CONSTANT_MS)
  return { deg: normalizeHeading(previous.deg + headingDelta(previous.deg, course) * taken), live: true, at }
}

/** The heading as it holds at `now`: without new courses it is no longer live. */
export const headingAt = (state: HeadingState, now: number, holdMs = HEADING_SMOOTH_MS): HeadingState =>
  state.live && state.at !== null && Math.abs(now - state.at) > holdMs ? { ...state, live: false } : state

const DIRECTIONS = [
  { name: '北', short: 'N' },
  { name: '东北', short: 'NE' },
  { name: '东', short: 'E' },
  { name: '东南', short: 'SE' },
  { name: '南', short: 'S' },
  { name: '西南', short: 'SW' },
  { name: '西', short: 'W' },
  { name: '西北', short: 'NW' },
] as const

export const headingDirection = (deg: number): { name: string; short: string } =>
  DIRECTIONS[Math.round(normalizeHeading(deg) / 45) % 8] ?? DIRECTIONS[0]

export interface CapDeviation {
  /** Whole degrees; positive when the car points to the right of the target. */
  delta: number
  tone: 'ok' | 'warn' | 'bad'
  text: string
}

export function capDeviation(headingDeg: number, targetDeg: number): CapDeviation {
  // The sum turns -0 into 0.
  const delta = Math.round(headingDelta(targetDeg, headingDeg)) + 0
  const size = Math.abs(delta)
  const side = delta > 0 ? '右' : '左'
  if (size <= ON_COURSE_DEG) {
    return { delta, tone: 'ok', text: size === 0 ? '正对目标' : `对了（偏${side} ${size}°）` }
  }
  const correction = delta > 0 ? '往左修' : '往右修'
  return { delta, tone: size <= FAR_OFF_DEG ? 'warn' : 'bad', text: `偏${side} ${size}° · ${correction}` }
}

/** What a driver may enter as a CAP: whole degrees, where 360 is north as well. Null for anything else. */
export function parseCap(text: string): number | null {
  const value = /^\d{1,3}$/.test(text.trim()) ? Number(text) : Number.NaN
  return value <= 360 ? normalizeHeading(value) : null
}

/** A target so many degrees further; it starts from the heading as long as there is none. */
export const stepCap = (target: number | null, heading: number | null, step: number): number =>
  normalizeHeading(Math.round((target ?? heading ?? 0) + step))
