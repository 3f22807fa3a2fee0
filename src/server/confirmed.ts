import { waitAfter } from '@/platform/growingWaits'
import { onNetworkReturn } from '@/platform/network'
import { onlyLatest } from '@/platform/turns'
import { askAgain } from './answers'
import { isNetworkRequestError, mayHaveArrived, RequestTimeoutError } from './apiRequest'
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

// A look tells that something was made, not with what: an earlier try may have arrived that was written differently, or
// another device was first. So what may have arrived from here is remembered until somebody knows.

/** Something that is made once, and what is sent to make it. */
export interface Making {
  /** Nobody else's, and nothing else: "registration race event-1 user-1". */
  what: string
  content: unknown
}

/** What may have arrived although nobody said so, by what it was to make. */
const unheard = new Map<string, Set<string>>()

/** Answers about what may have been made of something else. */
const others = new WeakSet<object>()

/** Whether what the server holds may be something else than was sent last. */
export const mayBeOther = (answer: unknown): boolean => others.has(Object(answer))

/** As `confirmed`, for what may be written differently from one try to the next; see `mayBeOther`. */
export const confirmedMaking = <T extends object | null>(
  making: Making,
  change: () => Promise<T>,
  look: () => Promise<T | null>,
): Promise<T> =>
  confirmed(
    async () => {
      const answer = await sentFor(making, change)
      unheard.delete(making.what)
      return answer
    },
    async () => foundFor(making, await look()),
  )

/** Sends it, and remembers it where it may have arrived. */
export async function sentFor<T>({ what, content }: Making, request: () => Promise<T>): Promise<T> {
  const remember = () => unheard.set(what, new Set(unheard.get(what)).add(JSON.stringify(content)))
  try {
    const answer = await request()
    remember()
    return answer
  } catch (failure) {
    // Also a server in trouble, and one that said nothing, may have done what was asked.
    const isLost = meaningOf(failure) === 'later' && !isNetworkRequestError(failure)
    if (isLost || mayHaveArrived(failure)) remember()
    throw failure
  }
}

/** Takes what was found made, or null when it wasn't, and gives the same. */
export function foundFor<T extends object | null>({ what, content }: Making, found: T): T {
  const [own, ...more] = unheard.get(what) ?? []
  unheard.delete(what)
  if (found && (own !== JSON.stringify(content) || more.length > 0)) others.add(found)
  return found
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
  let failures = 0
  const begin = onlyLatest()

  async function lookNow() {
    clearTimeout(timer)
    const isLatest = begin()
    try {
      const found = await look()
      if (!isLatest()) return
      end()
      if (found === null) return
      done(found)
      void askAgain()
    } catch (trouble) {
      if (!isLatest()) return
      // After a refusal, as after a sign-out, another look would tell no more.
      if (meaningOf(trouble) !== 'later') return end()
      failures += 1
      timer = setTimeout(lookNow, waitAfter(failures, FIRST_WAIT_MS, LONGEST_WAIT_MS))
    }
  }

  let timer = setTimeout(lookNow, firstWaitMs)
  const stopListening = onNetworkReturn(() => {
    failures = 0
    void lookNow()
  })
  function end() {
    begin()
    clearTimeout(timer)
    stopListening()
  }
  return end
}
