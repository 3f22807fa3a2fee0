import { readTextNow, writeTextNow } from '@/platform/storage/files'
import { bootCount, countsSleep, monotonicNow } from './monotonicClock'

// Tells what time it is. The phone's clock may be wrong by minutes or days, begins anew after an empty battery, and is set
// at any moment. Satellites know better. Until they are heard the phone's clock counts; but while a track or a trip is
// recorded the time goes on evenly, however the clock is set, so that the recording lasts as long as it lasts.

/** What the phone's clock says: for what the system stamps, and for tools that show how far it is off. */
export const phoneNow = (): number => Date.now()

type Recording = 'track' | 'trip'

interface Time {
  /** Another number each time the phone is switched on; null where nobody counts. */
  boot: number | null
  /** What the phone's clock said when the monotonic one stood at zero. Another value means that it was set. */
  phoneStart: number
  /** The right time minus the phone's clock. */
  lacksMs: number
  /** Satellites have told the time. */
  isSure: boolean
  /** By how much satellites have moved the time in all, since this file began. */
  movedMs: number
  /** Another number for each new file: a battery that dies may take it. */
  file: number
  /** What is being recorded. */
  underWay: Recording[]
  /** Until then the recording had its time from satellites, before the phone was switched off; null when it never had. */
  sureUntil: number | null
}

const FILE = 'ranvik-clock.json'
/** Two clocks are never read at quite the same moment. */
export const SAME_MS = 500

/** What the phone's clock said when the monotonic one stood at zero. */
export const phoneStart = (): number => phoneNow() - monotonicNow()

const anew = { boot: bootCount(), phoneStart: phoneStart(), lacksMs: 0, isSure: false }

function storedTime(): Time | null {
  try {
    return JSON.parse(readTextNow(FILE) ?? 'null')
  } catch {
    return null
  }
}

const stored = storedTime()
const isSameBoot = stored !== null && stored.boot !== null && stored.boot === anew.boot
const first = { movedMs: 0, file: Math.random(), underWay: [], sureUntil: null }
let time: Time = { ...first, ...anew, ...stored, ...(!isSameBoot && anew) }
/** Whether the time was right before the phone was switched off. */
const hadRightTime = !isSameBoot && stored?.isSure === true

function change(changes: Partial<Time>): void {
  time = { ...time, ...changes }
  try {
    writeTextNow(FILE, JSON.stringify(time))
  } catch {
    // The disk is full: the change holds until the app ends.
  }
}

/** By how much the phone's clock was set. A busy moment between the two readings looks the same, but not twice. */
function phoneMovedMs(): number {
  const look = () => phoneStart() - time.phoneStart
  const ms = Math.abs(look()) < SAME_MS ? 0 : look()
  return Math.abs(ms) < SAME_MS ? 0 : ms
}

/** The right time in ms, as far as it is known. Rules get it handed in; stores and screens ask here. */
export function now(): number {
  const movedMs = phoneMovedMs()
  if (movedMs !== 0) {
    const start = { phoneStart: time.phoneStart + movedMs }
    // Where sleep isn't counted, a clock that is ahead tells of sleep.
    if (movedMs > 0 && !countsSleep) time = { ...time, ...start }
    else if (time.underWay.length > 0) change({ ...start, lacksMs: time.lacksMs - movedMs })
    // The next start of the app finds this out by itself.
    else time = { ...time, ...start, lacksMs: 0, isSure: false }
  }
  return phoneNow() + time.lacksMs
}

/**
 * The time by which to judge that of a fix. Until satellites are heard by the phone itself its clock may have been set
 * right since the recording began: then it is the one that agrees with an outside receiver.
 */
export function nowFor(fixTime: number): number {
  const [own, phones] = [now(), phoneNow()]
  return !time.isSure && Math.abs(phones - fixTime) < Math.abs(own - fixTime) ? phones : own
}

/** Whether satellites have told the time since the phone's clock was set or began anew. */
export function isTimeSure(): boolean {
  now()
  return time.isSure
}

/** What a file notes beside its times: they follow what satellites say after it was written. */
export interface TimeMark extends Pick<Time, 'movedMs' | 'file'> {
  /** What was recorded until then has the right time, and stays. */
  rightUntil: number | null
}

export const timeMark = (): TimeMark => ({
  movedMs: time.movedMs,
  file: time.file,
  rightUntil: isTimeSure() ? now() : time.sureUntil,
})

/** By how much the time has moved since the mark, for what was recorded after `since`. */
export const movedSince = ({ movedMs, file, rightUntil }: TimeMark) => ({
  ms: file === time.file ? time.movedMs - movedMs : 0,
  since: rightUntil ?? Number.NEGATIVE_INFINITY,
})

type Listener = (ms: number, since: number) => void
const listeners = new Set<Listener>()

/**
 * Calls the listener when satellites have set or confirmed the time, until the returned function is called: what was
 * recorded after `since` moves with it.
 */
export function onTimeSet(listener: Listener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Satellites tell what time it is. */
export function setTime(rightNow: number): void {
  const difference = rightNow - now()
  const ms = Math.abs(difference) < SAME_MS ? 0 : difference
  if (ms === 0 && time.isSure) return
  change({ isSure: true, lacksMs: time.lacksMs + ms, movedMs: time.movedMs + ms })
  for (const listener of listeners) listener(ms, time.sureUntil ?? Number.NEGATIVE_INFINITY)
}

/**
 * For a recording that goes on after a restart: it can't be earlier than its last moment, though the phone's clock may have
 * begun anew. Stored each time, since from here on the time goes on evenly from this start of the phone. `rightUntil` is
 * what the recording's own mark says.
 */
export function notBefore(recordedAt: number, rightUntil = time.sureUntil): void {
  // Satellites may have set the time back since.
  const missingMs = isTimeSure() ? 0 : Math.max(0, recordedAt - now())
  change({
    lacksMs: time.lacksMs + missingMs,
    sureUntil: hadRightTime ? Math.max(recordedAt, time.sureUntil ?? 0) : rightUntil,
  })
}

/** While something is recorded the time goes on evenly, also over a restart of the app. */
export function setUnderWay(what: Recording, isUnderWay: boolean): void {
  if (time.underWay.includes(what) === isUnderWay) return
  now()
  const underWay = isUnderWay ? [...time.underWay, what] : time.underWay.filter((one) => one !== what)
  // After the last recording the phone's clock counts again, unless satellites know better.
  const isAlone = underWay.length === 0
  change({ underWay, ...(isAlone && { sureUntil: null, lacksMs: time.isSure ? time.lacksMs : 0 }) })
}
