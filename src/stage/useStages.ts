import { useEffect } from 'react'
import { stageTasksOf } from '@/events/workbench/lists'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { SignedInUser } from '@/session/authSession'
import { useQuestion } from '@/ui/loading/useLoaded'

/** Organisers move a start up to its last minute, also for who awaits it in the roadbook, which lies above this page. */
const LAST_MINUTES_REFRESH_MS = 15_000

/** Keeps the store's stages of an event fresh, more so while a start is imminent. */
export function useStages(user: SignedInUser | null, eventId: string | null, isImminent = false) {
  useEffect(() => {
    if (!user || !eventId || !isImminent) return
    const load = () => void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
    const timer = setInterval(load, LAST_MINUTES_REFRESH_MS)
    return () => clearInterval(timer)
  }, [user, eventId, isImminent])
  return useQuestion(user && eventId ? stageTasksOf(user.accessToken, eventId) : null, '赛段任务加载失败。')
}
