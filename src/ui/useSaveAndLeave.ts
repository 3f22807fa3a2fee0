import { useEffect, useRef } from 'react'
import { useTask } from './useTask'

/** For a page that ends with its save. */
export function useSaveAndLeave(fallback: string, leave: () => void) {
  const { busy, error, run, goOn, clearError } = useTask(fallback)
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])

  /** `then` follows from what the save gave, and is done before the page is left. */
  async function saveAndLeave<T>(save: () => Promise<T>, then: (given: T) => unknown = () => {}): Promise<void> {
    await run(save, async (given) => {
      await then(given)
      // Who left in the meantime must not be taken one screen further.
      if (shown.current) leave()
    })
  }

  return { saving: busy, error, goOn, clearError, saveAndLeave }
}
