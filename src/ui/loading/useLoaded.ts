import { useIsFocused } from 'expo-router'
import { useCallback, useEffectEvent, useId, useMemo, useSyncExternalStore } from 'react'
import { ask, askAgain, NOTHING_KNOWN, type Outcome, outcomeOf, type Question, watch } from '@/server/answers'
import { errorText } from '@/server/apiRequest'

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
  const { key = null, everyMs, restMs } = asked ?? {}
  const now = useEffectEvent(() => asked)
  const question = useMemo(
    () => (key === null ? null : { ...followed(key, () => now()), everyMs, restMs }),
    [key, everyMs, restMs],
  )

  const { answer, error, isAsked } = useSyncExternalStore<Outcome<T>>(
    useCallback((tell) => (question && isInFront ? watch(question, tell) : () => {}), [question, isInFront]),
    () => (key === null ? NOT_ASKED : outcomeOf(key)),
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
function followed<T>(key: string, now: () => Question<T> | null): Question<T> {
  let last: Question<T> | null = null
  const latest = () => {
    const asked = now()
    if (asked?.key === key) last = asked
    return last as Question<T>
  }
  return {
    key,
    load: async () => latest().load(),
    show: (answer) => latest().show?.(answer),
    moments: (answer) => latest().moments?.(answer) ?? [],
    isHeld: () => latest().isHeld?.() === true,
  }
}

const NOT_ASKED: Outcome<never> = { ...NOTHING_KNOWN, isAsked: false }

interface Options<T> extends Pick<Question<T>, 'show' | 'moments' | 'everyMs'> {
  /**
   * For what fills a form or an editor, or is handed on to another app: each opening of the page has an answer of its
   * own, and while this is true that isn't loaded anew beneath the user's hands, except by `reload`.
   */
  isKept?: boolean
}

/**
 * What a page shows of the server. `key` names what it is and, at the end, whose; null while there is nothing to load.
 * Another token of the same user loads nothing anew.
 */
export function useLoaded<T>(
  key: string | null,
  load: () => Promise<T>,
  fallback: string,
  { isKept, ...options }: Options<T> = {},
): Loaded<T> {
  const opening = useId()
  const own = isKept === undefined ? key : `${opening} ${key}`
  return useQuestion(key === null ? null : { ...options, key: `${own}`, load, isHeld: () => isKept === true }, fallback)
}
