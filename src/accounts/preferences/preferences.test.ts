/*
 * Exercises the preference parsers, the draft edits and the onboarding steps as plain functions,
 * with nothing rendered or fetched. Server-shaped objects go through the real parsers first, so
 * the cases work on the same types the editor gets. Most of them then change or judge a draft
 * against `offered` and compare the result by value; identity is checked only where a refused
 * change must hand back the very same draft.
 */
import { expect, it } from 'vitest'
import { onboardingStep } from './onboardingSteps'
import {
  buildPreferencesPayload,
  draftFromPreferences,
  EMPTY_PREFERENCE_DRAFT,
  isSameDraft,
  limitNotice,
  type PreferenceDraft,
  previewTitle,
  toggleMode,
  toggleTag,
  withUnseen,
} from './preferenceDraft'
import { describePreferences, parsePreferences, parseTagOptions, type TagOptions } from './travelPreferences'

const tags = (...codes: string[]) => codes.map((code) => ({ code, label: code }))
/**
 * The cast rules out null, which the parser returns when no dimension has a code, so each call
 * must pass at least one that does.
 */
const options = (...dimensions: object[]) => parseTagOptions({ dimensions }) as TagOptions

/**
 * 'desert' stands under two dimensions, so the order of the list decides which limit applies. The
 * season has no `max` and so allows one tag, and it stays out of the onboarding, which leaves two
 * steps.
 */
const offered = options(
  { code: 'mode', label: '出行方式', max: 2, tags: tags('car', 'hike', 'bike'), in_onboarding: true },
  { code: 'terrain', label: '地貌', max: 1, tags: tags('desert', 'coast'), in_onboarding: true },
  { code: 'season', label: '季节', tags: tags('winter', 'desert') },
)

/**
 * The first mode becomes the primary one. `rest` is spread last, so it could replace even the
 * modes and tags given before it.
 */
const draft = (modes: string[], chosen: string[] = [], rest: Partial<PreferenceDraft> = {}): PreferenceDraft => ({
  ...EMPTY_PREFERENCE_DRAFT,
  modes: modes.map((code, index) => ({ code, isPrimary: index === 0 })),
  tags: chosen,
  ...rest,
})

it('reads the tags on offer, as far as they can be used', () => {
  // A dimension without a code is dropped, and with no dimension left the whole answer is null,
  // whatever durations came along.
  expect(parseTagOptions({ dimensions: [{ label: 'x' }], durations: tags('day') })).toBeNull()
  // The sign is checked before the fraction is cut: 2.7 gives 2 and 0.5 gives 0, while 0, -1, text
  // and a missing limit fall back to 1.
  const limits = [2.7, 0.5, 0, -1, '3', undefined].map((max) => options({ code: 'a', max }).dimensions[0]?.max)
  expect(limits).toEqual([2, 0, 1, 1, 1, 1])
  const [dimension] = options({
    code: 'a',
    tags: [{ code: 'x', label: ' 山 ', titles: { any: 3, novice: '新手' } }, { code: 'y', label: ' ' }, 'z'],
  }).dimensions
  // A blank label or a bare string loses the whole tag, but a title that is no text loses only
  // itself. The label that stays keeps its outer spaces.
  expect(dimension?.tags).toEqual([{ code: 'x', label: ' 山 ', titles: { novice: '新手' } }])
})

it('reads preferences only with a list of tags, and takes personalization as on', () => {
  expect(parsePreferences({ title: 'x' })).toBeNull()
  // Each value just misses: 'expert' is no known level, 'DONE' differs in case, and null is not
  // the `false` that would turn personalization off. The empty tag has no code and is left out.
  const read = { tags: [{ code: 'a', level: 'expert' }, {}], onboarding_state: 'DONE', personalization_enabled: null }
  expect(parsePreferences(read)).toMatchObject({
    tags: [{ code: 'a', label: '', dimension: '', level: null }],
    onboardingState: 'pending',
    personalizationEnabled: true,
    onboardingPrompt: false,
  })
  expect([parsePreferences(read), parsePreferences({ tags: [] }), null].map(describePreferences)).toEqual([
    '已选 1 个',
    '还没选',
    '还没选',
  ])
})

it('makes the first travel mode the primary one, and hands that on when it goes', () => {
  const two = ['car', 'hike'].reduce((held, code) => toggleMode(held, offered, code), EMPTY_PREFERENCE_DRAFT)
  expect(two).toEqual(draft(['car', 'hike']))
  // `toBe` asks for the same object: with 2 of 2 modes chosen, a third press changes nothing.
  expect(toggleMode(two, offered, 'bike')).toBe(two)
  expect(toggleMode(two, offered, 'car')).toEqual(draft(['hike']))
  expect(toggleMode(two, offered, 'hike')).toEqual(draft(['car']))

  const unlimited = options({ code: 'terrain' })
  // These options have no dimension for travel modes, so the limit of 1 on the terrain does not
  // count here; three of the four modes are held.
  const many = ['1', '2', '3', '4'].reduce((held, code) => toggleMode(held, unlimited, code), EMPTY_PREFERENCE_DRAFT)
  expect(many.modes).toHaveLength(3)
})

