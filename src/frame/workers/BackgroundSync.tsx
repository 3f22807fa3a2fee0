import { useEffect } from 'react'
import { usePhotoStore } from '@/capture/photos/photoStore'
import { onAppStateChange } from '@/platform/appState'
import { onNetworkReturn } from '@/platform/network'
import { useAuthStore } from '@/session/authStore'
import { useSignedInUser } from '@/session/signedInUser'
import { sendWhatWaits } from './syncPass'

const BACKGROUND_SYNC_INTERVAL_MS = 10_000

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
    const run = (isTimed = false) => void sendWhatWaits(user, { isTimed }).catch(() => {})
    run()
    const timer = setInterval(() => run(true), BACKGROUND_SYNC_INTERVAL_MS)
    const stops = [
      onAppStateChange((state) => state === 'active' && run()),
      onNetworkReturn(() => run()),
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
