import { useWorkbenchStore } from '@/events/workbenchStore'
import { signedInUserId } from '@/session/signedInUser'
import { useExecutionStore } from '../executionStore'
import { interruptedRun } from './interruptedRun'

/**
 * Brings back what the user has on the phone. The run comes first, before anything from the server can select another
 * stage, and before the other roadbooks: the GPS is off until it is there, and the car goes on.
 */
export async function restoreUserData(userId: string): Promise<void> {
  const run = await interruptedRun(userId)
  await useWorkbenchStore.getState().hydrateCachedRoadbooks(userId, run, async (roadbook) => {
    if (signedInUserId() !== userId) return
    const { id = null, checksum = null } = roadbook?.currentVersion ?? {}
    await useExecutionStore.getState().hydrate({
      currentUserId: userId,
      cachedRoadbookVersionId: id,
      cachedRoadbookChecksum: checksum,
    })
  })
}
