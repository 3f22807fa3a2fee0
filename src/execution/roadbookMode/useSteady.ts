import { useEffectEvent, useState } from 'react'

/** The same function for as long as the page is open, so that a fix doesn't draw anew what gets it. */
export function useSteady(action: () => unknown): () => void {
  const latest = useEffectEvent(action)
  const [steady] = useState(() => () => void latest())
  return steady
}
