import { useEffect } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { interruptedRun } from '@/execution/run/interruptedRun'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken, signedInUserId } from '@/session/signedInUser'

/** The run comes back before anything from the server can select another stage. */
async function restore(userId: string): Promise<void> {
  const run = await interruptedRun(userId)
  await useWorkbenchStore.getState().hydrateCachedRoadbooks(userId, run)
  if (signedInUserId() !== userId) return
  const { stageRoadbookCache, selectedStageId } = useWorkbenchStore.getState()
  const version = stageRoadbookCache[run?.stageId ?? selectedStageId ?? '']?.currentVersion
  await useExecutionStore.getState().hydrate({
    currentUserId: userId,
    cachedRoadbookVersionId: version?.id ?? null,
    cachedRoadbookChecksum: version?.checksum ?? null,
  })
}

/** Loads what belongs to the signed-in user, and clears it when there is none. */
export function useUserData(): void {
  const isHydrated = useAuthStore((state) => state.isHydrated)
  const userId = useAuthStore((state) => state.session?.user.id)

  useEffect(() => {
    if (!isHydrated) return
    const { loadEvents, reset } = useWorkbenchStore.getState()
    if (!userId) {
      reset()
      return
    }
    const load = async () => {
      await restore(userId)
      // The user may have signed out, or somebody else in, while this waited.
      const token = currentAccessToken()
      if (token && signedInUserId() === userId) await loadEvents(token)
    }
    load().catch(() => {})
  }, [isHydrated, userId])
}
