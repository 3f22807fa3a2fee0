import { useIngestionStore } from '@/capture/ingestionStore'
import { drainAfterPass } from '@/capture/parked/parkedPass'
import { flushAllPhotos } from '@/capture/photos/photoFlush'
import { useExecutionStore } from '@/execution/executionStore'
import { finishCurrentStage } from '@/execution/finish/finishStage'
import { flushAllPasses } from '@/execution/passes/passFlush'
import { useExploreTripStore } from '@/explore/tripStore'
import type { SignedInUser } from '@/session/authSession'
import { signedInUserId } from '@/session/signedInUser'

/** Photos come last: they are the largest, and the result doesn't wait for them. */
const STEPS: ((accessToken: string) => unknown)[] = [
  () => useIngestionStore.getState().flushQueue(),
  // A pass under way may have begun without a token, and then reports no finish.
  (accessToken) => drainAfterPass({ accessToken }),
  flushAllPasses,
  async (accessToken) => {
    const { execution, settleFinishedRun } = useExecutionStore.getState()
    await settleFinishedRun()
    if (execution.status === 'sync_failed') await finishCurrentStage({ accessToken, remoteTrack: { title: null } })
  },
  async () => {
    const { retryRejected, flush } = useExploreTripStore.getState()
    retryRejected()
    await flush()
  },
  flushAllPhotos,
]

/** For a user who asks: everything that waits, whatever happens to the part before. Never rejects. */
export async function sendEverything({ userId, accessToken }: SignedInUser): Promise<void> {
  for (const step of STEPS) {
    if (signedInUserId() !== userId) return
    try {
      await step(accessToken)
    } catch {
      // Its own store says why, and sends it again.
    }
  }
}
