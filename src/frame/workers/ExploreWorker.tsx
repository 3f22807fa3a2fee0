import { useEffect } from 'react'
import { useSignedInUser } from '@/session/signedInUser'

/** Loaded with the first user: who only looks around needs none of it. */
const loadWork = async () => (await import('@/explore/exploreWorker')).workFor

export function ExploreWorker() {
  const user = useSignedInUser()
  useEffect(() => {
    if (!user) return
    const work = loadWork().then((workFor) => workFor(user.userId))
    return () => {
      work.then((end) => end()).catch(() => {})
    }
  }, [user])
  return null
}
