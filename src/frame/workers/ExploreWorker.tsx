import { useEffect } from 'react'
import { useSignedInUser } from '@/session/signedInUser'
import { onceLoaded } from '@/ui/loading/onceLoaded'

/** Loaded with the first user: who only looks around needs none of it. */
export function ExploreWorker() {
  const user = useSignedInUser()
  useEffect(() => {
    if (!user) return
    return onceLoaded(
      () => import('@/explore/exploreWorker'),
      ({ workFor }) => workFor(user.userId),
    )
  }, [user])
  return null
}
