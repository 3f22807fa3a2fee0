import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { isOnline, onNetworkReturn } from '@/platform/network'
import { errorText, isNetworkRequestError } from '@/server/apiRequest'

export interface Loaded<T> {
  data: T | null
  /** Why the last try failed, until one succeeds. */
  error: string | null
  isLoading: boolean
  /** Tries now. What is shown stays until the answer, with which this resolves. */
  reload: () => Promise<void>
}

/** The first wait before a try without being asked, and the longest that it grows to. */
const FIRST_WAIT_MS = 5000
const LONGEST_WAIT_MS = 60_000

const LOADING = { data: null, error: null, isLoading: true }

/**
 * What a page loads. `key` says whose and what it is: the user's id, with the id of the thing where there are several;
 * null while there is nothing to load. Another key loads anew, another token of the same user doesn't. A load that the
 * network stopped is tried again by itself; only the answer of the last try counts.
 */
export function useLoaded<T>(key: string | null, load: () => Promise<T>, fallback: string): Loaded<T> {
  const [held, setHeld] = useState<{ key: string | null } & Omit<Loaded<T>, 'reload'>>({ key, ...LOADING })
  const start = useEffectEvent(load)
  const explain = useEffectEvent((failure: unknown) => errorText(failure, fallback))
  const tryNow = useRef(async () => {})

  useEffect(() => {
    if (key === null) return
    let lastTry = 0
    let isMissing = true
    let wait = FIRST_WAIT_MS
    let timer: ReturnType<typeof setTimeout> | undefined

    const show = (changes: Partial<Loaded<T>>) =>
      setHeld((before) => ({ ...(before.key === key ? before : LOADING), ...changes, key }))

    async function attempt() {
      clearTimeout(timer)
      lastTry += 1
      const own = lastTry
      isMissing = true
      show({ isLoading: true })
      try {
        const data = await start()
        if (own !== lastTry) return
        isMissing = false
        wait = FIRST_WAIT_MS
        show({ data, error: null, isLoading: false })
      } catch (failure) {
        if (own !== lastTry) return
        show({ error: explain(failure), isLoading: false })
        if (isNetworkRequestError(failure)) tryLater()
      }
    }

    function tryLater() {
      timer = setTimeout(() => (isOnline() ? attempt() : tryLater()), wait)
      wait = Math.min(2 * wait, LONGEST_WAIT_MS)
    }

    tryNow.current = attempt
    void attempt()
    const stopListening = onNetworkReturn(() => {
      wait = FIRST_WAIT_MS
      if (isMissing) void attempt()
    })
    return () => {
      lastTry = -1
      clearTimeout(timer)
      stopListening()
      tryNow.current = async () => {}
    }
  }, [key])

  const reload = useCallback(() => tryNow.current(), [])
  const { data, error, isLoading } = held.key === key ? held : LOADING
  return { data, error, isLoading: key !== null && isLoading, reload }
}
