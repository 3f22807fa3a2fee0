import { useEffect, useState } from 'react'

/** A message that goes by itself, so long after it was last set. */
export function useShortMessage(shownMs: number) {
  const [shown, setShown] = useState<{ text: string } | null>(null)
  useEffect(() => {
    if (!shown) return
    const timer = setTimeout(() => setShown(null), shownMs)
    return () => clearTimeout(timer)
  }, [shown, shownMs])
  const [show] = useState(() => (text: string | null) => setShown(text === null ? null : { text }))
  return [shown?.text ?? null, show] as const
}
