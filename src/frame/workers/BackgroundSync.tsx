import { useEffect } from 'react'
import { flushDeviceEvents } from '@/capture/deviceEvents'
import { useIngestionStore } from '@/capture/ingestionStore'
import { onAppStateChange } from '@/platform/appState'
import { useAuthStore } from '@/session/authStore'

const BACKGROUND_SYNC_INTERVAL_MS = 10_000

/** What a pass sends, in this order. A step that fails ends the pass; the rest waits for the next one. */
const SYNC_STEPS: ((accessToken: string) => unknown)[] = [
  (accessToken) => {
    // Nobody waits for the journal.
    void flushDeviceEvents({ accessToken, deviceId: useIngestionStore.getState().deviceId })
  },
  (accessToken) => useIngestionStore.getState().drainPendingJourneys({ accessToken }),
]

/** Sends what waits while somebody is signed in: at once, every ten seconds and on every return to the app. */
export function BackgroundSync() {
  const accessToken = useAuthStore((state) => state.session?.accessToken)
  const userId = useAuthStore((state) => state.session?.user.id)

  useEffect(() => {
    if (!accessToken) return
    // A slow pass must not send one user's data with another's token.
    const stillSignedIn = () => {
      const { session } = useAuthStore.getState()
      return session?.accessToken === accessToken && session.user.id === userId
    }
    const pass = async () => {
      for (const step of SYNC_STEPS) {
        if (!stillSignedIn()) return
        await step(accessToken)
      }
    }
    const run = () => void pass().catch(() => {})
    run()
    const timer = setInterval(run, BACKGROUND_SYNC_INTERVAL_MS)
    const unsubscribe = onAppStateChange((state) => state === 'active' && run())
    return () => {
      clearInterval(timer)
      unsubscribe()
    }
  }, [accessToken, userId])

  return null
}
