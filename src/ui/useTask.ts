import { useState } from 'react'
import { errorText } from '@/server/apiRequest'

/** Something that the user started: one at a time, and its failure is kept, to be shown. */
export function useTask(fallback: string) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)

  /** True when it succeeded. */
  async function run(task: () => Promise<unknown>): Promise<boolean> {
    if (busy) return false
    setBusy(true)
    setError(null)
    try {
      await task()
      return true
    } catch (failure) {
      setError(errorText(failure, fallback))
      return false
    } finally {
      setBusy(false)
    }
  }

  return { busy, error, run, clearError: () => setError(null) }
}
