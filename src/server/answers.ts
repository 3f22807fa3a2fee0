import { onAppStateChange } from '@/platform/appState'
import { now } from '@/platform/clock'
import { waitAfter } from '@/platform/growingWaits'
import { monotonicNow } from '@/platform/monotonicClock'
import { onNetworkReturn } from '@/platform/network'
import { meaningOf } from './meaning'
import { type Fields, isFields } from './readers'

// What the server has said, for all who want to know. Pages ask with `useLoaded`, stores with `ask` and `askOnce`.
// Whoever has changed something on the server calls `askAgain`, also after a failure: the change may have arrived all the
// same.
//
// One question is asked once at a time, and its answer serves all who ask the same. An older answer never takes the place
// of a newer one, and what was asked before a change counts for nobody. What somebody looks at is asked anew each minute,
// whatever it is and whatever the last answer was; besides when it comes to the front, when the network returns, after a
// change, and at a moment that the answer itself names. Nothing on the page moves while the answer is the same, nor when
// one such try of the clock is lost on a weak network.

/** What somebody wants to know of the server. A question is named after its answer: `myEventsOf`, `publicEventOf`. */
export interface Question<T> {
  /** What is asked: "stage-tasks event-1". Questions with the same key share one answer of the same user. */
  key: string
  /**
   * The id of the user whose answer it is, who takes it along when signing out. Null for what is the same for everybody,
   * and for what a guest is told.
   */
  whose: string | null
  load: () => Promise<T>
  /** For a store that holds the answer: gets each one that counts, whoever has asked. */
  show?: (answer: T) => void
  /** When the answer becomes another one by what it says itself, such as the opening of a registration. In ms since 1970. */
  moments?: (answer: T) => (number | null)[]
  /** Asked anew after this, in place of a minute: see `RARELY_MS`. */
  everyMs?: number
  /** A page that comes to the front sooner than this takes the answer that is there. */
  restMs?: number
  /** While this is true the answer stays as it is: somebody is editing it. */
  isHeld?: () => boolean
}

/** What is known of a question's answer by now. */
export interface Outcome<T> {
  answer: T | undefined
  /** Why the last try failed, until one succeeds. Null also while a page with an answer needn't know yet: see `isQuiet`. */
  error: unknown
  /** The question is on its way. */
  isAsked: boolean
}

interface Asked {
  question: Question<unknown>
  outcome: Outcome<unknown>
  /** Called when the outcome changes, for those who look at it. */
  watchers: Set<() => void>
  /** When the question was asked last: counted in questions, and in ms. */
  turn: number
  askedAt: number
  /** The turn that was answered last, or the last one before a change. */
  answered: number
  /** The answer may be another one by now. */
  isOutdated: boolean
  /** Somebody has looked at the answer. */
  isSeen: boolean
  /** Why the last try failed, whether or not the outcome tells of it, and how many in a row did. */
  failure: unknown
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
/** An answer that somebody looks at is asked for anew after this: it may change at any time. */
const EVERY_MS = 60_000
/** The first wait before a try that nobody asked for, and the longest that it grows to while the server isn't reached. */
const FIRST_WAIT_MS = 5000
const LONGEST_WAIT_MS = 60_000
/** The server's clock may be behind the phone's, so after a named moment it is asked a few times. */
const MOMENT_LASTS_MS = 60_000
const AFTER_MOMENT_MS = 2000

/** For what seldom changes: ten thousand phones ask one server. */
export const RARELY_MS = 300_000

/** Before anybody has asked. Whoever looks is about to. */
export const NOTHING_KNOWN: Outcome<never> = { answer: undefined, error: null, isAsked: true }

/** What names an answer. */
type Named = Pick<Question<unknown>, 'key' | 'whose'>
const nameOf = ({ key, whose }: Named) => JSON.stringify([key, whose])

const allAsked = new Map<string, Asked>()
let turns = 0
/** The app is put away. Where something is recorded it runs on, and its network is for that. */
let isAway = false

function askedOf<T>(question: Question<T>): Asked {
  const known = allAsked.get(nameOf(question))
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
    failure: null,
    failures: 0,
    done: null,
  }
  allAsked.set(nameOf(question), one)
  return one
}

function show(one: Asked, changes: Partial<Outcome<unknown>>): void {
  const outcome = { ...one.outcome, ...changes }
  if (isSame(outcome, one.outcome)) return
  one.outcome = outcome
  for (const tell of [...one.watchers]) tell()
}

/** Whether both say the same, down to the last field. What is no plain record or list is the same only as itself. */
function isSame(one: unknown, other: unknown): boolean {
  if (Object.is(one, other)) return true
  if (!isPlain(one) || !isPlain(other) || Array.isArray(one) !== Array.isArray(other)) return false
  const keys = Object.keys(one)
  return keys.length === Object.keys(other).length && keys.every((key) => key in other && isSame(one[key], other[key]))
}

const isPlain = (value: unknown): value is Fields =>
  Array.isArray(value) || (isFields(value) && Object.getPrototypeOf(value) === Object.prototype)

/** Asks, whatever is on its way. When only the time asks (`isTimed`), nobody sees it. */
function start(one: Asked, isTimed = false): Promise<void> {
  turns += 1
  const own = turns
  Object.assign(one, { turn: own, askedAt: monotonicNow(), isOutdated: false })
  clearTimeout(one.timer)
  one.done ??= openEnd()
  const { promise } = one.done
  const { question } = one

  const load = async () => question.load()
  void load()
    .then((answer) => {
      if (own > one.answered) question.show?.(answer)
      arrive(one, own, { answer, error: null }, isTimed)
    })
    .catch((error) => arrive(one, own, { error }, isTimed))
  if (!isTimed) show(one, { isAsked: true })
  return promise
}

