import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import type { GeoPoint } from '../geodesy'
import { placeOnWay } from '../roadbook/placeOnWay'

/** So many fixes in a row have to have a place. */
const PLACES_NEEDED = 3
const ACCURACY_M = 30

/**
 * A total that comes from another phone stands at that phone's last waypoint. The first fixes tell how far the car is
 * since, where the road leaves no doubt.
 */
export class PlaceFinder {
  private asked = 0
  private found = 0

  /** The place of this fix in metres, once it is sure. */
  take(items: readonly RoadbookItem[], fromIndex: number, here: GeoPoint, accuracyM: number | null): number | null {
    if (accuracyM !== null && accuracyM > ACCURACY_M) return null
    const place = placeOnWay(items, fromIndex, here)
    this.asked += 1
    this.found = place === null ? 0 : this.found + 1
    return this.found >= PLACES_NEEDED ? place : null
  }

  /** The fixes don't tell the place, and the crew has to help. */
  get isAtALoss(): boolean {
    return this.asked >= PLACES_NEEDED
  }
}
