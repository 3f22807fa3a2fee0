import { useEffect } from 'react'
import { stageTasksOf } from '@/events/workbench/lists'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { SignedInUser } from '@/session/authSession'
import { useQuestion } from '@/ui/loading/useLoaded'

const REFRESH_MS = 60_000
/** Organisers move a start up to its last minute. */
const LAST_MINUTES_REFRESH_MS = 15_000

/** Keeps the store's stages of an event fresh, more so while a start is near: it may be moved. */
export function useStages(user: SignedInUser | null, eventId: string | null, start: null | 'near' | 'imminent') {
  useEffect(() => {
    if (!user || !eventId || !start) return
    const load = () => void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
    const timer = setInterval(load, start === 'imminent' ? LAST_MINUTES_REFRESH_MS : REFRESH_MS)
    return () => clearInterval(timer)
  }, [user, eventId, start])
  return useQuestion(user && eventId ? stageTasksOf(user.accessToken, eventId) : null, '赛段任务加载失败。')
}
