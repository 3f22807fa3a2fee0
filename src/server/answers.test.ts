/*
 * Tests how answers are asked for, shared, renewed, kept and forgotten, on a fake clock and with a
 * fake phone. Each load of the common question adds an entry to tries and stays open until the
 * test settles it, so a test decides in which order answers arrive, and the length of tries tells
 * how many questions went out. The module under test keeps its state between tests, which is why
 * everything is forgotten after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AnswerError, NetworkRequestError } from './apiRequest'

/**
 * vi.mock is lifted above the rest of the file, so what its factories use has to be hoisted too.
 * The mocks put the module's listeners in here, and a test calls them to play a phone event.
 */
const phone = vi.hoisted(() => ({ networkReturns: () => {}, comesToFront: (_: string) => {} }))
vi.mock('@/platform/network', () => ({ onNetworkReturn: (listener: () => void) => (phone.networkReturns = listener) }))
vi.mock('@/platform/appState', () => ({
  onAppStateChange: (listener: (state: string) => void) => (phone.comesToFront = listener),
}))
/**
 * Imported only now, with the mocks in place, so that the module meets the fake phone.
 */
const { ask, askAgain, askOnce, forgetAnswers, outcomeOf, watch } = await import('./answers')

interface Try {
  answer: (text: string) => void
  fail: (error: Error) => void
}
let tries: Try[] = []
/**
 * Enough to look up an outcome; a question adds the load to it.
 */
