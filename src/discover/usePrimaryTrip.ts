import type { MyEvent } from '@/events/myEvents'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { now } from '@/platform/clock'
import { useAuthStore } from '@/session/authStore'
import { choosePrimaryTrip, type PrimaryTrip } from './primaryTrip'

/** The event that the user's home pages are about, and their other events by where they stand in time. */
export function usePrimaryTrip(): PrimaryTrip<MyEvent> {
  const events = useWorkbenchStore((state) => state.events)
  const status = useExecutionStore((state) => state.execution.status)
  const context = useExecutionStore((state) => state.execution.context)
  const userId = useAuthStore((state) => state.session?.user.id ?? null)
  return choosePrimaryTrip(events, { execution: { status, context }, userId, now: now() })
}
