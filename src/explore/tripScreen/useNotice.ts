/*
 * Holds one notice and clears it after eight seconds; another text restarts the wait, the same
 * text doesn't.
 */
import { useEffect, useState } from 'react'

const SHOWN_MS = 8000

/** A text that goes by itself. */
export function useNotice() {
  const [notice, setNotice] = useState<string | null>(null)
  useEffect(() => {
    if (notice === null) return
    const timer = setTimeout(() => setNotice(null), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [notice])
  return [notice, setNotice] as const
}