function arrive(one: Asked, own: number, found: Partial<Outcome<unknown>>, isTimed: boolean): void {
  if (own <= one.answered) return
  if (own === one.turn) settle(one, found, isTimed)
  else if (found.error === null) {
    // On a weak network a slow answer is better than none, until the one that was asked for since is there.
    Object.assign(one, { answered: own, failure: null })
    show(one, found)
  }
}

function openEnd() {
  let resolve = () => {}
  const promise = new Promise<void>((end) => {
    resolve = end
  })
  return { promise, resolve }
}

function settle(one: Asked, found: Partial<Outcome<unknown>>, isTimed = false): void {
  const failures = found.error === null ? 0 : one.failures + 1
  Object.assign(one, { answered: one.turn, failure: found.error, failures })
  one.done?.resolve()
  one.done = null
  show(one, { ...(isTimed && isQuiet(one) ? {} : found), isAsked: false })
  planNext(one)
}

/** One lost try of the clock changes nothing for who has an answer: the next one comes in a moment. */
const isQuiet = ({ outcome, failure, failures }: Asked) =>
  failures === 1 && outcome.answer !== undefined && meaningOf(failure) === 'later'

const isHeld = ({ question, outcome }: Asked) => outcome.answer !== undefined && question.isHeld?.() === true

function planNext(one: Asked, longest = Number.POSITIVE_INFINITY): void {
  clearTimeout(one.timer)
  if (one.watchers.size === 0) return
  const askNext = () => void (isAway || isHeld(one) ? planNext(one) : start(one, true))
  one.timer = setTimeout(askNext, Math.min(waitOf(one), longest))
}

function waitOf({ question, outcome: { answer }, failure, failures }: Asked): number {
  if (meaningOf(failure) === 'later') return waitAfter(failures, FIRST_WAIT_MS, LONGEST_WAIT_MS)
  const moments = failure === null ? (question.moments?.(answer) ?? []) : []
  const passed = moments.filter((moment) => moment !== null).map((moment) => now() - moment)
  const waits = passed.filter((ms) => ms < MOMENT_LASTS_MS).map((ms) => (ms < 0 ? -ms : Math.max(ms, AFTER_MOMENT_MS)))
  return Math.min(question.everyMs ?? EVERY_MS, ...waits)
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
  if (one.failure !== null) throw one.failure
  return one.outcome.answer as T
}

export const outcomeOf = <T>(named: Named): Outcome<T> =>
  (allAsked.get(nameOf(named))?.outcome as Outcome<T> | undefined) ?? NOTHING_KNOWN

/** For whoever looks at the answer: asks, keeps it fresh, and tells of each change. Gives the function that ends it. */
export function watch<T>(question: Question<T>, tell: () => void): () => void {
  const one = askedOf(question)
  const isKnown = one.outcome.answer !== undefined && one.failure === null && !one.isOutdated
  const youngMs = one.watchers.size > 0 ? YOUNG_MS : one.isSeen ? 0 : FOR_A_PAGE_MS
  const ageMs = monotonicNow() - one.askedAt
  const restsMs = (question.restMs ?? 0) - ageMs
  const isFresh = isKnown && (ageMs < youngMs || restsMs > 0)
  one.isSeen = true
  one.watchers.add(tell)
  if (one.done === null) isFresh || isHeld(one) ? planNext(one, Math.max(restsMs, YOUNG_LASTS_MS)) : start(one)
  return () => {
    one.watchers.delete(tell)
    if (one.watchers.size === 0) clearTimeout(one.timer)
  }
}

async function askAll(): Promise<void> {
  const all = [...allAsked.values()]
  for (const one of all) Object.assign(one, { isOutdated: true, failures: 0 })
  const isWanted = (one: Asked) => one.done !== null || (one.watchers.size > 0 && !isHeld(one))
  await Promise.all(all.filter(isWanted).map((one) => start(one)))
}

/**
 * After a change, or for a user who wants to see what is new: asks for all that somebody looks at; the rest is asked for
 * when it comes to the front. Resolves when everything is answered, and never rejects.
 */
export function askAgain(): Promise<void> {
  for (const one of allAsked.values()) one.answered = one.turn
  return askAll()
}

onNetworkReturn(() => !isAway && void askAll())
onAppStateChange((state) => {
  isAway = state === 'background'
  if (state === 'active') void askAll()
})

/**
 * Forgets the answers that nobody looks at. A page that has broken over one shows nothing, and without this it would break
 * again before it could ask anew.
 */
export function forgetUnseen(): void {
  for (const [key, one] of allAsked) {
    if (one.watchers.size === 0 && one.done === null && !isHeld(one)) allAsked.delete(key)
  }
}

/** Forgets the answers of a user who has signed out, or all of them. What is on its way counts for nobody. */
export function forgetAnswers(userId?: string): void {
  for (const [name, one] of allAsked) {
    if (userId !== undefined && one.question.whose !== userId) continue
    allAsked.delete(name)
    settle(one, { error: new Error('已退出登录。') })
    clearTimeout(one.timer)
  }
}
