import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { distanceMeters, type GeoPoint } from '../geodesy'
import { isPlaced } from './waypointPlaces'

/** Farther off than this a place doesn't help the crew. */
const MAX_ERROR_M = 250
/** Roadbooks and receivers are a little off. */
const SLACK_M = 50
/** A place is ruled out when the way by it is longer than the road by this, and on a long way by a share of it. */
const MOST_SLACK_M = 150
const MOST_SLACK_SHARE = 0.03

interface Stretch {
  distanceM: number
  errorM: number
}

/**
 * Where the car can be between two boxes: a road of known length leads from one to the other, and the car is on it only
 * if the way by its place isn't longer. The straighter the road, the surer the place.
 */
function placeBetween(from: RoadbookItem, to: RoadbookItem, here: GeoPoint, slackM = SLACK_M): Stretch | null {
  const [start, end] = [numberOrNull(from.distanceM), numberOrNull(to.distanceM)]
  if (start === null || end === null || end <= start) return null
  const [behindM, aheadM] = [distanceMeters(from, here), distanceMeters(here, to)]
  const spareM = end - start - behindM - aheadM
  if (spareM < -slackM) return null
  return { distanceM: start + ((end - start) * behindM) / (behindM + aheadM), errorM: Math.max(0, spareM) / 2 }
}

/**
 * How far along the roadbook a place lies, looked for from a box on; null when it lies nowhere, or on several passages of
 * a road that crosses itself or comes back.
 */
export function placeOnWay(items: readonly RoadbookItem[], fromIndex: number, here: GeoPoint): number | null {
  const boxes = items.slice(fromIndex).filter(isPlaced)
  const fits = boxes.slice(1).flatMap((to, index) => placeBetween(boxes[index] as RoadbookItem, to, here) ?? [])
  const best = fits.reduce<Stretch | null>((least, fit) => (least && least.errorM <= fit.errorM ? least : fit), null)
  if (!best || best.errorM > MAX_ERROR_M) return null
  const isElsewhere = ({ distanceM }: Stretch) => Math.abs(distanceM - best.distanceM) > 2 * MAX_ERROR_M
  return fits.some(isElsewhere) ? null : best.distanceM
}

/** Whether a car that is so far along the roadbook can stand here. Where the boxes don't tell, it can. */
export function canBeThere(items: readonly RoadbookItem[], here: GeoPoint, fromM: number, toM: number): boolean {
  const boxes = items.filter((item) => isPlaced(item) && numberOrNull(item.distanceM) !== null)
  const stretches = boxes
    .slice(1)
    .map((to, index) => ({ from: boxes[index] as RoadbookItem, to }))
    .filter(({ from, to }) => to.distanceM >= fromM && from.distanceM <= toM)
  const isFitting = ({ from, to }: (typeof stretches)[number]) => {
    const slackM = MOST_SLACK_M + MOST_SLACK_SHARE * (to.distanceM - from.distanceM)
    const place = placeBetween(from, to, here, slackM)
    return place !== null && place.distanceM + place.errorM >= fromM && place.distanceM - place.errorM <= toM
  }
  return stretches.length === 0 || stretches.some(isFitting)
}
