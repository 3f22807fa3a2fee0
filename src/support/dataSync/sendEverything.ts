import { useIngestionStore } from '@/capture/ingestionStore'
import { drainAfterPass } from '@/capture/parked/parkedPass'
import { flushAllPhotos } from '@/capture/photos/photoFlush'
import { useExecutionStore } from '@/execution/executionStore'
import { finishCurrentStage } from '@/execution/finish/finishStage'
import { flushAllPasses } from '@/execution/passes/passFlush'
import { useExploreTripStore } from '@/explore/tripStore'
import type { SignedInUser } from '@/session/authSession'
import { signedInUserId } from '@/session/signedInUser'

type Step = (accessToken: string) => unknown

/** What an event's result stands on, and what another user of the phone would leave here for good. */
const RECORDS: Step[] = [
  () => useIngestionStore.getState().flushQueue(),
  // A pass under way may have begun without a token, and then reports no finish.
  (accessToken) => drainAfterPass({ accessToken }),
  flushAllPasses,
  async (accessToken) => {
    const { execution, settleFinishedRun } = useExecutionStore.getState()
    await settleFinishedRun()
    if (execution.status === 'sync_failed') await finishCurrentStage({ accessToken, remoteTrack: { title: null } })
  },
]

/** Photos come last: they are the largest, and the result doesn't wait for them. */
const EVERYTHING: Step[] = [
  ...RECORDS,
  async () => {
    const { retryRejected, flush } = useExploreTripStore.getState()
    retryRejected()
    await flush()
  },
  flushAllPhotos,
]

/** A step that fails doesn't keep the next one from its turn. */
async function send(steps: Step[], { userId, accessToken }: SignedInUser): Promise<void> {
  for (const step of steps) {
    if (signedInUserId() !== userId) return
    try {
      await step(accessToken)
    } catch {
      // The store of that part says what went wrong, and tries again.
    }
  }
}

/** For a user who asks: everything that waits. Never rejects. */
export const sendEverything = (user: SignedInUser): Promise<void> => send(EVERYTHING, user)

/** The points, waypoints and finishes of events, without photos. Never rejects. */
export const sendRecords = (user: SignedInUser): Promise<void> => send(RECORDS, user)
