import { isTimeSure, now, phoneNow, phoneStart, SAME_MS } from '@/platform/clock'
import { bootCount, monotonicNow } from '@/platform/monotonicClock'
import { fieldsOf, numberOrNull } from '@/server/readers'

// Starts are counted by the server's clock: a steady one plus the offset that the server's answers tell. So nobody moves
// a start by setting the phone's clock. Only a phone that was switched off since the last answer has nothing better.

/** What the steady clock counts from; null while the server hasn't told its time since the phone was switched on. */
let steadyFrom: number | null = null

/** What the offsets of stages are added to. */
export const stageNow = (): number => (steadyFrom === null ? now() : steadyFrom + monotonicNow())

export const isServerTimeKnown = (): boolean => steadyFrom !== null

/** A server may tell its time in whole seconds. */
const RESOLUTION_MS = 1000

interface Measured {
  offsetMs: number
  /** How long the answer took; the offset may be wrong by half of it. */
  tookMs: number
}

/** The quicker of two answers, unless the later one shows that the server goes by another time now. */
export function betterOffset(known: Measured | null, latest: Measured): Measured {
  if (!known || latest.tookMs <= known.tookMs) return latest
  const doubt = (known.tookMs + latest.tookMs) / 2 + RESOLUTION_MS
  return Math.abs(known.offsetMs - latest.offsetMs) <= doubt ? known : latest
}

let measured: Measured | null = null

/** The best offset that is known by now, `latest` included. */
export function bestOffset(latest: Measured): number {
  measured = betterOffset(measured, latest)
  return measured.offsetMs
}

/** Called with each answer that tells the server's time: from then on nobody moves a start. */
export function countSteadily(): void {
  steadyFrom ??= stageNow() - monotonicNow()
}

const unlessTiny = (ms: number) => (Math.abs(ms) < SAME_MS ? 0 : Math.round(ms))

/** What has to be added to an offset for times that come from another clock. */
const differenceTo = (time: number) => unlessTiny(stageNow() - time)

/** A stage's offset for times of `now`. */
export const offsetToNow = (clockOffsetMs: number): number => clockOffsetMs + differenceTo(now())

type ByEvent<T> = Record<string, T[]>

const changed = <T extends { clockOffsetMs: number }>(tasksByEvent: ByEvent<T>, change: (ms: number) => number) =>
  Object.fromEntries(
    Object.entries(tasksByEvent).map(([eventId, tasks]) => [
      eventId,
      tasks.map((task) => ({ ...task, clockOffsetMs: change(task.clockOffsetMs) })),
    ]),
  )

const moved = <T extends { clockOffsetMs: number }>(tasks: ByEvent<T>, byMs: number): ByEvent<T> =>
  byMs === 0 ? tasks : changed(tasks, (ms) => ms + byMs)

/** What the phone's clock said when the phone was switched on, and which time that was; null before the server's answer. */
export const clockMark = () => ({ start: phoneStart(), boot: isServerTimeKnown() ? bootCount() : null })

export type ClockMark = ReturnType<typeof clockMark>

export function readClockMark(value: unknown): ClockMark | null {
  const start = numberOrNull(fieldsOf(value).start)
  return start === null ? null : { start, boot: numberOrNull(fieldsOf(value).boot) }
}

/** For a phone that has only its own clock: once satellites have set that one, it lacks nothing any more. */
export const withoutOffsets = <T extends { clockOffsetMs: number }>(tasks: ByEvent<T>): ByEvent<T> =>
  changed(tasks, () => 0)

/** For a file: the steady clock ends with the app, so the offsets there are to the phone's own. */
export const offsetsToStore = <T extends { clockOffsetMs: number }>(tasks: ByEvent<T>): ByEvent<T> =>
  moved(tasks, differenceTo(phoneNow()))

/** From a file that was written at `mark`. The phone's clock may have been set since, or begun anew. */
export function storedOffsets<T extends { clockOffsetMs: number }>(tasks: ByEvent<T>, mark: ClockMark | null) {
  const isSameBoot = mark !== null && mark.boot !== null && mark.boot === bootCount()
  if (isSameBoot) steadyFrom ??= phoneStart()
  if (!isServerTimeKnown() && isTimeSure()) return withoutOffsets(tasks)
  return moved(tasks, -differenceTo(phoneNow()) - (isSameBoot ? unlessTiny(phoneStart() - mark.start) : 0))
}
