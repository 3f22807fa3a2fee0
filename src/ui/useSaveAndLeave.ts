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

  /** `then` follows from the save, and is done before the page is left. */
  async function saveAndLeave(save: () => Promise<unknown>, then: () => unknown = () => {}): Promise<void> {
    await run(save, async () => {
      await then()
      // Who left in the meantime must not be taken one screen further.
      if (shown.current) leave()
    })
  }

  return { saving: busy, error, goOn, clearError, saveAndLeave }
}