it.each([
  ['room left', draft(['car']), 'hike', null],
  ['full', draft(['car', 'hike']), 'bike', '「出行方式」最多选 2 个，先取消一个'],
  ['full, but chosen already', draft(['car', 'hike']), 'car', null],
  ['listed twice: the first dimension counts', draft([], ['coast']), 'desert', '「地貌」最多选 1 个，先取消一个'],
  ['not on offer', draft(['car', 'hike']), 'rocket', null],
])('says when a dimension is full: %s', (_, held, code, notice) => {
  // With 'coast' chosen the terrain is full at 1 of 1. The season still has room for 'desert', yet
  // the notice names the terrain, which is listed first.
  expect(limitNotice(held, offered, code)).toBe(notice)
})

it('leaves a tag alone that is not on offer, unless it is to go', () => {
  expect(toggleTag(draft([]), offered, 'rocket')).toEqual(draft([]))
  expect(toggleTag(draft([], ['rocket', 'coast']), offered, 'rocket')).toEqual(draft([], ['coast']))
})

it.each([
  [{ any: '行者', novice: '新手' }, '行者'],
  [{ skilled: '熟手', novice: '新手' }, '新手'],
  [{ skilled: '熟手' }, '熟手'],
  [{}, null],
])('previews the title of %o', (titles, title) => {
  // Only 'hike' has titles, and it is primary though second in the list, so the title must follow
  // the primary mark and not the position. The second row lists `skilled` first and still gets the
  // novice title.
  const titled = options({ code: 'mode', max: 2, tags: [...tags('car'), { code: 'hike', label: 'h', titles }] })
  const held = {
    ...draft(['car', 'hike']),
    modes: ['car', 'hike'].map((code) => ({ code, isPrimary: code === 'hike' })),
  }
  expect(previewTitle(held, titled)).toBe(title)
})

it('compares drafts by what they mean', () => {
  const one = draft(['car', 'hike'], ['a', 'b'], { duration: 'day' })
  // Reversing the modes leaves the primary mark on 'car', so the meaning is the same. The next
  // line builds the draft anew, which moves the mark to 'hike'.
  expect(isSameDraft(one, { ...one, modes: [...one.modes].reverse(), tags: ['b', 'a'] })).toBe(true)
  expect(isSameDraft(one, draft(['hike', 'car'], ['a', 'b'], { duration: 'day' }))).toBe(false)
  expect(isSameDraft(one, { ...one, duration: null })).toBe(false)
  expect(isSameDraft(one, { ...one, tags: ['a', 'b', 'b'] })).toBe(false)
})

it('sends the draft as the server wants it', () => {
  const sent = { modes: [{ code: 'car', is_primary: true }], tags: ['coast'], duration: null, difficulty: 'hard' }
  const held = draft(['car'], ['coast'], { difficulty: 'hard' })
  // `toStrictEqual` also fails on a key that is present but undefined, so personalization must be
  // left out altogether when it is not passed.
  expect(buildPreferencesPayload(held)).toStrictEqual(sent)
  expect(buildPreferencesPayload(held, { personalizationEnabled: false })).toStrictEqual({
    ...sent,
    personalization_enabled: false,
  })
})

it('keeps what was stored but never shown, where nothing new was chosen', () => {
  const stored = parsePreferences({
    tags: [
      { code: 'car', dimension: 'mode', is_primary: true },
      { code: 'desert', dimension: 'terrain' },
      { code: 'winter', dimension: 'season' },
      { code: 'retired', dimension: 'gone' },
    ],
    duration: 'day',
    difficulty: 'easy',
  })
  if (!stored) throw new Error('unreadable')
  expect(withUnseen(EMPTY_PREFERENCE_DRAFT, offered, stored)).toEqual(draftFromPreferences(stored))
  // The new mode and terrain replace 'car' and 'desert'. The season had no new choice and 'gone'
  // is not on offer, so 'winter' and 'retired' stay; the typed duration wins and the missing
  // difficulty is filled in.
  expect(withUnseen(draft(['hike'], ['coast'], { duration: 'week' }), offered, stored)).toEqual(
    draft(['hike'], ['coast', 'winter', 'retired'], { duration: 'week', difficulty: 'easy' }),
  )
})

it('asks step by step, and looks ready before it knows the questions', () => {
  // Null stands for options that have not loaded, and step 7 lies past the end, where the last of
  // the two questions is expected again.
  const steps = [null, 0, 1, 7].map((step) => {
    const { eyebrow, question, hint, total, isLast } = onboardingStep(step === null ? null : offered, step ?? 0)
    return [eyebrow, question, hint, total, isLast]
  })
  const [question, hint] = ['你平时怎么出行？', '选几个常用的，给你推荐合适的路线和活动']
  expect(steps).toEqual([
    ['出行偏好', question, hint, 3, false],
    ['1 / 2 · 出行方式', question, hint, 2, false],
    ['2 / 2 · 地貌', '喜欢什么样的路？', '最后一步', 2, true],
    ['2 / 2 · 地貌', '喜欢什么样的路？', '最后一步', 2, true],
  ])
  // A dimension without a question of its own gets one made from its label. As the single step it
  // is the last one, yet keeps the general hint.
  const only = onboardingStep(options({ code: 'diet', label: '吃什么', in_onboarding: true }), 0)
  expect([only.question, only.hint, only.isLast]).toEqual(['吃什么？', '挑几个就好，随时可以改', true])
})
