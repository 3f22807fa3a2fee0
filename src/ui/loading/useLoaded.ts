import { useIsFocused } from 'expo-router'
import { useCallback, useEffectEvent, useId, useMemo, useSyncExternalStore } from 'react'
import { ask, askAgain, NOTHING_KNOWN, type Outcome, outcomeOf, type Question, watch } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { useAuthStore } from '@/session/authStore'

export interface Loaded<T> {
  data: T | null
  /** Why the last try failed, until one succeeds. */
  error: string | null
  isLoading: boolean
  /** Asks anew for everything that the page shows. What is shown stays until the answers, with which this resolves. */
  reload: () => Promise<void>
}

/** Shows what a store's question is answered with; `answers.ts` tells when it is asked. Null while there is none. */
export function useQuestion<T>(asked: Question<T> | null, fallback: string): Loaded<T> {
  const isInFront = useIsFocused()
  const { key = null, whose = null, everyMs, restMs } = asked ?? {}
  const now = useEffectEvent(() => asked)
  const question = useMemo(
    () => (key === null ? null : { ...followed(key, whose, () => now()), everyMs, restMs }),
    [key, whose, everyMs, restMs],
  )

  const { answer, error, isAsked } = useSyncExternalStore<Outcome<T>>(
    useCallback((tell) => (question && isInFront ? watch(question, tell) : () => {}), [question, isInFront]),
    () => (question === null ? NOT_ASKED : outcomeOf(question)),
  )
  return {
    data: answer ?? null,
    error: error === null ? null : errorText(error, fallback),
    isLoading: isAsked,
    reload: useCallback(async () => {
      await (question?.isHeld?.() ? ask(question).catch(() => {}) : askAgain())
    }, [question]),
  }
}

/** The question as the page would ask it now. Others may go on asking it when the page has turned to another one. */
function followed<T>(key: string, whose: string | null, now: () => Question<T> | null): Question<T> {
  let last: Question<T> | null = null
  const latest = () => {
    const asked = now()
    if (asked?.key === key && asked.whose === whose) last = asked
    return last as Question<T>
  }
  return {
    key,
    whose,
    load: async () => latest().load(),
    show: (answer) => latest().show?.(answer),
    moments: (answer) => latest().moments?.(answer) ?? [],
    // The page may be gone.
    isHeld: () => (latest() as Question<T> | null)?.isHeld?.() === true,
  }
}

const NOT_ASKED: Outcome<never> = { ...NOTHING_KNOWN, isAsked: false }

interface Options<T> extends Pick<Question<T>, 'show' | 'moments' | 'everyMs'> {
  /**
   * "shared" by all who ask the same, which is the rule. "own": each opening of the page has one of its own, for what fills
   * a form. "held": such a one, which isn't loaded anew beneath the user's hands, except by `reload`; for an editor, and
   * for what is handed on to another app.
   */
  answer?: 'shared' | 'own' | 'held'
}

/**
 * What a page shows of the server. `key` names what it is, null while there is nothing to load. The answer is the
 * signed-in user's, and another user's page begins anew.
 */
export function useLoaded<T>(
  key: string | null,
  load: () => Promise<T>,
  fallback: string,
  { answer = 'shared', ...options }: Options<T> = {},
): Loaded<T> {
  const whose = useAuthStore(({ session }) => session?.user.id ?? null)
  const opening = useId()
  const named = (own: string) => (answer === 'shared' ? own : `${opening} ${own}`)
  const isHeld = () => answer === 'held'
  return useQuestion(key === null ? null : { ...options, key: named(key), whose, load, isHeld }, fallback)
}
