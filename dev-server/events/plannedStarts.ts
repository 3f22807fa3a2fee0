import type { Accounts } from '../accounts/accounts'
import type { Registrations } from '../registration/registrations'
import type { StoredPoint } from '../tracks/tracks'
import type { Box } from './boxes'
import { type DemoEvent, MINUTE_MS } from './catalogue'
import { boxesOf } from './roadbooks'
import { metresBetween } from './route'
import { type Stage, stagesOf } from './stages'

interface Crews {
  accounts: Accounts
  registrations: Registrations
}

const GAP_MS = 2 * MINUTE_MS
/** So near a car stands at the start, however its receiver trembles. */
const AT_START_M = 20
/** Who has been so near the second box is on the way. */
const AT_SECOND_BOX_M = 100

/** From 1, in the order in which the server knows the drivers. */
export function orderOf({ accounts, registrations }: Crews, userId: string, event: DemoEvent): number {
  const driver = registrations.driverOf(event.id, userId)
  return accounts.list().findIndex(({ id }) => id === driver) + 1
}

/** Cars start two minutes apart. Where everybody may come and try, each has the road for themselves. */
export function plannedStartOf(
  crews: Crews,
  userId: string,
  event: DemoEvent,
  stage: Pick<Stage, 'startMode' | 'startTime'>,
): number | null {
  if (stage.startMode !== 'fixed') return null
  return stage.startTime + (event.isForAll ? 0 : (orderOf(crews, userId, event) - 1) * GAP_MS)
}

export interface DriveStart {
  at: number
  /** By the schedule, and not by what the car did. */
  isPlanned: boolean
}

/** The event with the times that it had then. */
const asOf = (event: DemoEvent, time: number): DemoEvent =>
  event.earlier?.find(({ until }) => time < until)?.event ?? event

/**
 * A driver who waited for the planned time at the start is timed from then on, by the schedule as it stood then.
 * For everybody else it is the moment in which they drove off: the last one, since who hears that the start is put off
 * may leave it for a while.
 */
export function startOfDrive(
  crews: Crews,
  { userId, stageId }: { userId: string; stageId: string },
  event: DemoEvent,
  points: StoredPoint[],
): DriveStart | null {
  const [first, second] = boxesOf(event.id, stageId)
  const isNear = ({ lat, lng }: StoredPoint, box: Box | undefined, metres: number) =>
    box !== undefined && metresBetween([lat, lng], box.point) <= metres
  const onTheWay = points.findIndex((point) => isNear(point, second, AT_SECOND_BOX_M))
  const before = onTheWay < 0 ? points : points.slice(0, onTheWay)
  const last = before.findLastIndex((point) => isNear(point, first, AT_START_M))
  const arrival = before.findLastIndex((point, index) => index < last && !isNear(point, first, AT_START_M)) + 1
  const left = (points[last] ?? points[0])?.device_time
  if (left === undefined) return null
  const then = asOf(event, left)
  const stage = stagesOf(then).find(({ id }) => id === stageId)
  const planned = stage ? plannedStartOf(crews, userId, then, stage) : null
  const waited = planned !== null && planned <= left && planned >= (points[arrival]?.device_time ?? left)
  return waited ? { at: planned, isPlanned: true } : { at: left, isPlanned: false }
}
