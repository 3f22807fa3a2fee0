/*
 * Supplies track points from the platform's location service and lets fixes of the satellite
 * receiver through when `pickLocationOrigin` names them. A start checks the phone, opens both
 * feeds, then asks for the last known and the current position. Readings from all four pass
 * through one guard that drops those of an earlier turn, and `pushLocationPoint` then filters
 * repeats, updates the status and emits. Turn, status, cleanup functions, timer and remembered
 * keys are shared by start and stop, so whatever resumes after a wait has to check that its turn
 * still stands before it touches them.
 */
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { nowFor } from '@/platform/clock'
import { createEmitter } from '@/platform/emitter'
import { monotonicNow } from '@/platform/monotonicClock'
import { locationPermission } from '@/platform/permissions'
import {
  currentPosition,
  type LocationReading,
  lastKnownPosition,
  locationProviders,
  locationServicesEnabled,
  watchPosition,
} from '@/platform/sensors/location'
import { onlyLatest } from '@/platform/turns'
import { errorText } from '@/server/apiRequest'
import type { SourcePoint } from '../trackPoint'
import { normalizeDeviceTime } from './deviceTime'
import { buildStatus, type GpsSource, type SourceStatus } from './gpsSource'
import { acquireSystemGnss, fixToLocation, type LocationOrigin, pickLocationOrigin } from './systemGnss'

const MODE = 'gps_connector_mock'
const NO_FIX_NOTICE_MS = 8000
const REMEMBERED_POINTS = 64
const LAST_KNOWN_LIMITS = { maxAgeMs: 60_000, accuracyM: 200 }

/** Phones that don't know a value leave it out or make it negative. */
const isKnown = (value: number | null): value is number => value !== null && value >= 0

/** @public */
export function toPoint(
  { coords, timestamp, mocked }: LocationReading,
  origin: LocationOrigin,
  now: number,
): SourcePoint {
  const point: SourcePoint = {
    device_time: normalizeDeviceTime(timestamp, now),
    lat: coords.latitude,
    lng: coords.longitude,
    provider: mocked ? 'gps_mock' : 'gps',
    source: origin === 'system' ? 'system_gnss' : 'system_location',
  }
  // A value the phone doesn't know leaves its field out of the point altogether. Zero counts as
  // known: a standing phone keeps its speed of 0, while -1 is dropped.
  if (isKnown(coords.speed)) point.speed = coords.speed
  if (isKnown(coords.heading)) point.bearing = coords.heading
  if (isKnown(coords.accuracy)) point.accuracy = coords.accuracy
  return point
}

/** Why the phone can't give positions, or else what is known of it, in case none comes. Asks for the permission. */
async function checkPhone(): Promise<{ obstacle: string; needsPermission?: true } | { obstacle: null; facts: string }> {
  const { granted, android } = await requestLocationWithRationale()
  if (!granted) return { obstacle: '前台定位权限被拒绝。', needsPermission: true }
  if (!(await locationServicesEnabled())) return { obstacle: '系统定位服务未开启。' }
  // Providers that the platform doesn't report show up as 'unknown' in the facts, which become
  // part of the notice when no position comes.
  const { available, gps = 'unknown', network = 'unknown', passive = 'unknown' } = await locationProviders()
  if (!available) return { obstacle: '系统定位服务当前不可用。' }
  const precision = android?.accuracy ?? 'unknown'
  return { obstacle: null, facts: `${precision}，gps=${gps}, network=${network}, passive=${passive}` }
}

const reasonOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

/**
 * The phone's own position; the satellite receiver's fixes fill in while the system's service is silent. Nothing about
 * it is made up: "mock" is what servers have always been told of this source.
 */
