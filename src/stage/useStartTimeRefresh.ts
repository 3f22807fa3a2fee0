import { useEffect } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { SignedInUser } from '@/session/authSession'

const REFRESH_MS = 60_000
/** Organisers move a start up to its last minute. */
const LAST_MINUTES_REFRESH_MS = 15_000

/** Asks for the stages again and again while a start is near: it may be moved. */
export function useStartTimeRefresh(
  user: SignedInUser | null,
  eventId: string | null,
  need: null | 'near' | 'imminent',
) {
  useEffect(() => {
    if (!user || !eventId || !need) return
    const load = () => void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
    const timer = setInterval(load, need === 'imminent' ? LAST_MINUTES_REFRESH_MS : REFRESH_MS)
    return () => clearInterval(timer)
  }, [user, eventId, need])
}
