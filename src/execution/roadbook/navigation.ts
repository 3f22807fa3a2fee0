/*
 * Works out how far and in which direction a waypoint lies from the car, and whether the arrow may
 * be shown. The distance is measured first and then weighed against the waypoint's opening rules.
 * Distance and bearing come back even while the arrow is withheld, so a caller has to heed
 * showArrow.
 */
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { bearingDegrees, distanceMeters, type GeoPoint } from '../geodesy'
import { openingRadius, openingRadiusMode } from './waypoints'

/**
 * A remainder keeps its sign in JavaScript: -350 % 360 stays -350, and adding 360 makes it 10.
 */
export const normalizeDegrees = (degrees: number): number => ((degrees % 360) + 360) % 360

export type WithheldReason = 'mode_never' | 'waiting_previous_waypoint' | 'outside_radius'

interface NavigationQuestion {
  waypoint: RoadbookItem
  fix: GeoPoint & { headingDeg: number | null }
  previousWaypointPassed: boolean
  /** The waypoint closes the zone that the car is in. */
  continuousIntervalTarget: boolean
}

function withheldReasonOf(asked: NavigationQuestion, distanceM: number): WithheldReason | null {
  const mode = openingRadiusMode(asked.waypoint)
  // Stands before the other checks, so that the end of an open zone is shown even in mode 'never'.
  if (asked.continuousIntervalTarget) return null
  if (mode === 'never') return 'mode_never'
  if (mode === 'previous_waypoint' && !asked.previousWaypointPassed) return 'waiting_previous_waypoint'
  return distanceM > openingRadius(asked.waypoint) ? 'outside_radius' : null
}

/** Where the next waypoint lies, and whether its direction may be shown yet. */
export function resolveWaypointNavigation(asked: NavigationQuestion) {
  const { waypoint, fix } = asked
  const { lat, lng } = waypoint
  if (typeof lat !== 'number' || typeof lng !== 'number') return null
  const distanceM = distanceMeters(fix, { lat, lng })
  const bearingDeg = bearingDegrees(fix, { lat, lng })
  const withheldReason = withheldReasonOf(asked, distanceM)
  return {
    distanceM,
    bearingDeg,
    /** Clockwise from the car's heading; from north while that is unknown. */
    relativeBearingDeg: fix.headingDeg === null ? bearingDeg : normalizeDegrees(bearingDeg - fix.headingDeg),
    showArrow: withheldReason === null,
    withheldReason,
  }
}

export type WaypointNavigation = NonNullable<ReturnType<typeof resolveWaypointNavigation>>
