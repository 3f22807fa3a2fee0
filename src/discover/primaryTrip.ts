import { groupHomeEvents, type HomeEvent, type HomeGroup, isCancelled } from '@/events/eventGroups'
import type { ExecutionState, ExecutionStatus } from '@/execution/executionState'

export interface PrimaryTrip<T> {
  /** The event that the user is in: the one being driven, else one that goes on, else the next to come. */
  primary: T | null
  /** The event of the stage that the user runs on this phone. */
  localActive: string | null
  groups: Record<HomeGroup, T[]>
}

interface Situation {
  execution: Pick<ExecutionState, 'status' | 'context'>
  /** A run that somebody else left on this phone is not the user's. */
  userId: string | null
  now: number
}

const LIVE: ExecutionStatus[] = ['ready', 'waiting_start', 'running', 'finish_armed', 'syncing', 'sync_failed']

export function choosePrimaryTrip<T extends HomeEvent>(
  events: T[],
  { execution: { status, context }, userId, now }: Situation,
): PrimaryTrip<T> {
  const isLive = LIVE.includes(status) && context !== null && context.userId === userId
  const localActive = (isLive && context.eventId) || null
  const groups = groupHomeEvents(events, { now, activeEventIds: new Set(localActive ? [localActive] : []) })
  const running = events.find((event) => event.eventId === localActive)
  const near = [...groups.ongoing, ...groups.upcoming]
  // What won't take place stands back, also on the days that it would have had.
  const next = near.find((event) => !isCancelled(event)) ?? near[0] ?? null
  return { primary: running ?? next, localActive, groups }
}
