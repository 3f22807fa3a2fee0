import { useEffect, useRef } from 'react'
import { useTask } from './useTask'

/** For a page that ends with its save. */
export function useSaveAndLeave(fallback: string, leave: () => void) {
  const { busy, error, run, clearError } = useTask(fallback)
  const shown = useRef(false)
  useEffect(() => {
    shown.current = true
    return () => {
      shown.current = false
    }
  }, [])

  async function saveAndLeave(save: () => Promise<unknown>): Promise<void> {
    await run(save, () => {
      // Who left in the meantime must not be taken one screen further.
      if (shown.current) leave()
    })
  }

  return { saving: busy, error, clearError, saveAndLeave }
}
