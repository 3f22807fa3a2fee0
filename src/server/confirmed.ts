import { onNetworkReturn } from '@/platform/network'
import { askAgain } from './answers'
import { mayHaveArrived, RequestTimeoutError } from './apiRequest'
import { meaningOf } from './meaning'

type Look = () => Promise<unknown>

/** How to find out later what became of a change, by the failure that told of it. */
const unsettled = new WeakMap<object, Look>()

/**
 * Makes a change of what the server holds. After any failure it looks how things stand: a change whose answer was lost,
 * or that is refused because it was made before, is a success. `look` gives what the change would have answered, and
 * null where things don't stand as wished: then the change fails as it did.
 */
export async function confirmed<T>(change: () => Promise<T>, look: () => Promise<T | null>): Promise<T> {
  try {
    return await change()
  } catch (failure) {
    const found = await look().catch((trouble) => {
      if (meaningOf(trouble) === 'later') unsettled.set(failure as object, look)
      return null
    })
    if (found === null) throw failure
    return found
  }
}

/**
 * For a request that the server knows by an id of ours, so that it may come twice: after a lost answer it is sent once
 * more. A time-out has taken its time, and is the user's to repeat.
 */
export const sentAgain = <T>(request: () => Promise<T>): Promise<T> =>
  request().catch((failure) => {
    if (!mayHaveArrived(failure) || failure instanceof RequestTimeoutError) throw failure
    return request()
  })

/** As long as those of a page that can't load. */
const FIRST_WAIT_MS = 5000
const LONGEST_WAIT_MS = 60_000

/**
 * After a failure of `confirmed` whose look failed, too: looks again until somebody answers, at once when the network
 * returns. `done` gets what the change would have answered, if it was made after all. Gives the function that ends it.
 */
export function whenMade<T>(failure: unknown, done: (answer: T) => void): () => void {
  const look = unsettled.get(Object(failure))
  return look ? whenKnown(look as () => Promise<T | null>, done) : () => {}
}

/**
 * Looks until somebody answers, at once when the network returns; the first look comes after a wait, or after `firstWaitMs`.
 * `done` gets an answer that isn't null. Gives the function that ends it.
 */
export function whenKnown<T>(
  look: () => Promise<T | null>,
  done: (answer: T) => void,
  firstWaitMs = FIRST_WAIT_MS,
): () => void {
  let wait = FIRST_WAIT_MS
  let lastLook = 0

  async function lookNow() {
    clearTimeout(timer)
    lastLook += 1
    const own = lastLook
    try {
      const found = await look()
      if (own !== lastLook) return
      end()
      if (found === null) return
      done(found)
      void askAgain()
    } catch (trouble) {
      if (own !== lastLook) return
      // After a refusal, as after a sign-out, another look would tell no more.
      if (meaningOf(trouble) !== 'later') return end()
      timer = setTimeout(lookNow, wait)
      wait = Math.min(2 * wait, LONGEST_WAIT_MS)
    }
  }

  let timer = setTimeout(lookNow, firstWaitMs)
  const stopListening = onNetworkReturn(() => {
    wait = FIRST_WAIT_MS
    void lookNow()
  })
  function end() {
    lastLook = -1
    clearTimeout(timer)
    stopListening()
  }
  return end
}
