import { useEffect } from 'react'
import { stageTasksOf } from '@/events/workbench/lists'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { SignedInUser } from '@/session/authSession'
import { useQuestion } from '@/ui/loading/useLoaded'

/**
 * Keeps the store's stages of an event fresh while the page is in front, and with `everyMs` also while the roadbook covers
 * it: organisers move a start up to its last minute, and some drivers await it there.
 */
export function useStages(user: SignedInUser | null, eventId: string | null, everyMs: number | null = null) {
  useEffect(() => {
    if (!user || !eventId || everyMs === null) return
    const load = () => void useWorkbenchStore.getState().loadStageTasks(user.accessToken, eventId)
    const timer = setInterval(load, everyMs)
    return () => clearInterval(timer)
  }, [user, eventId, everyMs])
  return useQuestion(user && eventId ? stageTasksOf(user.accessToken, eventId) : null, '赛段任务加载失败。')
}
