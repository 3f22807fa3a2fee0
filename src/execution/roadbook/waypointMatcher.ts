import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { distanceMeters, type GeoPoint } from '../geodesy'
import { endsTheStage } from './finish'
import { canBeThere } from './placeOnWay'
import {
  type PlacedWaypoint,
  placedWaypointIndexes,
  waypointAt,
  waypointsAround,
  waypointsBefore,
} from './waypointPlaces'
import { validationRadius } from './waypoints'

// Decides, fix by fix, when the car has passed a waypoint. One that stands where the odometer expects it passes after
// a moment inside its circle. Any other may be a waypoint of a later loop, or the end of a wrong turn: it needs a
// longer stay, exact fixes, and no neighbour that it could be mistaken for.

/** @public */
export const DEFAULT_MATCHER_CONFIG = {
  accuracyLimitM: 50,
  requiredHits: 3,
  /** After so long in the circle a waypoint passes as well, however few the hits. */
  minHoldMs: 1500,
  /** How far the odometer may be from a waypoint's place in the roadbook; it grows on the way. */
  nearToleranceM: 500,
  nearToleranceGrowthPerKm: 20,
  farRequiredHits: 6,
  /** A far waypoint needs so long a stay beside the hits. */
  farMinHoldMs: 4000,
  farAccuracyLimitM: 25,
  /** After a longer silence the receiver has to settle first. */
  reacquireGapMs: 5000,
  reacquireSettleSamples: 5,
}

/** A waypoint stands alone when the next one is farther away than so many of its radii. */
const ISOLATION_FACTOR = 3
/** Many stages end where they start: a car that waits for its start is not at the finish. */
const NO_FINISH_WITHIN_M = 1500
/** A waypoint that was not passed is missed so many metres behind it. */
const LEFT_BEHIND_M = 300
/** With so many missed in a row the car may be anywhere. */
const MISSED = 2
/** After a wrong turn the odometer is ahead of the car. */
const DETOUR_M = 3000

export const INITIAL_WAYPOINT_VALIDATION = {
  /** The waypoint that is collecting hits. */
  candidateIndex: null as number | null,
  candidateHits: 0,
  candidateFirstHitAt: null as number | null,
  lastSampleTime: null as number | null,
  /** Exact fixes since the receiver last lost its way. */
  settleCount: Number.POSITIVE_INFINITY,
}

/** @public */
export type WaypointValidationState = typeof INITIAL_WAYPOINT_VALIDATION

export interface MatcherSample extends GeoPoint {
  accuracyM: number | null
  deviceTime: number
}

export interface WaypointPass {
  index: number
  itemId: string
  seqNo: number
  /** From the fix to the waypoint. */
  distanceM: number
  deviceTime: number
  accuracyM: number | null
}

interface Question {
  items: readonly RoadbookItem[]
  geometry?: WaypointGeometry[]
  passedItemIds: string[]
  /** What the odometer shows. */
  travelledM: number | null
  /**
   * How far along the roadbook the car may be, as its last waypoints tell. With it the order of the way counts: a road
   * that crosses itself holds waypoints of a later passage, which have to wait for it. Left out while nobody can tell.
   */
  placesM?: readonly number[]
  state: WaypointValidationState
  sample: MatcherSample
  lastPassDeviceTime: number | null
  config?: typeof DEFAULT_MATCHER_CONFIG
}

export interface MatcherResult {
  state: WaypointValidationState
  passed: WaypointPass | null
  rejectedReason: 'accuracy' | 'stale_time' | null
}

/** How far the waypoints lie apart. Worked out once for a roadbook, it serves every fix. */
export function buildWaypointGeometry(items: readonly RoadbookItem[]) {
  const waypoints = placedWaypointIndexes(items).map((index) => ({ index, item: items[index] as RoadbookItem }))
  return waypoints.map(({ index, item }) => {
    const others = waypoints.filter((other) => other.index !== index)
    const nearestPeerM = Math.min(...others.map((other) => distanceMeters(item, other.item)))
    const radius = validationRadius(item)
    return { index, nearestPeerM, isolated: radius !== null && nearestPeerM > ISOLATION_FACTOR * radius }
  })
}

/** @public */
export type WaypointGeometry = ReturnType<typeof buildWaypointGeometry>[number]

interface Hit {
  waypoint: PlacedWaypoint
  distanceM: number
  /** Between the waypoint's place in the roadbook and the odometer; null when either is unknown. */
  gapM: number | null
  isFar: boolean
}

/** Whether the waypoints behind the car were passed. One that was missed says little, several that the car is elsewhere. */
function isOnItsWay({ items, passedItemIds, placesM = [] }: Question): boolean {
  const isBegun = passedItemIds.length > 0
  return placesM.some((placeM) => {
    const behind = waypointsBefore(items, isBegun ? placeM - LEFT_BEHIND_M : placeM).slice(isBegun ? -MISSED : -1)
    return behind.length === 0 || behind.some(({ key }) => passedItemIds.includes(key))
  })
}

/** Whether a waypoint is the next one, or the one after it: a wrong turn may lead to one of a later passage. */
function isToCome({ items, passedItemIds }: Question, index: number): boolean {
  const before = waypointsBefore(items, Number.POSITIVE_INFINITY).filter((waypoint) => waypoint.index < index)
  const lastPassed = before.findLastIndex(({ key }) => passedItemIds.includes(key))
  return before.length - 1 - lastPassed < MISSED
}

