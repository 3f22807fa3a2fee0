import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { onNetworkReturn } from '@/platform/network'
import { meaningOf } from './meaning'

// What the server has said, for all who want to know. Pages ask with `useLoaded`, stores with `ask` and `askOnce`.
// Whoever has changed something on the server calls `askAgain`, also after a failure: the change may have arrived all the
// same.
//
// One question is asked once at a time, and its answer serves all who ask the same. An older answer never takes the place
// of a newer one, and what was asked before a change counts for nobody. What somebody looks at is asked anew when it
// comes to the front, when the network returns, after a change, at a moment that the answer itself names, and after a
// while when the server wasn't reached or was in trouble.

export interface Question<T> {
  /**
   * What is asked and, at the end, who asks: "stage-tasks event-1 user-1". Questions with the same key share one answer.
   * What doesn't depend on who asks ends in "everybody".
   */
  key: string
  load: () => Promise<T>
  /** For a store that holds the answer: gets each one that counts, whoever has asked. */
  show?: (answer: T) => void
  /** When the answer becomes another one by what it says itself, such as the opening of a registration. In ms since 1970. */
  moments?: (answer: T) => (number | null)[]
  /** While this is true the answer stays as it is: somebody is editing it. */
  isHeld?: () => boolean
}

/** What is known by now. */
export interface Outcome<T> {
  answer: T | undefined
  /** Why the last try failed, until one succeeds. */
  error: unknown
  /** The question is on its way. */
  isAsked: boolean
}

interface Asked {
  question: Question<unknown>
  outcome: Outcome<unknown>
  /** Those who look at the answer. */
  watchers: Set<() => void>
  /** When it was asked last: counted in questions, and in ms. */
  turn: number
  askedAt: number
  /** The question that was answered last, or the last one before a change. */
  answered: number
  /** Something has happened since. */
  isOutdated: boolean
  /** Somebody has looked at it. */
  isSeen: boolean
  /** Tries in a row that failed. */
  failures: number
  timer?: ReturnType<typeof setTimeout>
  /** Until the last question is answered, however often it is asked anew meanwhile. */
  done: { promise: Promise<void>; resolve: () => void } | null
}

/** What others look at already needs no new question so soon: the parts of a page come one after another. */
const YOUNG_MS = 1000
/** A start asks for what the first page will show, whose code may take a moment to come. */
const FOR_A_PAGE_MS = 10_000
/** What was too young for a new question gets one after this: the page may have been opened for what came out just then. */
const YOUNG_LASTS_MS = 30_000
/** The first wait before a try that nobody asked for, and the longest that it grows to. */
const FIRST_WAIT_MS = 5000
const LONGEST_WAIT_MS = 60_000
/** The server's clock may be behind the phone's, so after a named moment it is asked a few times. */
const MOMENT_LASTS_MS = 60_000
const AFTER_MOMENT_MS = 2000
/** No timer can wait for a month. */
const LONGEST_TIMER_MS = 86_400_000

/** For the `moments` of what others may change at any time while somebody looks at it. */
export const inAMinute = (): number => now() + 60_000

/** Before anybody has asked. Whoever looks is about to. */
export const NOTHING_KNOWN: Outcome<never> = { answer: undefined, error: null, isAsked: true }

const allAsked = new Map<string, Asked>()
let turns = 0

function askedOf<T>(question: Question<T>): Asked {
  const known = allAsked.get(question.key)
  if (known) return Object.assign(known, { question })
  const one: Asked = {
    question: question as Question<unknown>,
    outcome: NOTHING_KNOWN,
    watchers: new Set(),
    turn: 0,
    askedAt: 0,
    answered: 0,
    isOutdated: false,
    isSeen: false,
    failures: 0,
    done: null,
  }
  allAsked.set(question.key, one)
  return one
}

function show(one: Asked, changes: Partial<Outcome<unknown>>): void {
  one.outcome = { ...one.outcome, ...changes }
  for (const tell of [...one.watchers]) tell()
}

/** Asks, whatever is on its way. */
function start(one: Asked): Promise<void> {
  turns += 1
  const own = turns
  Object.assign(one, { turn: own, askedAt: monotonicNow(), isOutdated: false })
  clearTimeout(one.timer)
  one.done ??= openEnd()
  const { promise } = one.done
  const { question } = one

  async function outcome(): Promise<Partial<Outcome<unknown>>> {
    try {
      const answer = await question.load()
      if (own > one.answered) question.show?.(answer)
      return { answer, error: null }
    } catch (error) {
      return { error }
    }
  }
  void outcome().then((found) => {
    if (own <= one.answered) return
    if (own === one.turn) return settle(one, found)
    // On a weak network a slow answer is better than none, until the one that was asked for since is there.
    if (found.error !== null) return
    one.answered = own
    show(one, found)
  })
  show(one, { isAsked: true })
  return promise
}

