import { useEffect, useState } from 'react'
import type { LocalSync } from './localSync'

/** Loaded when it is shown: it knows every area that keeps something for the server. */
const loadWatch = async () => (await import('./watchLocalSync')).watchLocalSync

/** What the phone still holds of this user's data; null until that is known. */
export function useLocalSync(userId: string): LocalSync | null {
  const [held, setHeld] = useState<{ userId: string; sync: LocalSync | null } | null>(null)
  useEffect(() => {
    let isOver = false
    const watching = loadWatch().then(
      (watch) => (isOver ? null : watch(userId, (sync) => setHeld({ userId, sync }))),
      // Without its code nothing is claimed.
      () => null,
    )
    return () => {
      isOver = true
      void watching.then((stop) => stop?.())
    }
  }, [userId])
  return held?.userId === userId ? held.sync : null
}
