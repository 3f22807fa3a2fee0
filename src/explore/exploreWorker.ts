import { isAppActive, onAppStateChange } from '@/platform/appState'
import { useExplorePhotoStore } from './photos/explorePhotoStore'
import { useExploreTripStore } from './tripStore'

/** A running journey takes positions while the app is in front, and never otherwise. */
function followApp(): void {
  const { journey, startTracking, stopTracking } = useExploreTripStore.getState()
  if (isAppActive() && journey?.status === 'running') void startTracking()
  else stopTracking()
}

/** Brings up the user's explore data, and keeps a journey going. Gives the function that ends it. */
export function workFor(userId: string): () => void {
  void useExplorePhotoStore.getState().hydrate(userId)
  const { hydrate, flush } = useExploreTripStore.getState()
  // The background work has had its first turn before there was anything to send.
  void hydrate(userId).then(() => flush())
  followApp()
  const stops = [
    onAppStateChange(followApp),
    useExploreTripStore.subscribe((state, before) => {
      if (state.userId === userId && state.journey?.status !== before.journey?.status) followApp()
    }),
  ]
  return () => {
    for (const stop of stops) stop()
    for (const store of [useExplorePhotoStore, useExploreTripStore]) {
      const { userId: owner, hydrate } = store.getState()
      if (owner === userId) void hydrate(null)
    }
  }
}
