import { useRef, useState } from 'react'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'

/** Something that the user started: one at a time, and its failure is kept, to be shown. */
export function useTask(fallback: string) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  /** A second tap may come before the page shows that it is busy. */
  const isRunning = useRef(false)

  /** True when it succeeded. */
  async function run(task: () => Promise<unknown>): Promise<boolean> {
    if (isRunning.current) return false
    isRunning.current = true
    setBusy(true)
    setError(null)
    try {
      await task()
      return true
    } catch (failure) {
      setError(errorText(failure, fallback))
      return false
    } finally {
      isRunning.current = false
      setBusy(false)
      // It may have changed what pages show, also when its answer was lost.
      void askAgain()
    }
  }

  return { busy, error, run, clearError: () => setError(null) }
}