function hitsOf(asked: Question): Hit[] {
  const { items, passedItemIds, sample, travelledM, placesM = [], config = DEFAULT_MATCHER_CONFIG } = asked
  const around = waypointsAround(items, sample)
  if (around.length === 0) return []
  const travelled = numberOrNull(travelledM)
  const tolerance = config.nearToleranceM + ((travelled ?? 0) / 1000) * config.nearToleranceGrowthPerKm
  const horizonM = isOnItsWay(asked) ? Math.max(...placesM) + tolerance : Number.POSITIVE_INFINITY
  // By a total that was set wrong, or stood still for a while, the next waypoints seem to lie beyond it.
  const isAsExpected = () =>
    placesM.some((placeM) => canBeThere(items, sample, placeM - tolerance - DETOUR_M, placeM + tolerance))
  const hits: Hit[] = []
  for (const waypoint of around) {
    const distanceM = distanceMeters(sample, waypoint)
    if (distanceM > waypoint.radiusM || passedItemIds.includes(waypoint.key)) continue
    const place = numberOrNull(items[waypoint.index]?.distanceM)
    if (place !== null && place > horizonM && (!isToCome(asked, waypoint.index) || isAsExpected())) continue
    const gapM =
      place === null || travelled === null
        ? null
        : Math.min(...[travelled, ...placesM].map((placeM) => Math.abs(place - placeM)))
    const isFar = gapM !== null && gapM > tolerance
    const isTooEarly = isFar && travelled !== null && travelled < NO_FINISH_WITHIN_M
    if (isTooEarly && endsTheStage(items, waypoint.index)) continue
    hits.push({ waypoint, distanceM, gapM, isFar })
  }
  return hits
}

/** The waypoint that fits the odometer best; among those that can't be compared with it, the nearest. */
function bestOf(hits: Hit[]): Hit | undefined {
  const rank = ({ gapM }: Hit) => gapM ?? Number.POSITIVE_INFINITY
  const order = (a: Hit, b: Hit) =>
    rank(a) - rank(b) || 0 || (a.gapM === null ? a.distanceM - b.distanceM : 0) || a.waypoint.index - b.waypoint.index
  return hits.length > 1 ? [...hits].sort(order)[0] : hits[0]
}

/** How many exact fixes have come since the receiver last lost its way, this one included. */
function settle({ state, sample, config = DEFAULT_MATCHER_CONFIG }: Question): number {
  const { lastSampleTime } = state
  const wasSilent = lastSampleTime !== null && sample.deviceTime - lastSampleTime > config.reacquireGapMs
  const count = wasSilent ? 0 : state.settleCount
  const isExact = sample.accuracyM !== null && sample.accuracyM <= config.farAccuracyLimitM
  return count < config.reacquireSettleSamples && isExact ? count + 1 : count
}

function isTrusted(hit: Hit, hits: Hit[], settleCount: number, asked: Question): boolean {
  if (!hit.isFar) return true
  const { sample, geometry = [], config = DEFAULT_MATCHER_CONFIG } = asked
  if (settleCount < config.reacquireSettleSamples) return false
  if (sample.accuracyM !== null && sample.accuracyM > config.farAccuracyLimitM) return false
  return hits.length === 1 || (geometry.find(({ index }) => index === hit.waypoint.index)?.isolated ?? true)
}

export function advanceWaypointValidation(asked: Question): MatcherResult {
  const { items, state, sample, lastPassDeviceTime, config = DEFAULT_MATCHER_CONFIG } = asked
  const { deviceTime, accuracyM } = sample
  if (accuracyM !== null && accuracyM > config.accuracyLimitM) {
    return { state, passed: null, rejectedReason: 'accuracy' }
  }
  if (lastPassDeviceTime !== null && deviceTime <= lastPassDeviceTime) {
    return { state, passed: null, rejectedReason: 'stale_time' }
  }

  const settleCount = settle(asked)
  const idle = { ...INITIAL_WAYPOINT_VALIDATION, lastSampleTime: deviceTime, settleCount }
  const pass = ({ index, key }: PlacedWaypoint, distanceM: number): MatcherResult => {
    const seqNo = (items[index] as RoadbookItem).seqNo
    return {
      state: idle,
      passed: { index, itemId: key, seqNo, distanceM, deviceTime, accuracyM },
      rejectedReason: null,
    }
  }
  const goOn = (next: WaypointValidationState): MatcherResult => ({ state: next, passed: null, rejectedReason: null })

  const hits = hitsOf(asked)
  const best = bestOf(hits)
  const chosen = best && isTrusted(best, hits, settleCount, asked) ? best : null

  const candidate = state.candidateIndex === null ? undefined : waypointAt(items, state.candidateIndex)
  if (candidate && candidate.index !== chosen?.waypoint.index && !asked.passedItemIds.includes(candidate.key)) {
    const distanceM = distanceMeters(sample, candidate)
    // At speed a small circle holds one fix or two: having left it is as good as having stayed.
    if (distanceM > candidate.radiusM) return pass(candidate, distanceM)
  }
  if (!chosen) return goOn(idle)

  const isKnown = chosen.waypoint.index === state.candidateIndex
  const firstHitAt = (isKnown ? state.candidateFirstHitAt : null) ?? deviceTime
  const held = deviceTime - firstHitAt
  const count = isKnown ? state.candidateHits + 1 : 1
  const isPassed = chosen.isFar
    ? count >= config.farRequiredHits && held >= config.farMinHoldMs
    : isKnown && (count >= config.requiredHits || held >= config.minHoldMs)
  if (isPassed) return pass(chosen.waypoint, chosen.distanceM)
  return goOn({
    ...idle,
    candidateIndex: chosen.waypoint.index,
    candidateHits: count,
    candidateFirstHitAt: firstHitAt,
  })
}
