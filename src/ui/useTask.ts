import { useEffect, useRef, useState } from 'react'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { whenMade } from '@/server/confirmed'
import { hasSignedOut, signedInUserId } from '@/session/signedInUser'
import { appAlert } from './dialogs/dialogs'

/**
 * Something that the user started: one at a time, and its failure is kept, to be shown; with `dialogTitle` it is told in
 * a dialog.
 */
export function useTask(fallback: string, dialogTitle?: string) {
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  /** A second tap may come before the page shows that it is busy. */
  const isRunning = useRef(false)

  const isShown = useRef(false)
  const stopLooking = useRef(() => {})
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
      stopLooking.current()
    }
  }, [])

  /**
   * True when it succeeded. `done` gets what the task gave, mostly at once. For a change that nobody answered it may come
   * later, while the page is there, with what the change would have answered; so that is what a task has to give.
   * Nothing follows for who has signed out meanwhile: the next user may look at the same page.
   */
  async function run<T>(task: () => Promise<T>, done: (given: T) => unknown = () => {}): Promise<boolean> {
    if (isRunning.current) return false
    isRunning.current = true
    clearError()
    setBusy(true)
    const userId = signedInUserId()
    try {
      const given = await task()
      if (hasSignedOut(userId)) return false
      await done(given)
      return true
    } catch (failure) {
      if (hasSignedOut(userId)) return false
      const text = errorText(failure, fallback)
      setError(text)
      const closeDialog = dialogTitle === undefined ? () => {} : appAlert(dialogTitle, text)
      if (isShown.current) {
        stopLooking.current = whenMade<T>(failure, (given) => {
          if (hasSignedOut(userId)) return
          setError(null)
          closeDialog()
          void done(given)
        })
      }
      return false
    } finally {
      isRunning.current = false
      setBusy(false)
      // It may have changed what pages show, also when its answer was lost.
      void askAgain()
    }
  }

  /** For who goes on with something else, such as a changed form: what becomes of the last try must not end it. */
  const goOn = () => stopLooking.current()

  function clearError(): void {
    goOn()
    setError(null)
  }

  return { busy, error, run, goOn, clearError }
}
