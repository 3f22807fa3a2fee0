import { now } from '@/platform/clock'
import { monotonicNow, steadyNow } from '@/platform/monotonicClock'
import { fieldsOf, numberOrNull } from '@/server/readers'

// Starts are counted by the server's clock: the steady one plus the offset that the server's answers tell. So nobody
// moves a start by setting the phone's clock.

/** A server may tell its time in whole seconds. */
const RESOLUTION_MS = 1000

interface Measured {
  offsetMs: number
  /** How long the answer took; the offset may be wrong by half of it. */
  tookMs: number
}

/** The quicker answer of the two, unless the later one shows that the earlier is true no more. */
export function betterOffset(known: Measured | null, latest: Measured): Measured {
  if (!known || latest.tookMs <= known.tookMs) return latest
  const doubt = (known.tookMs + latest.tookMs) / 2 + RESOLUTION_MS
  return Math.abs(known.offsetMs - latest.offsetMs) <= doubt ? known : latest
}

let measured: Measured | null = null

/** The best that is known by now, with this answer. */
export function bestOffset(latest: Measured): number {
  measured = betterOffset(measured, latest)
  return measured.offsetMs
}

/** Two clocks are never read at quite the same moment. */
const CLOCK_SET_MS = 500

const unlessTiny = (ms: number) => (Math.abs(ms) < CLOCK_SET_MS ? 0 : Math.round(ms))

/** By how much the phone's clock was put forward since the app started. */
const putForward = () => unlessTiny(now() - steadyNow())

/** A stage's offset for times that come from the phone's clock itself. */
export const offsetToPhone = (clockOffsetMs: number): number => clockOffsetMs - putForward()

type ByEvent<T> = Record<string, T[]>

const moved = <T extends { clockOffsetMs: number }>(tasksByEvent: ByEvent<T>, byMs: number): ByEvent<T> =>
  byMs === 0
    ? tasksByEvent
    : Object.fromEntries(
        Object.entries(tasksByEvent).map(([eventId, tasks]) => [
          eventId,
          tasks.map((task) => ({ ...task, clockOffsetMs: task.clockOffsetMs + byMs })),
        ]),
      )

/** What the phone's clock said when the phone was switched on, and for how long it has been on. */
export interface ClockMark {
  start: number
  onForMs: number
}

export const clockMark = (): ClockMark => ({ start: now() - monotonicNow(), onForMs: monotonicNow() })

export function readClockMark(value: unknown): ClockMark | null {
  const start = numberOrNull(fieldsOf(value).start)
  const onForMs = numberOrNull(fieldsOf(value).onForMs)
  return start === null || onForMs === null ? null : { start, onForMs }
}

/** For a file: the steady clock ends with the app, so the offsets there are to the phone's own. */
export const offsetsToStore = <T extends { clockOffsetMs: number }>(tasks: ByEvent<T>): ByEvent<T> =>
  moved(tasks, -putForward())

/** From a file that was written at `mark`. The phone's clock may have been set since. */
export function storedOffsets<T extends { clockOffsetMs: number }>(tasks: ByEvent<T>, mark: ClockMark | null) {
  const change = mark ? clockMark().start - mark.start : 0
  // By more than it had been on for: it was switched off meanwhile, and counts from another moment.
  const wasSwitchedOff = mark !== null && Math.abs(change) >= mark.onForMs
  return moved(tasks, putForward() - (wasSwitchedOff ? 0 : unlessTiny(change)))
}
