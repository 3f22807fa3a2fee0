import { useEffect, useState } from 'react'

/** For keys that rest after a press, so that a second one does no harm: whether they do, and what begins it. */
export function useRest(ms: number): [isResting: boolean, rest: () => void] {
  const [isResting, setResting] = useState(false)
  useEffect(() => {
    if (!isResting) return
    const timer = setTimeout(() => setResting(false), ms)
    return () => clearTimeout(timer)
  }, [isResting, ms])
  return [isResting, () => setResting(true)]
}
