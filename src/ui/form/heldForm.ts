import { createStore } from 'zustand'
import { keepsInMemory } from '@/platform/withoutReload'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { whenMade } from '@/server/confirmed'
import { hasSessionEnded, hasSignedOut, signedInUserId } from '@/session/signedInUser'
import { appAlert } from '../dialogs/dialogs'

// What somebody has typed or picked, and what becomes of it when they send it.

export interface FormState<Typed> {
  /** The rest follows what is known of it elsewhere. */
  typed: Partial<Typed>
  busy: boolean
  /** Why it wasn't sent. */
  error: string | null
}

export interface Telling {
  /** For a failure without words of its own. */
  fallback: string
  /** Of the dialog that tells a failure; without one there is none. */
  title?: string
  /** The page shows its errors by itself: the dialog is for who has left it, and takes the form for sent. */
  isSeen: boolean
  /** Whether a dialog may come just now. */
  mayTell?: () => boolean
}

export type HeldForm<Typed extends object> = ReturnType<typeof heldForm<Typed>>

const UNTOUCHED = { typed: {}, busy: false, error: null }

/** Also of pages that were left. */
let underWay = 0
keepsInMemory('正在提交的内容', () => underWay > 0)

/** `outlivesPage`: until it was sent, or the user signs out. */
export function heldForm<Typed extends object>(outlivesPage = false) {
  const store = createStore<FormState<Typed>>(() => UNTOUCHED)
  const { getState, setState } = store
  let stopLooking = () => {}
  let viewers = 0
  /** Raised when it begins anew: what is heard later of the one before counts for nobody. */
  let turn = 0

  function drop(): void {
    turn += 1
    stopLooking()
    setState(UNTOUCHED)
  }

  function fail(error: string | null, changes?: Partial<FormState<Typed>>): void {
    stopLooking()
    setState({ ...changes, error })
  }

  return {
    ...store,
    drop,
    isShown: () => viewers > 0,

    /** For a page that shows it. Gives the function for when the page is left, and the words are given up. */
    show() {
      if (viewers === 0) setState({ error: null })
      viewers += 1
      return () => {
        viewers -= 1
        // Who signs in again has to leave; what is on its way may fail.
        const isNeeded = outlivesPage || getState().busy || hasSessionEnded()
        if (viewers === 0 && !isNeeded) drop()
      }
    },

    /** What is on its way is what stands in the form. */
    type(changes: Partial<Typed>): void {
      const { typed, busy } = getState()
      if (!busy) fail(null, { typed: { ...typed, ...changes } })
    },

    /** Says what it lacks. */
    fail: (error: string) => fail(error),

    /** For who goes on with something else: what becomes of the last try must not end it. */
    clearError: () => fail(null),

    /**
     * Sends it, one at a time. True when it succeeded. `done` gets what the task gave, mostly at once. For a change that
     * nobody answered it may come later, with what the change would have answered; so that is what a task has to give.
     * Nothing follows for who has signed out meanwhile: the next user may look at the same page.
     */
    async run<T>(task: () => Promise<T>, done: (given: T) => unknown, telling: () => Telling): Promise<boolean> {
      if (getState().busy) return false
      fail(null, { busy: true })
      underWay += 1
      const userId = signedInUserId()
      const own = turn
      const isOver = () => own !== turn || hasSignedOut(userId)
      const arrive = async (given: T) => {
        await done(given)
        setState({ typed: {} })
      }
      try {
        const given = await task()
        if (isOver()) return false
        await arrive(given)
        return true
      } catch (failure) {
        if (isOver()) return false
        const error = errorText(failure, telling().fallback)
        setState({ error })
        const closeDialog = tell(error, telling())
        stopLooking = whenMade<T>(failure, (given) => {
          if (isOver()) return
          closeDialog()
          setState({ error: null })
          void arrive(given)
        })
        return false
      } finally {
        underWay -= 1
        if (own === turn) setState({ busy: false })
        // It may have changed what pages show, also when its answer was lost.
        void askAgain()
      }
    },
  }

  function tell(error: string, { title, isSeen, mayTell = () => true }: Telling): () => void {
    if (title === undefined || (isSeen && viewers > 0) || !mayTell()) return () => {}
    const isLeft = viewers === 0 && Object.keys(getState().typed).length > 0
    return appAlert(title, isLeft ? `${error}\n写的内容还在，打开表单可以再提交。` : error)
  }
}
