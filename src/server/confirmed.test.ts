/*
 * Plays through what becomes of a change when its answer is lost or refused, and a second call
 * looks whether the change stands after all. `held` and `isReached` act as the server for the
 * first tests: change and look both go through `answer`, so one switch cuts off both. The clock is
 * faked before each test, so later looks happen only when a test moves it on. The last table sends
 * requests to the development server instead and goes back to real timers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { devServer } from '../../test/devServer'
import { apiRequest, NetworkRequestError, RequestTimeoutError } from './apiRequest'
import { confirmed, confirmedMaking, mayBeOther, sentAgain, whenMade } from './confirmed'

const { state, moods } = devServer()

/** What the server holds, and whether anybody gets to hear of it. */
let held: string | null
let isReached: boolean
const answer = <T>(value: T): Promise<T> =>
  isReached ? Promise.resolve(value) : Promise.reject(new NetworkRequestError())
/**
 * Reads `held` when it is called, not when it is built, so a test can change what stands between
 * two looks. Null says that the wish wasn't made.
 */
const look = (wish: string) => () => answer(held === wish ? held : null)

beforeEach(() => {
  vi.useFakeTimers()
  held = null
  isReached = true
})
afterEach(() => vi.useRealTimers())

// In the first row nothing is held, so "saved" can only be the change's own answer; in the others
// the look finds "wish" and the failure is dropped.
test.each<[string, () => Promise<string>, string | null, string]>([
  ['an answer', async () => 'saved', null, 'saved'],
  ['a lost answer', () => Promise.reject(new NetworkRequestError()), 'wish', 'wish'],
  ['a refusal because it was made before', () => Promise.reject(new Error('现在不能报名。')), 'wish', 'wish'],
])('%s is a success', async (_, change, stands, given) => {
  held = stands
  expect(await confirmed(change, look('wish'))).toBe(given)
})

test('what was not made fails as it did', async () => {
  held = 'something else'
  await expect(confirmed(() => Promise.reject(new Error('名额已满')), look('wish'))).rejects.toThrow('名额已满')
})

test('when nobody can look either, it turns out later, and nobody is told twice', async () => {
  isReached = false
  held = 'wish'
  // The wish stands already, but change and look both reject. This failure is the handle by which
  // `whenMade` reports later.
  const failure = await confirmed(() => answer('wish'), look('wish')).catch((error) => error)
  const done = vi.fn()
  whenMade(failure, done)
  await vi.advanceTimersByTimeAsync(120_000)
  expect(done).not.toHaveBeenCalled()
  isReached = true
  await vi.advanceTimersByTimeAsync(60_000)
  expect(done.mock.calls).toEqual([['wish']])
  await vi.advanceTimersByTimeAsync(600_000)
  expect(done).toHaveBeenCalledTimes(1)
})

test('who goes on with something else hears nothing of it; nor does anybody when it was never made', async () => {
  isReached = false
  const fail = () => confirmed(() => answer('wish'), look('wish')).catch((error) => error)
  const done = vi.fn()
  whenMade(await fail(), done)
  const end = whenMade(await fail(), done)
  end()
  isReached = true
  // The order counts: `held` is still null while the network is back for these five seconds, so
  // the wait that wasn't ended finds nothing made and gives up. The wish that appears afterwards
  // comes too late for it.
  await vi.advanceTimersByTimeAsync(5000)
  held = 'wish'
  await vi.advanceTimersByTimeAsync(600_000)
  expect(done).not.toHaveBeenCalled()
  expect(vi.getTimerCount()).toBe(0)
})

/**
 * `mayHaveArrived` is true for the timeout and false for the plain network error, which is what
 * parts "lost" from "offline". "answered" has no entry, so that try throws nothing.
 */
const FAILURES: Record<string, Error | undefined> = {
  lost: new RequestTimeoutError(),
  offline: new NetworkRequestError(),
  refused: new Error('你已经报过名了。'),
}

// Each try: what was sent, what became of it, and what a look has found.
test.each([
  ['the first try, its answer lost', ['old lost made'], false],
  ['the same again', ['old lost unknown', 'old refused made'], false],
  ['something else, refused', ['old lost unknown', 'new refused made'], true],
  ['something else, its answer lost as well', ['old lost unknown', 'new lost made'], true],
  ['something else, twice', ['old lost unknown', 'new lost unknown', 'new refused made'], true],
  ['something else after a look that found nothing', ['old lost nothing', 'new lost made'], false],
  ['something else after a try that never left', ['old offline unknown', 'new lost made'], false],
  ['something else, with an answer', ['old lost unknown', 'new answered'], false],
  ['what another device was first with', ['new refused made'], true],
])('whether what is made may be something else: %s', async (what, tries, isOther) => {
  let made: unknown
  // "old lost unknown" sends the content "old", loses its answer, and the look fails as well. The
  // tries of a row share `what`, and only the result of the last one is kept.
  for (const [content, outcome = '', found] of tries.map((one) => one.split(' '))) {
    made = await confirmedMaking(
      { what, content },
      async () => {
        if (FAILURES[outcome]) throw FAILURES[outcome]
        return {}
      },
      async () => {
        if (found === 'unknown') throw new NetworkRequestError()
        return found === 'made' ? {} : null
      },
    ).catch(() => null)
  }
  // Guards the next check: a last try that failed would leave null here, and a row that expects
  // false might pass for the wrong reason.
  expect(made).not.toBeNull()
  expect(mayBeOther(made)).toBe(isOther)
})

test.each<[string, (path: string) => unknown, number]>([
  ['after a lost answer', (path) => moods.loseAnswer({ path, times: 1 }), 2],
  ['not to a server that is out of reach behind a login page', (path) => moods.loginPage({ path, times: 1 }), 1],
  ['not after a refusal', (path) => moods.refuse(409, { path, times: 1 }), 1],
])('what the server knows by an id of ours is sent once more: %s', async (_, disturb, sent) => {
  // `beforeEach` has faked the clock, and the time limit of `apiRequest` runs on `setTimeout`;
  // nothing here would move a faked one on.
  vi.useRealTimers()
  state.reset()
  disturb('/healthz')
  // Whether the call succeeds in the end doesn't matter here, only how many requests the server
  // has counted.
  await sentAgain(() => apiRequest('/healthz')).catch(() => {})
  expect(state.requestsTo('/healthz')).toHaveLength(sent)
})
