import { clockText } from '@/ui/texts/localTime'
import type { LocalCheckin, LocalJourney } from '../../journey/localJourney'
import type { TripFix } from '../../location/tripFix'
import { approxDistanceM } from '../../trip/distance'
import type { ExploreTrip, TripPoint } from '../../trip/exploreTrip'
import { type Checked, isAtPoint, targetsOf } from '../../trip/targets'

/** What a point's row in the roadbook tells of it. */
export interface RowState {
  /** The hour and minute of the check-in. */
  checkedAt: string | null
  /** The server has not confirmed it. */
  pending: boolean
  taskDone: boolean
}

export interface StationRow {
  point: TripPoint
  status: 'done' | 'pending' | 'open'
  /** The server's word on the latest check-in. */
  note: string | null
  taskDone: boolean
  /** In whole metres, as the crow flies. */
  distanceM: number | null
  /** The user is there. */
  isHere: boolean
}

const counts = ({ status }: LocalCheckin) => status === null || status === 'valid'

/** Gives the state of any point of this journey. */
export function rowStates({ checkins }: Pick<LocalJourney, 'checkins'>, done: Checked): (point: TripPoint) => RowState {
  return ({ pointKey }) => {
    const own = checkins.filter((checkin) => checkin.pointKey === pointKey && checkin.failed === undefined)
    const shown = own.find(counts) ?? own.at(-1)
    return {
      checkedAt: shown ? clockText(shown.at) : null,
      pending: shown !== undefined && !counts(shown),
      taskDone: done.has(pointKey),
    }
  }
}

export const distanceFrom = (here: TripFix | null, point: TripPoint): number | null =>
  here && Math.round(approxDistanceM(point, here))

export const isHere = (here: TripFix | null, point: TripPoint): boolean =>
  here !== null && isAtPoint(point, here, here.accuracyM)

export const lastCheckin = ({ checkins }: Pick<LocalJourney, 'checkins'>, pointKey: string): LocalCheckin | null =>
  checkins.findLast((checkin) => checkin.pointKey === pointKey) ?? null

export function stationRows(
  trip: ExploreTrip,
  journey: LocalJourney,
  checked: Checked,
  done: Checked,
  here: TripFix | null,
): StationRow[] {
  const stateOf = rowStates(journey, done)
  return targetsOf(trip).map((point) => ({
    point,
    status: checked.has(point.pointKey) ? 'done' : stateOf(point).pending ? 'pending' : 'open',
    note: lastCheckin(journey, point.pointKey)?.note ?? null,
    taskDone: done.has(point.pointKey),
    distanceM: distanceFrom(here, point),
    isHere: isHere(here, point),
  }))
}
