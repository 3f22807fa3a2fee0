import { useEffect, useState } from 'react'
import { createStore, useStore } from 'zustand'
import { keepsInMemory } from '@/platform/withoutReload'
import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { whenMade } from '@/server/confirmed'
import { useAuthStore } from '@/session/authStore'
import { hasSessionEnded, hasSignedOut, signedInUserId } from '@/session/signedInUser'
import { appAlert } from '../dialogs/dialogs'

// What somebody has typed stays theirs. It holds still while it is sent, and is sent once at a time. After a failure it is
// there again, also for a user who has left the page meanwhile, or who has to sign in again first.

interface FormState<Typed> {
  /** What the user has changed. The other fields show what is known from elsewhere. */
  typed: Partial<Typed>
  busy: boolean
  /** Why the form wasn't sent. */
  error: string | null
  /** The user has heard what became of what stands here. */
  isTold: boolean
}

/** How a failure is told. */
interface Telling {
  /** For a failure without words of its own. */
  fallback: string
  /** The title of a dialog; without one there is no dialog. */
  title?: string
  /** The page shows the error: the dialog is only for a user who has left it, and takes the form for sent. */
  isSeen: boolean
  /** Whether a dialog may come just now. */
  mayTell?: () => boolean
}

const UNTOUCHED = { typed: {}, busy: false, error: null, isTold: false }

let underWay = 0
keepsInMemory('正在提交的内容', () => underWay > 0)

/** `outlivesPage`: what was typed is kept until it is sent or the user signs out, however often the page is left. */
function newForm<Typed extends object>(outlivesPage = false) {
  const store = createStore<FormState<Typed>>(() => UNTOUCHED)
  const { getState, setState } = store
  let telling: Telling = { fallback: '', isSeen: true }
  let stopLooking = () => {}
  /** How many pages show the form. */
  let viewers = 0
  /** Raised when the form begins anew: what was sent before that has no more effect on it. */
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

  /** Gives the function that closes the dialog. */
  function tell(error: string): () => void {
    const { title, isSeen, mayTell = () => true } = telling
    if (title === undefined || (isSeen && viewers > 0) || !mayTell()) return () => {}
    const isLeft = viewers === 0 && Object.keys(getState().typed).length > 0
    return appAlert(title, isLeft ? `${error}\n写的内容还在，打开表单可以再提交。` : error)
  }

  return {
    ...store,
    drop,
    isShown: () => viewers > 0,
    tellBy(latest: Telling): void {
      telling = latest
    },

    /** For a page that shows the form. Gives the function for when the page is left. */
    show() {
      if (viewers === 0) setState({ error: null })
      viewers += 1
      return () => {
        viewers -= 1
        // A form that is being sent may fail, and to sign in again one has to leave the page.
        const isNeeded = outlivesPage || getState().busy || hasSessionEnded()
        if (viewers === 0 && !isNeeded) drop()
      }
    },

    type(changes: Partial<Typed>): void {
      const { typed, busy } = getState()
      if (!busy) fail(null, { typed: { ...typed, ...changes }, isTold: false })
    },

    /** Says what the form lacks. */
    fail: (error: string) => fail(error),

    /** The user goes on with something else, which a late answer to the last try must not disturb. */
    clearError: () => fail(null),

    /**
     * Sends the form; true when that succeeded. `done` gets what the task gave: mostly at once, but for a change whose
     * answer was lost when it turns out to be made. It gives false where what was typed hasn't arrived: then that stays.
     * Nothing follows once the user has signed out: the next one may look at the same page.
     */
    async run<T>(task: () => Promise<T>, done: (given: T) => unknown = () => {}): Promise<boolean> {
      if (getState().busy) return false
      fail(null, { busy: true, isTold: false })
      underWay += 1
      const userId = signedInUserId()
      const own = turn
      const isOver = () => own !== turn || hasSignedOut(userId)
      const arrive = async (given: T) => {
        setState({ isTold: true })
        if ((await done(given)) !== false) setState({ typed: {} })
      }
      try {
        const given = await task()
        if (isOver()) return false
        await arrive(given)
        return true
      } catch (failure) {
        if (isOver()) return false
        const error = errorText(failure, telling.fallback)
        setState({ error })
        const closeDialog = tell(error)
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
        // Pages may show what has changed, also when only the answer was lost.
        void askAgain()
      }
    },
  }
}

type Form<Typed extends object> = ReturnType<typeof newForm<Typed>>

const forms = new Map<string, Form<object>>()

/** The form of that name, whichever page shows it. */
export function formAt<Typed extends object>(place: string, outlivesPage = false): Form<Typed> {
  const form = forms.get(place) ?? newForm(outlivesPage)
  forms.set(place, form)
  return form as Form<Typed>
}

const isSomething = (value: unknown) => (Array.isArray(value) ? value.length > 0 : Boolean(value))
keepsInMemory('填了还没提交的内容', () =>
  [...forms.values()]
    .map((form) => form.getState())
    .some(({ typed, busy }) => !busy && Object.values(typed).some(isSomething)),
)

let owner = signedInUserId()
useAuthStore.subscribe(() => {
  const userId = signedInUserId()
  if (userId === owner) return
  // What a guest has typed belongs to whoever signs in next.
  if (owner !== null) for (const form of forms.values()) form.drop()
  owner = userId
})

/** What the user types or picks in a form, and the way to send it. Without a place the form is this component's alone. */
export function useForm<Typed extends object>(
  place: string | Form<Typed> | null,
  fallback = '',
  options: Partial<Telling> = {},
) {
  const [own] = useState(() => newForm<Typed>())
  const form = typeof place === 'string' ? formAt<Typed>(place) : (place ?? own)
  const state = useStore(form)
  useEffect(() => form.show(), [form])
  useEffect(() =>
    form.tellBy({ fallback, isSeen: true, title: place === null ? undefined : '没有提交成功', ...options }),
  )
  return { ...form, ...state }
}
