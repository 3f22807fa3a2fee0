import { useEffect } from 'react'
import { flushDeviceEvents } from '@/capture/deviceEvents'
import { useIngestionStore } from '@/capture/ingestionStore'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { useExecutionStore } from '@/execution/executionStore'
import { onAppStateChange } from '@/platform/appState'
import { onNetworkReturn } from '@/platform/network'
import type { SignedInUser } from '@/session/authSession'
import { useAuthStore } from '@/session/authStore'
import { signedInUserId, useSignedInUser } from '@/session/signedInUser'

const BACKGROUND_SYNC_INTERVAL_MS = 10_000

/** What a pass sends, in this order. A step that fails ends the pass; the rest waits for the next one. */
const SYNC_STEPS: ((user: SignedInUser) => unknown)[] = [
  ({ accessToken }) => useExecutionStore.getState().flushNodePasses(accessToken),
  ({ accessToken }) => {
    // Nobody waits for the journal.
    void flushDeviceEvents({ accessToken, deviceId: useIngestionStore.getState().deviceId })
  },
  ({ accessToken }) => useIngestionStore.getState().drainPendingJourneys({ accessToken }),
  () => useExecutionStore.getState().settleFinishedRun(),
  ({ accessToken }) => usePhotoStore.getState().flushUploads({ accessToken }),
  async () => (await import('@/explore/tripStore')).useExploreTripStore.getState().flush(),
]

/**
 * Sends what waits while somebody is signed in: at once, every ten seconds, on every return to the app, and when the
 * network or the session is back.
 */
export function BackgroundSync() {
  const user = useSignedInUser()

  useEffect(() => {
    void usePhotoStore.getState().hydrate(user?.userId ?? null)
  }, [user])

  useEffect(() => {
    if (!user) return
    const pass = async () => {
      for (const step of SYNC_STEPS) {
        // A slow pass must not send one user's data with another's token.
        if (signedInUserId() !== user.userId) return
        await step(user)
      }
    }
    const run = () => void pass().catch(() => {})
    run()
    const timer = setInterval(run, BACKGROUND_SYNC_INTERVAL_MS)
    const stops = [
      onAppStateChange((state) => state === 'active' && run()),
      onNetworkReturn(run),
      useAuthStore.subscribe((now, before) => {
        if (now.session?.accessToken !== before.session?.accessToken) run()
      }),
    ]
    return () => {
      clearInterval(timer)
      for (const stop of stops) stop()
    }
  }, [user])

  return null
}