export function createMockLocationGpsSource(): GpsSource {
  const { emit, subscribe } = createEmitter<SourcePoint>()
  let status: SourceStatus = buildStatus(MODE)
  // What was begun before the last start or stop may still deliver something, which is ignored.
  const begin = onlyLatest()
  let releases: (() => void)[] = []
  let noFixTimer: ReturnType<typeof setTimeout> | undefined
  const recentKeys = new Set<string>()

  const setStatus = (changes: Partial<SourceStatus>) => {
    // The object is replaced, never changed in place, so a status that `getStatus` has handed out
    // stays as it was.
    status = { ...status, ...changes }
  }

  const fail = (lastError: string, needsPermission = false) => {
    status = { ...buildStatus(MODE), state: 'error', lastError, needsPermission }
  }

  function release() {
    clearTimeout(noFixTimer)
    recentKeys.clear()
    for (const each of releases) {
      // Each cleanup has its own try, so that one that throws doesn't keep the later ones from
      // running.
      try {
        each()
      } catch {
        // A watch that can't be removed is ignored from here on anyway.
      }
    }
    releases = []
  }

  function pushLocationPoint(reading: LocationReading, origin: LocationOrigin) {
    const point = toPoint(reading, origin, nowFor(reading.timestamp))
    // The origin is not part of the key: a fix that reaches the phone by two ways with the same
    // time and place is emitted once, as whichever came first.
    const key = `${point.device_time}:${point.lat}:${point.lng}`
    if (recentKeys.has(key)) return
    recentKeys.add(key)
    // A set iterates in the order of insertion, so its first value is the oldest key. The 65th key
    // pushes out the first, which leaves 64.
    if (recentKeys.size > REMEMBERED_POINTS) recentKeys.delete(recentKeys.values().next().value ?? '')
    clearTimeout(noFixTimer)
    // The status is updated before the point goes out, so a subscriber that asks for it finds this
    // point counted. Clearing `lastError` also takes back a notice that no position had come.
    setStatus({
      state: 'running',
      started: true,
      providerHint: point.provider,
      lastPointTime: point.device_time,
      lastError: null,
    })
    emit(point)
  }

  async function start() {
    release()
    const isCurrent = begin()
    const take = (reading: LocationReading, origin: LocationOrigin) => isCurrent() && pushLocationPoint(reading, origin)
    status = { ...buildStatus(MODE), state: 'starting' }
    try {
      const phone = await checkPhone()
      // The permission question can stay open for long. If another start or a stop came meanwhile,
      // the status belongs to that one and must not be overwritten.
      if (!isCurrent()) return
      if (phone.obstacle !== null) return fail(phone.obstacle, phone.needsPermission)

      const startedAt = monotonicNow()
      let lastFusedAt: number | null = null
      releases.push(
        acquireSystemGnss((event) => {
          // Only readings of the watch set `lastFusedAt`. The last known position and the single
          // request don't, so neither passes for a sign that the watch delivers.
          const origin = pickLocationOrigin({ startedAt, lastFusedAt, now: monotonicNow() })
          const reading = event.kind === 'fix' && origin === 'system' ? fixToLocation(event) : null
          if (reading) take(reading, 'system')
        }),
      )
      let watchError: string | null = null
      const onWatchError = (error: unknown) => {
        watchError = reasonOf(error)
      }
      watchPosition((reading) => {
        lastFusedAt = monotonicNow()
        take(reading, 'fused')
      }, onWatchError).then((stopWatch) => {
        // The watch may be ready only after a stop has run `release`, which could not know of it
        // yet. It is then ended here, or it would go on with nobody left to remove it.
        if (isCurrent()) releases.push(stopWatch)
        else stopWatch()
      }, onWatchError)
      setStatus({ started: true, providerHint: 'gps' })

      // Only a quick first point: the watch runs, and must go on when there is none.
      const lastKnown = await lastKnownPosition(LAST_KNOWN_LIMITS).catch(() => null)
      if (!isCurrent()) return
      if (lastKnown) take(lastKnown, 'fused')
      let firstFixError = ''
      // A point may have come during the wait above, or just now from the last known position;
      // then no notice is due.
      if (status.lastPointTime === undefined) {
        // The text is put together when the timer fires, so a watch error or a failed first
        // request within these eight seconds still gets into it. The state is left alone, since a
        // later point can still come.
        noFixTimer = setTimeout(() => {
          const lastError = watchError
            ? `定位监听异常：${watchError}`
            : `系统定位未返回坐标（权限=${phone.facts}${firstFixError}）。`
          setStatus({ providerHint: 'location-service', lastError })
        }, NO_FIX_NOTICE_MS)
      }
      currentPosition().then(
        (reading) => take(reading, 'fused'),
        (error) => {
          firstFixError = `，首点请求=${reasonOf(error)}`
        },
      )
    } catch (error) {
      if (!isCurrent()) return
      // Beginning another turn silences callbacks of the failed one that are still on their way;
      // otherwise a late reading could turn the error back into 'running'.
      begin()
      release()
      fail(errorText(error, '定位能力异常。'))
    }
  }

  return {
    mode: MODE,
    start,
    async stop() {
      begin()
      release()
      setStatus({ state: 'stopped', started: false })
    },
    getStatus: async () => status,
    startsQuietly: async () => (await locationPermission.check()).granted,
    subscribe,
  }
}
