/*
 * Runs the growth store and its request functions against a dev server, whose accounts sit in
 * `state` and whose answers are steered through `moods`. The store is one shared object, so it is
 * set back before each test. The tests on late answers follow one order: hold the answer, start
 * the request, wait until it has arrived, change something, let the answer go and look at what the
 * store kept.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { devServer } from '../../../test/devServer'
import { EMPTY_PREFERENCE_DRAFT } from '../preferences/preferenceDraft'
import { fetchLevel, fetchPreferences, fetchTagOptions, reportOnboarding, savePreferences } from './growthApi'
import { useGrowthStore } from './growthStore'

const { state, moods } = devServer()

const signIn = (phone: string) => {
  const account = state.accounts.find(phone)
  if (!account) throw new Error(`no account ${phone}`)
  return { userId: account.id, accessToken: state.accounts.issueTokens(account).access_token }
}

/**
 * Taken once for all tests: the reset puts the initial state back, and that carries these same
 * functions.
 */
const { loadPreferences, loadLevel, save, finishOnboarding, markOnboardingShown } = useGrowthStore.getState()
/**
 * Boils the store down to plain values. Null means not loaded, which keeps it apart from 0 tags or
 * 0 points.
 */
const held = () => {
  const { userId, preferences, level, onboardingShown } = useGrowthStore.getState()
  return { userId, tags: preferences?.tags.length ?? null, xp: level?.xp ?? null, onboardingShown }
}

let veteran: ReturnType<typeof signIn>
let newcomer: ReturnType<typeof signIn>
const body = { ...EMPTY_PREFERENCE_DRAFT, modes: [{ code: 'hike', is_primary: true }] }

// Signing in follows the reset, so the tokens are issued by the state the test then runs on.
beforeEach(() => {
  state.reset()
  moods.calm()
  useGrowthStore.setState(useGrowthStore.getInitialState(), true)
  veteran = signIn('13800000001')
  newcomer = signIn('13800000002')
})

it('holds one user at a time and begins anew with the next', async () => {
  await loadPreferences(veteran)
  await loadLevel(veteran)
  markOnboardingShown()
  expect(held()).toEqual({ userId: veteran.userId, tags: 6, xp: 3460, onboardingShown: true })

  // Not awaited at first: the veteran's data must be gone as soon as the newcomer's load starts,
  // not only when its answer comes.
  const loading = loadLevel(newcomer)
  expect(held()).toEqual({ userId: newcomer.userId, tags: null, xp: null, onboardingShown: false })
  await loading
  expect(held().xp).toBe(135)
})

// The calls are wrapped in functions because this table is built before `beforeEach` has set
// `veteran`.
it.each([
  ['preferences', () => loadPreferences(veteran)],
  ['level', () => loadLevel(veteran)],
  ['saved preferences', () => save({ ...veteran, body })],
  ['onboarding report', () => finishOnboarding({ ...veteran, state: 'done' })],
])('never shows late %s to the next user', async (_, ask) => {
  const answer = moods.hold()
  const late = ask()
  // The request must be under way before the user changes, or the answer would not be a late one.
  await answer.arrived
  await loadLevel(newcomer)
  const before = held()
  answer.letGo()
  await late
  expect(held()).toEqual(before)
  // Without this the comparison above would also pass if the store had never gone over to the
  // newcomer.
  expect(before.userId).toBe(newcomer.userId)
})

it('keeps what was saved when an older read comes in after it', async () => {
  await loadPreferences(veteran)
  // Only reads are held, so the save below can finish while the older read still waits.
  const answer = moods.hold({ method: 'GET' })
  const late = loadPreferences(veteran)
  await answer.arrived
  await save({ ...veteran, body })
  answer.letGo()
  await late
  // One tag is what the save brought; the older read would have put the veteran's 6 back.
  expect(held().tags).toBe(1)
})

it('keeps what it holds when a load or a report fails', async () => {
  await loadLevel(veteran)
  moods.unreachable()
  expect(await loadLevel(veteran)).toBeNull()
  await finishOnboarding({ ...veteran, state: 'skipped' })
  await expect(save({ ...veteran, body })).rejects.toThrow('网络不通，联网后再试。')
  expect(held()).toMatchObject({ xp: 3460, tags: null })
})

it('keeps nobody waiting who skips: a report that failed is left at that', async () => {
  moods.refuse(500, { path: '/onboarding' })
  await finishOnboarding({ ...newcomer, state: 'skipped' })
  // A single request shows that the failed report is not sent again.
  expect(state.requestsTo('/profile/')).toHaveLength(1)
})

describe('what failures say', () => {
  // Each row holds a name, the call, the text for a refusal without words of the server, and the
  // text for an answer with status 200 that cannot be read.
  const calls: [string, (token: string) => Promise<unknown>, string, string][] = [
    ['tag options', fetchTagOptions, '标签加载失败，请稍后再试。', '标签加载失败，请稍后再试。'],
    ['preferences', fetchPreferences, '出行偏好加载失败，请稍后再试。', '出行偏好加载失败，请稍后再试。'],
    [
      'saving',
      (token) => savePreferences(token, body),
      '出行偏好保存失败，请稍后再试。',
      '出行偏好加载失败，请稍后再试。',
    ],
    [
      'onboarding',
      (token) => reportOnboarding(token, 'skipped'),
      '保存失败，请稍后再试。',
      '出行偏好加载失败，请稍后再试。',
    ],
    ['level', (token) => fetchLevel(token), '探索等级加载失败，请稍后再试。', '探索等级加载失败，请稍后再试。'],
  ]
  it.each(calls)('%s', async (_, call, refused, unreadable) => {
    // Each mood lasts for one request, so the three calls meet a 409, a 500 and a 200 in turn. The
    // server's own words win over the fixed text.
    moods.refuse(409, { times: 1, detail: '服务器的话' })
    await expect(call(veteran.accessToken)).rejects.toThrow('服务器的话')
    moods.refuse(500, { times: 1, detail: '' })
    await expect(call(veteran.accessToken)).rejects.toThrow(refused)
    moods.refuse(200, { times: 1, detail: '' })
    await expect(call(veteran.accessToken)).rejects.toThrow(unreadable)
  })
})
