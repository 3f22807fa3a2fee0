import { useEffect } from 'react'
import { useSignedInUser } from '@/session/signedInUser'
import { onceLoaded } from '@/ui/loading/onceLoaded'

/** Keeps explore trips going. Its code is loaded with the first user: looking around needs none of it. */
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