const KEY = { key: 'events', whose: 'lin' }
const question = { ...KEY, load: () => new Promise<string>((answer, fail) => tries.push({ answer, fail })) }
/**
 * Moves the clock by nothing, but lets waiting promise callbacks run. An answer reaches outcomeOf
 * only after such a pause.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const last = () => tries.at(-1) as Try
const nobody = () => {}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 })
  tries = []
})
afterEach(() => {
  // Goes before the return to real timers, so that any timer still to be cleared is cleared on the
  // fake clock that made it.
  forgetAnswers()
  vi.useRealTimers()
})

// The watcher asks first and both stores join its open question, hence a single try.
test('all who ask the same wait for one answer', async () => {
  watch(question, nobody)
  const stores = [askOnce(question), askOnce(question)]
  expect(tries).toHaveLength(1)
  last().answer('两场')
  expect(await Promise.all(stores)).toEqual(['两场', '两场'])
  expect(outcomeOf(KEY)).toEqual({ answer: '两场', error: null, isAsked: false })
})

// No time passes between the answer and the two watchers, so neither of them asks.
test('what a store has just been told is not asked for again by the page that comes with it', async () => {
  const told = ask(question)
  last().answer('两场')
  await told
  const stop = watch(question, nobody)
  watch(question, nobody)
  expect(tries).toHaveLength(1)
  stop()
})

// The second page doesn't ask at once, yet it doesn't wait the ten minutes of everyMs either. Had
// no new question gone out within the 30 seconds, last() would still be the settled first try, and
// answering it again would change nothing.
test('a page that opens within a second of the last question shows soon what came out in that second', async () => {
  const seldom = { ...question, everyMs: 600_000 }
  watch(seldom, nobody)
  last().answer('没有成绩')
  await settled()
  watch(seldom, nobody)
  expect(tries).toHaveLength(1)
  await pass(30_000)
  last().answer('有成绩')
  await settled()
  expect(outcomeOf(KEY).answer).toBe('有成绩')
})

test.each([
  ['each minute', {}, 60_000],
  ['after its own time', { everyMs: 300_000 }, 300_000],
])(
  'what somebody looks at is asked anew %s, and nothing moves until the answer is another one',
  async (_, pace, everyMs) => {
    let events = ['一场']
    // Copies the list into a new object on each load, so that the check for identity below proves
    // that an equal answer leaves the old object in place.
    const load = vi.fn(async () => ({ events: [...events], error: null }))
    const tell = vi.fn()
    const stop = watch({ ...KEY, load, ...pace }, tell)
    await settled()
    const { answer } = outcomeOf(KEY)
    // Drops the calls of the first load; from here on only changes count.
    tell.mockClear()
    await pass(everyMs - 1)
    expect(load).toHaveBeenCalledTimes(1)
    await pass(1)
    expect(load).toHaveBeenCalledTimes(2)
    expect([tell.mock.calls.length, outcomeOf(KEY).answer === answer]).toEqual([0, true])
    events = ['一场', '两场']
    await pass(everyMs)
    expect(tell).toHaveBeenCalledOnce()
    expect(outcomeOf(KEY).answer).toMatchObject({ events })
    stop()
    // Ten more periods without a watcher add nothing to the three loads.
    await pass(10 * everyMs)
    expect(load).toHaveBeenCalledTimes(3)
  },
)

test('while the app is put away nobody looks, whatever runs on in the background', async () => {
  watch(question, nobody)
  last().answer('一场')
  await settled()
  // In the background neither the network's return nor an hour on the clock leads to a question;
  // coming to the front does so at once.
  phone.comesToFront('background')
  phone.networkReturns()
  await pass(3_600_000)
  expect(tries).toHaveLength(1)
  phone.comesToFront('active')
  expect(tries).toHaveLength(2)
})

test('who comes back sooner than an answer rests takes it, unless something has changed since', async () => {
  const rested = { ...question, restMs: 60_000 }
  // Watches and stops in the same breath. The question stays on its way and its answer is kept for
  // the next one who looks.
  watch(rested, nobody)()
  last().answer('一场')
  await pass(20_000)
  const stop = watch(rested, nobody)
  // The rest counts from the first answer and not from the return: 20,000 and 39,999 make 59,999,
  // and one more millisecond brings the second question.
  await pass(39_999)
  expect(tries).toHaveLength(1)
  await pass(1)
  expect(tries).toHaveLength(2)
  last().answer('一场')
  await settled()
  stop()
  // Ends the rest early: the next watcher asks although the second answer has only just come.
  void askAgain()
  watch(rested, nobody)
  expect(tries).toHaveLength(3)
})

test('what was asked before a change counts for nobody, whether it comes first or last', async () => {
  const shown: string[] = []
  const store = { ...question, show: (text: string) => shown.push(text) }
  const early = ask(store)
  void askAgain()
  void askAgain()
  // One try from ask and one from each askAgain. Only the third was asked after the last change,
  // so the second's answer is neither shown nor handed to early, which goes on waiting for the
  // third.
  const [first, second, third] = tries
  second?.answer('一场')
  await settled()
  third?.answer('两场')
  expect(await early).toBe('两场')
  first?.answer('一场')
  await settled()
  expect(shown).toEqual(['两场'])
  expect(outcomeOf(KEY).answer).toBe('两场')
})

test('who asks how things are now doesn’t wait for an older question, whose answer comes too late', async () => {
  const early = ask(question)
  const [first] = tries
  // Unlike askOnce, ask sends a question of its own while another is open. The earlier caller gets
  // the newer answer as well.
  const now = ask(question)
  last().answer('两场')
  expect(await now).toBe('两场')
  expect(await early).toBe('两场')
  first?.answer('一场')
  await settled()
  expect(outcomeOf(KEY).answer).toBe('两场')
})

test.each([
  ['the network returns', () => phone.networkReturns(), 1],
  ['the app comes to the front', () => phone.comesToFront('active'), 1],
  ['something was changed', () => void askAgain(), 1],
])('%s: what is looked at is asked anew, the rest when somebody looks', async (_, happens, more) => {
  const stop = watch(question, nobody)
  last().answer('一场')
  await pass(5000)
  happens()
  expect(tries).toHaveLength(1 + more)
  last().answer('两场')
  await settled()
  // With nobody watching, the event itself asks nothing, but the next watcher does so at once.
  stop()
  happens()
  expect(tries).toHaveLength(1 + more)
  watch(question, nobody)
  expect(tries).toHaveLength(2 + more)
})

// The waits after failures in a row. Without a network they double from 5 seconds up to a limit of
// 60; status 503, 429 and an error with status 200 start the same way, while a 403 waits the full
// minute from the start.
test.each([
  ['no network', () => new NetworkRequestError(), [5000, 10_000, 20_000, 40_000, 60_000, 60_000]],
  ['trouble on the server', () => new AnswerError('维护中', 503), [5000, 10_000]],
  ['too many questions', () => new AnswerError('请求过于频繁', 429), [5000, 10_000]],
  ['a success without a word', () => new AnswerError('加载失败', 200), [5000, 10_000]],
  ['a refusal, which may end', () => new AnswerError('没有权限', 403), [60_000, 60_000]],
])('%s: what happens next', async (_, failure, waits) => {
  watch(question, nobody)
  for (const wait of waits) {
    last().fail(failure())
    await pass(wait - 1)
    // Counted one millisecond before the wait is over, so the new try must fall exactly on its
    // end.
    const before = tries.length
    await pass(1)
    expect(tries).toHaveLength(before + 1)
  }
  last().fail(failure())
  await settled()
  expect(outcomeOf(KEY).error).toEqual(failure())
})

test('on a network that comes and goes, a slow answer is shown until a newer one is there', async () => {
  watch(question, nobody)
  phone.networkReturns()
  phone.networkReturns()
  // Three open questions: one from the watcher and one from each return of the network. The
  // second's answer is shown while the third is still out, so isAsked stays true. The first is
  // older than what is shown and is dropped, and the third's failure leaves the answer standing.
  const [first, second, third] = tries
  second?.answer('一场')
  await settled()
  expect(outcomeOf(KEY)).toEqual({ answer: '一场', error: null, isAsked: true })
  first?.answer('没有')
  third?.fail(new NetworkRequestError())
  await settled()
  expect(outcomeOf(KEY)).toMatchObject({ answer: '一场', isAsked: false })
})

test('a failure leaves the answer that is there, and is forgotten with the next one', async () => {
  watch(question, nobody)
  last().answer('一场')
  await settled()
  const again = askAgain()
  last().fail(new NetworkRequestError())
  // Resolves although the try failed; the failure is found in the outcome.
  await again
  expect(outcomeOf(KEY)).toMatchObject({ answer: '一场', error: { message: '网络不通，联网后再试。' } })
  await pass(5000)
  expect(tries).toHaveLength(3)
  // The retry is already out here, but one that the clock starts doesn't show as isAsked, and the
  // old error stays until the answer comes.
  expect(outcomeOf(KEY)).toMatchObject({ answer: '一场', error: { message: '网络不通，联网后再试。' }, isAsked: false })
  last().answer('两场')
  await settled()
  expect(outcomeOf(KEY)).toMatchObject({ answer: '两场', error: null })
})

test.each([
  ['no network', () => new NetworkRequestError(), true, 5000],
  ['trouble on the server', () => new AnswerError('维护中', 503), true, 5000],
  ['a refusal', () => new AnswerError('没有权限', 403), false, 60_000],
])('one lost try of the clock moves nothing, a second one is told: %s', async (_, failure, isQuiet, nextMs) => {
  const tell = vi.fn()
  watch(question, tell)
  last().answer('一场')
  await settled()
  const before = outcomeOf(KEY)
  tell.mockClear()
  await pass(60_000)
  // Joins the try that the clock has just started. The store is told of the failure even where the
  // watchers are not.
  const store = askOnce(question)
  last().fail(failure())
  await expect(store).rejects.toEqual(failure())
  // Quiet means that tell wasn't called and the outcome is still the same object. A refusal is
  // told at the first failure.
  expect([tell.mock.calls.length, outcomeOf(KEY) === before]).toEqual(isQuiet ? [0, true] : [1, false])
  await pass(nextMs)
  expect(tries).toHaveLength(3)
  last().fail(failure())
  await settled()
  expect(outcomeOf(KEY)).toMatchObject({ answer: '一场', error: failure(), isAsked: false })
  // Long enough for the next try after either kind of failure; its answer clears the error.
  await pass(60_000)
  last().answer('一场')
  await settled()
  expect(outcomeOf(KEY)).toEqual(before)
})

test('after one lost try of the clock, a page that opens asks at once', async () => {
  const stop = watch(question, nobody)
  last().answer('一场')
  await pass(60_000)
  last().fail(new NetworkRequestError())
  await settled()
  stop()
  // A rest of ten minutes would cover the old answer, but the lost try cancels it. This second
  // failure is no longer kept quiet.
  watch({ ...question, restMs: 600_000 }, nobody)
  expect(tries).toHaveLength(3)
  last().fail(new NetworkRequestError())
  await settled()
  expect(outcomeOf(KEY).error).not.toBeNull()
})

test('asks at the moment that the answer names, and a little longer for a server whose clock is behind', async () => {
  // The opening is an hour away and the usual pace two hours, so only the named moment can explain
  // the second try. The null among the moments is passed over.
  const opens = Date.now() + 3_600_000
  watch({ ...question, everyMs: 7_200_000, moments: () => [null, opens] }, nobody)
  last().answer('未开始')
  await pass(3_599_999)
  expect(tries).toHaveLength(1)
  await pass(1)
  expect(tries).toHaveLength(2)
  last().answer('未开始')
  await pass(2000)
  expect(tries).toHaveLength(3)
  // Ten minutes of prompt answers after the moment: a moment gone by must not set off a question
  // each second, so the total stays below ten.
  for (let seconds = 0; seconds < 600; seconds += 1) {
    last().answer('报名中')
    await pass(1000)
  }
  expect(tries.length).toBeLessThan(10)
})

test('nothing is loaded anew beneath an edit, until it is over or the user asks', async () => {
  let isHeld = true
  const edited = { ...question, isHeld: () => isHeld }
  watch(edited, nobody)
  last().answer('草稿')
  await pass(5000)
  await askAgain()
  phone.networkReturns()
  expect(tries).toHaveLength(1)
  // Only ask gets past isHeld; the clock, askAgain and the network's return have all left the
  // draft alone.
  void ask(edited)
  expect(tries).toHaveLength(2)
  last().answer('草稿')
  await settled()
  await pass(600_000)
  expect(tries).toHaveLength(2)
  isHeld = false
  // Once the hold is over, the next question comes within a minute without anybody asking.
  await pass(60_000)
  expect(tries).toHaveLength(3)
})

test('who signs out takes their answers along, also those on the way; what a guest was told stays', async () => {
  // The same key under another owner is an answer of its own, so forgetting lin leaves it
  // untouched.
  const guests = { ...question, whose: null }
  watch(guests, nobody)
  last().answer('公开的两场')
  const late = ask(question)
  forgetAnswers('lin')
  await expect(late).rejects.toThrow()
  // Settles lin's load after the sign-out. The caller has been rejected by then, and the answer
  // must not be stored.
  last().answer('两场')
  await settled()
  expect(outcomeOf(KEY).answer).toBeUndefined()
  expect(outcomeOf(guests).answer).toBe('公开的两场')
})

test('of two answers that come in one breath a store keeps the newer one', async () => {
  const shown: string[] = []
  watch({ ...question, show: (text: string) => shown.push(text) }, nobody)
  phone.networkReturns()
  const [first, second] = tries
  // Both are settled before any callback runs, the newer one first. Only the last text shown is
  // checked, since the order in which they end is what counts.
  second?.answer('两场')
  first?.answer('一场')
  await settled()
  expect(shown.at(-1)).toBe('两场')
  expect(outcomeOf(KEY).answer).toBe('两场')
})
