import { groupHomeEvents, type HomeEvent, type HomeGroup } from '@/events/eventGroups'
import type { ExecutionState, ExecutionStatus } from '@/execution/executionState'

interface PrimaryTrip<T> {
  /** The event that the user is in: the one being driven, else one that goes on, else the next to come. */
  primary: T | null
  /** The event of the stage that runs on this phone. */
  localActive: string | null
  groups: Record<HomeGroup, T[]>
}

const LIVE: ExecutionStatus[] = ['ready', 'waiting_start', 'running', 'finish_armed', 'syncing', 'sync_failed']

export function choosePrimaryTrip<T extends HomeEvent>(
  events: T[],
  { status, context }: Pick<ExecutionState, 'status' | 'context'>,
  now: number,
): PrimaryTrip<T> {
  const localActive = (LIVE.includes(status) && context?.eventId) || null
  const groups = groupHomeEvents(events, { now, activeEventIds: new Set(localActive ? [localActive] : []) })
  const running = events.find((event) => event.eventId === localActive)
  return { primary: running ?? groups.ongoing[0] ?? groups.upcoming[0] ?? null, localActive, groups }
}
