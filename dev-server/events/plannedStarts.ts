import type { Accounts } from '../accounts/accounts'
import type { Registrations } from '../registration/registrations'
import type { StoredPoint } from '../tracks/tracks'
import { type DemoEvent, HOUR_MS, MINUTE_MS } from './catalogue'
import type { Stage } from './stages'

interface Crews {
  accounts: Accounts
  registrations: Registrations
}

const GAP_MS = 2 * MINUTE_MS
/** A schedule that is older was never meant for this drive. */
const LATEST_MS = 6 * HOUR_MS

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

/** A fixed start counts by the schedule, unless the whole drive was over before it. */
export function startOfDrive(points: StoredPoint[], planned: number | null): number | null {
  const first = points[0]?.device_time
  const end = points.at(-1)?.device_time
  if (first === undefined || end === undefined) return null
  return planned !== null && end > planned && first - planned < LATEST_MS ? planned : first
}
