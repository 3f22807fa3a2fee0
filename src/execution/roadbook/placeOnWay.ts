import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { distanceMeters, type GeoPoint } from '../geodesy'

/** Farther off than this a place doesn't help the crew. */
const MAX_ERROR_M = 250
/** Roadbooks and receivers are a little off. */
const SLACK_M = 50

interface Stretch {
  distanceM: number
  errorM: number
}

/**
 * Where the car can be between two boxes: a road of known length leads from one to the other, and the car is on it only
 * if the way by its place isn't longer. The straighter the road, the surer the place.
 */
function placeBetween(from: RoadbookItem, to: RoadbookItem, here: GeoPoint): Stretch | null {
  const [start, end] = [numberOrNull(from.distanceM), numberOrNull(to.distanceM)]
  if (start === null || end === null || end <= start) return null
  const [behindM, aheadM] = [distanceMeters(from, here), distanceMeters(here, to)]
  const spareM = end - start - behindM - aheadM
  if (spareM < -SLACK_M) return null
  return { distanceM: start + ((end - start) * behindM) / (behindM + aheadM), errorM: Math.max(0, spareM) / 2 }
}

/**
 * How far along the roadbook a place lies, looked for from a box on; null when it lies nowhere, or on several passages of
 * a road that crosses itself or comes back.
 */
export function placeOnWay(items: readonly RoadbookItem[], fromIndex: number, here: GeoPoint): number | null {
  const boxes = items.slice(fromIndex).filter(({ lat, lng }) => typeof lat === 'number' && typeof lng === 'number')
  const fits = boxes.slice(1).flatMap((to, index) => placeBetween(boxes[index] as RoadbookItem, to, here) ?? [])
  const best = fits.reduce<Stretch | null>((least, fit) => (least && least.errorM <= fit.errorM ? least : fit), null)
  if (!best || best.errorM > MAX_ERROR_M) return null
  const isElsewhere = ({ distanceM }: Stretch) => Math.abs(distanceM - best.distanceM) > 2 * MAX_ERROR_M
  return fits.some(isElsewhere) ? null : best.distanceM
}
