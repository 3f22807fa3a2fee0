import { acquireSystemGnss, isSystemGnssRunning } from '@/capture/sources/systemGnss'
import { now as appNow, isTimeSure, phoneNow as now, phoneStart } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { onNetworkReturn } from '@/platform/network'
import { type GnssEvent, type GnssSatellites, type NetworkTime, RanvikTime } from '@/platform/sensors/ranvikTime'
import { create } from '@/platform/store'
import { createShared } from '../shared'
import {
  medianOffset,
  NTP_FRESH_MS,
  NTP_MAX_ROUND_TRIP_MS,
  pickTimeSource,
  pushSample,
  type TimeSource,
} from './timeSource'

// The one time that all tools go by. Satellites correct it, else a time server, else nobody.

/** The time servers, in the order in which they are asked. */
export const NTP_SERVERS = ['ntp.ntsc.ac.cn', 'ntp.aliyun.com']
const NTP_QUESTIONS = 4
const NTP_ANSWER_MS = 1500

/** The phone's clock runs evenly; a greater difference means that somebody has set it. */
const CLOCK_SET_MS = 100
const CLOCK_CHECK_MS = 1000

interface ClockState {
  nativeAvailable: boolean
  gnssRunning: boolean
  /** The offsets of the last fixes, oldest first. */
  gpsSamples: number[]
  gps: { offsetMs: number; at: number } | null
  accuracyM: number | null
  altitudeM: number | null
  satellites: GnssSatellites | null
  ntp: NetworkTime | null
  ntpStatus: 'idle' | 'syncing' | 'error'
  ntpError: string | null
  syncNtp(): Promise<void>
  onGnss(event: GnssEvent): void
  setRunning(running: boolean): void
}

const isTimeout = (error: unknown) => /timed out|timeout/i.test(error instanceof Error ? error.message : String(error))

/** A busy moment between the two readings looks like a change of the clock, but not twice. */
export const isClockSetSince = (start: number) =>
  Math.abs(phoneStart() - start) > CLOCK_SET_MS && Math.abs(phoneStart() - start) > CLOCK_SET_MS

/** The last corrected time. From there the monotonic clock counts on while no reference is fresh. */
let lastCorrected: { time: number; mono: number; clockStart: number } | null = null

function noteCorrection(offsetMs: number): void {
  const mono = monotonicNow()
  const at = now()
  lastCorrected = { time: at - offsetMs, mono, clockStart: at - mono }
}

/** Satellites may have told the app the time before the first tool was opened. */
function reference() {
  if (!lastCorrected && isTimeSure()) noteCorrection(now() - appNow())
  return lastCorrected
}

const isClockSet = () => lastCorrected !== null && isClockSetSince(lastCorrected.clockStart)

async function askServer(host: string): Promise<NetworkTime> {
  const start = phoneStart()
  const answer = await (RanvikTime as NonNullable<typeof RanvikTime>).ntpSync(host, NTP_QUESTIONS, NTP_ANSWER_MS)
  // The network often brings the phone itself a new time, just when the question is under way.
  return isClockSetSince(start) ? askServer(host) : answer
}

/** The first good answer of a time server, or why there is none. */
async function askServers(): Promise<NetworkTime | string> {
  let problem = '网络对时失败'
  for (const host of NTP_SERVERS) {
    try {
      const ntp = await askServer(host)
      if (ntp.roundTripMs <= NTP_MAX_ROUND_TRIP_MS) return ntp
      problem = '网络太慢，同步不准'
    } catch (error) {
      problem = isTimeout(error) ? '连不上授时服务器' : '网络对时失败，请检查网络'
    }
  }
  return problem
}

export const useClockStore = create<ClockState>((set, get) => ({
  nativeAvailable: RanvikTime !== null,
  gnssRunning: false,
  gpsSamples: [],
  gps: null,
  accuracyM: null,
  altitudeM: null,
  satellites: null,
  ntp: null,
  ntpStatus: 'idle',
  ntpError: null,

  async syncNtp() {
    if (!RanvikTime || get().ntpStatus === 'syncing') return
    set({ ntpStatus: 'syncing', ntpError: null })
    const ntp = await askServers()
    if (typeof ntp === 'string') return set({ ntpStatus: 'error', ntpError: ntp })
    // Otherwise this correction would make satellite times from before a change of the clock look good again.
    checkClock()
    if (currentTimeSource().kind !== 'gps') noteCorrection(ntp.offsetMs)
    set({ ntp, ntpStatus: 'idle', ntpError: null })
  },

  onGnss(event) {
    if (event.kind === 'satellites') return set({ satellites: event })
    // An app that makes up positions makes up their time, too.
    if (event.mocked) return
    checkClock()
    const gpsSamples = pushSample(get().gpsSamples, event.offsetMs)
    const offsetMs = medianOffset(gpsSamples) ?? event.offsetMs
    noteCorrection(offsetMs)
    const { at, accuracyM, altitudeM } = event
    // Listening may have begun before the permission was there.
    set({ gnssRunning: true, gpsSamples, gps: { offsetMs, at }, accuracyM, altitudeM })
  },

  setRunning: (gnssRunning) => set(gnssRunning ? { gnssRunning } : { gnssRunning, gpsSamples: [], satellites: null }),
}))

/** References from before somebody set the phone's clock are worth nothing. */
function checkClock(): void {
  if (!isClockSet()) return
  if (lastCorrected) lastCorrected.clockStart = phoneStart()
  useClockStore.setState({ gpsSamples: [], gps: null, ntp: null })
  void useClockStore.getState().syncNtp()
}

export function currentTimeSource(at: number = now()): TimeSource {
  const { gps, ntp } = useClockStore.getState()
  const isTrusted = (gps !== null || ntp !== null) && !isClockSet()
  return pickTimeSource({ gps: isTrusted ? gps : null, ntp: isTrusted ? ntp : null, now: at })
}

/**
 * The time for every stamp and figure. In a tunnel the phone's own clock would bring back the seconds by which it is
 * wrong, so the last corrected time is carried on.
 */
export function correctedNow(): number {
  const at = now()
  const { kind, offsetMs } = currentTimeSource(at)
  const last = reference()
  if (kind !== 'device' || !last) return at - offsetMs
  return last.time + monotonicNow() - last.mono
}

/** Whether `correctedNow` is more than what the phone's own clock says. */
export const isClockCorrected = (): boolean => reference() !== null

const isNetworkTimeOld = () => {
  const { ntp } = useClockStore.getState()
  return ntp === null || now() - ntp.at > NTP_FRESH_MS
}

function start(): () => void {
  if (!RanvikTime) return () => {}
  const { onGnss, setRunning, syncNtp } = useClockStore.getState()
  const stopListening = acquireSystemGnss(onGnss)
  setRunning(isSystemGnssRunning())
  checkClock()
  const syncWhenOld = () => void (isNetworkTimeOld() && syncNtp())
  syncWhenOld()
  const syncTimer = setInterval(syncNtp, NTP_FRESH_MS)
  const checkTimer = setInterval(checkClock, CLOCK_CHECK_MS)
  const stopWatchingNetwork = onNetworkReturn(syncWhenOld)
  return () => {
    stopListening()
    stopWatchingNetwork()
    clearInterval(syncTimer)
    clearInterval(checkTimer)
    setRunning(false)
  }
}

const clock = createShared(start)
/** Satellites and time servers are asked until every holder has called the function that it got. */
export const acquireClock = clock.acquire
/** Whether a tool is open. */
export const isClockHeld = clock.isHeld
