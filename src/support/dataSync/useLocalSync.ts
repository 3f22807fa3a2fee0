import { useContext, useEffect, useState } from 'react'
import { InFront } from '@/platform/store'
import { onceLoaded } from '@/ui/loading/onceLoaded'
import type { LocalSync } from './localSync'

/**
 * What the phone still holds of this user's data; null until that is known. Its code is loaded when it is shown: it
 * knows every area that keeps something for the server.
 */
export function useLocalSync(userId: string): LocalSync | null {
  const [held, setHeld] = useState<{ userId: string; sync: LocalSync | null } | null>(null)
  const isInFront = useContext(InFront)
  useEffect(() => {
    if (!isInFront) return
    return onceLoaded(
      () => import('./watchLocalSync'),
      ({ watchLocalSync }) => watchLocalSync(userId, (sync) => setHeld({ userId, sync })),
    )
  }, [userId, isInFront])
  return held?.userId === userId ? held.sync : null
}