function openEnd() {
  let resolve = () => {}
  const promise = new Promise<void>((end) => {
    resolve = end
  })
  return { promise, resolve }
}

function settle(one: Asked, found: Partial<Outcome<unknown>>): void {
  one.answered = one.turn
  one.failures = found.error === null ? 0 : one.failures + 1
  one.done?.resolve()
  one.done = null
  show(one, { ...found, isAsked: false })
  planNext(one)
}

const isHeld = ({ question, outcome }: Asked) => outcome.answer !== undefined && question.isHeld?.() === true
const isYoung = ({ askedAt, isSeen }: Asked) => monotonicNow() - askedAt < (isSeen ? YOUNG_MS : FOR_A_PAGE_MS)

function planNext(one: Asked, longest = Number.POSITIVE_INFINITY): void {
  clearTimeout(one.timer)
  const wait = one.watchers.size === 0 || isHeld(one) ? Number.POSITIVE_INFINITY : Math.min(waitOf(one), longest)
  if (wait < Number.POSITIVE_INFINITY) one.timer = setTimeout(() => start(one), Math.min(wait, LONGEST_TIMER_MS))
}

function waitOf({ question, outcome: { answer, error }, failures }: Asked): number {
  if (error !== null) {
    return meaningOf(error) === 'later'
      ? Math.min(FIRST_WAIT_MS * 2 ** (failures - 1), LONGEST_WAIT_MS)
      : Number.POSITIVE_INFINITY
  }
  const passed = (question.moments?.(answer) ?? []).filter((moment) => moment !== null).map((moment) => now() - moment)
  const waits = passed.filter((ms) => ms < MOMENT_LASTS_MS).map((ms) => (ms < 0 ? -ms : Math.max(ms, AFTER_MOMENT_MS)))
  return Math.min(...waits)
}

/** Asks how things are now. Rejects with why there is no answer. */
export function ask<T>(question: Question<T>): Promise<T> {
  const one = askedOf(question)
  return answerAfter(start(one), one)
}

/** As `ask`; a question that is on its way already will do. */
export function askOnce<T>(question: Question<T>): Promise<T> {
  const one = askedOf(question)
  return answerAfter(one.done?.promise ?? start(one), one)
}

async function answerAfter<T>(done: Promise<void>, one: Asked): Promise<T> {
  await done
  const { answer, error } = one.outcome
  if (error !== null) throw error
  return answer as T
}

export const outcomeOf = <T>(key: string): Outcome<T> =>
  (allAsked.get(key)?.outcome as Outcome<T> | undefined) ?? NOTHING_KNOWN

/** For whoever looks at the answer: asks, keeps it fresh, and tells of each change. Gives the function that ends it. */
export function watch<T>(question: Question<T>, tell: () => void): () => void {
  const one = askedOf(question)
  const isKnown = one.outcome.answer !== undefined && one.outcome.error === null && !one.isOutdated
  const isFresh = (one.watchers.size > 0 || !one.isSeen) && isKnown && isYoung(one)
  one.isSeen = true
  one.watchers.add(tell)
  if (one.done === null) isFresh || isHeld(one) ? planNext(one, YOUNG_LASTS_MS) : start(one)
  return () => {
    one.watchers.delete(tell)
    if (one.watchers.size === 0) clearTimeout(one.timer)
  }
}

async function askAll(): Promise<void> {
  const all = [...allAsked.values()]
  for (const one of all) Object.assign(one, { isOutdated: true, failures: 0 })
  const isWanted = (one: Asked) => one.done !== null || (one.watchers.size > 0 && !isHeld(one))
  await Promise.all(all.filter(isWanted).map(start))
}

/**
 * After a change, or for a user who wants to see what is new: asks for all that somebody looks at; the rest is asked for
 * when it comes to the front. Resolves when everything is answered, and never rejects.
 */
export function askAgain(): Promise<void> {
  for (const one of allAsked.values()) one.answered = one.turn
  return askAll()
}

onNetworkReturn(() => void askAll())
onAppStateChange((state) => state === 'active' && void askAll())

/** Of a user who has signed out, or all of them. What is on its way counts for nobody. */
export function forgetAnswers(userId?: string): void {
  for (const [key, one] of allAsked) {
    if (userId !== undefined && !key.endsWith(` ${userId}`)) continue
    allAsked.delete(key)
    settle(one, { error: new Error('已退出登录。') })
  }
}
