import { flushDeviceEvents } from '@/capture/deviceEvents'
import { useIngestionStore } from '@/capture/ingestionStore'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { bringWhatIsMissing } from '@/events/workbench/missingRoadbooks'
import { useExecutionStore } from '@/execution/executionStore'
import type { SignedInUser } from '@/session/authSession'
import { signedInUserId } from '@/session/signedInUser'

/**
 * What a pass sends, in this order. A step that fails ends the pass; the rest waits for the next one. The live track sends
 * itself, see `queueDrain.ts`.
 */
const SYNC_STEPS: ((user: SignedInUser, isTimed: boolean) => unknown)[] = [
  ({ accessToken }) => useExecutionStore.getState().flushNodePasses(accessToken),
  ({ accessToken }) => {
    // Nobody waits for the journal.
    void flushDeviceEvents({ accessToken, deviceId: useIngestionStore.getState().deviceId })
  },
  (_, isTimed) => {
    // Roadbooks may take minutes, which the rest doesn't wait for.
    void bringWhatIsMissing({ isTimed })
  },
  ({ accessToken }, isTimed) => useIngestionStore.getState().drainPendingJourneys({ accessToken, isTimed }),
  ({ accessToken }, isTimed) => useExecutionStore.getState().repeatFinish({ accessToken, isTimed }),
  () => useExecutionStore.getState().settleFinishedRun(),
  ({ accessToken }) => usePhotoStore.getState().flushUploads({ accessToken }),
  async (_, isTimed) => (await import('@/explore/tripStore')).useExploreTripStore.getState().flush({ isTimed }),
]

/** Sends what waits. `isTimed`: only the clock asks for it, so that what has failed may wait longer than that. */
export async function sendWhatWaits(user: SignedInUser, { isTimed = false } = {}): Promise<void> {
  for (const step of SYNC_STEPS) {
    // A slow pass must not send one user's data with another's token.
    if (signedInUserId() !== user.userId) return
    await step(user, isTimed)
  }
}
