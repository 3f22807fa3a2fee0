/*
 * Checks the calculations behind the level screens without rendering anything: reading server
 * data, wording, the window of rungs, points per journey, badge shapes and the altitude drawing.
 * Most groups are tables of input and expected result, with edge cases next to ordinary ones. The
 * drawing tests share one ladder of ten levels, and exact path strings pin down the rounding as
 * well as the geometry.
 */
import { expect, it } from 'vitest'
import { altitudeArea, altitudeBands, altitudePoints, altitudeWalked } from './altitude'
import { formatXpDate, journeyXp, splitRulePoints, xpKindIcon } from './experience'
import { levelBadgeArt } from './levelBadgeArt'
import { parseLevelDetail, stepWindow, type XpEvent } from './levelDetail'
import { describeLevelProgress, formatXp, levelSummaryToRaw, parseLevelSummary } from './levelSummary'
import { levelTier } from './levelTiers'

/**
 * A valid summary by default, so a case names just the fields it changes.
 */
const summary = (fields: object = {}) => parseLevelSummary({ level: 3, name: '行路者', xp: 1234, ...fields })

// Numbers sent as text are not converted: a level of '3' rejects the whole summary, while points
// of '7' merely fall back to 0. A level of 2.9 is read as 2.
it.each([
  [{ level: 0 }, null],
  [{ level: '3' }, null],
  [{ name: '  ' }, null],
  [
    { level: 2.9, name: ' 行 ' },
    { level: 2, name: ' 行 ' },
  ],
  [
    { xp: -5, progress: 1.4, co_builder: 'true' },
    { xp: 0, progress: 1, coBuilder: false },
  ],
  [
    { xp: '7', progress: '0.5' },
    { xp: 0, progress: 0 },
  ],
])('reads a summary with %o', (fields, expected) => {
  if (expected) expect(summary(fields)).toMatchObject(expected)
  else expect(summary(fields)).toBeNull()
})

// The raw form has to carry every field under the name the parser expects, or a cached summary
// would come back with gaps.
it('reads back what it wrote for the cache', () => {
  const held = summary({
    next_level: 4,
    next_level_name: '识途者',
    next_level_xp: 2000,
    xp_to_next: 766,
    progress: 0.4,
  })
  expect(parseLevelSummary(levelSummaryToRaw(held))).toEqual(held)
})

it('drops what a list can do without, and keeps the rest in its order', () => {
  // Each list mixes entries to keep with ones to drop: level 0, a bare string, and points that are
  // zero or negative. The numeric `ref_id` becomes null but does not cost the event its place.
  const lists = {
    steps: [{ level: 2, name: 'b' }, { level: 0 }, 'x', { level: 1 }],
    rules: [{}],
    events: [{ points: 0 }, { points: 5, ref_id: 42 }, { points: -1 }],
  }
  const detail = parseLevelDetail({ level: 1, name: '初行者', ...lists })
  expect(detail?.steps.map((step) => step.level)).toEqual([2, 1])
  expect(detail?.rules).toEqual([{ kind: '', label: '', points: '', note: '', audience: '所有人' }])
  expect(detail?.events).toMatchObject([{ points: 5, refId: null }])
  // The lists alone are not enough; without a level and a name there is no detail at all.
  expect(parseLevelDetail(lists)).toBeNull()
})

it('puts points, progress and dates into words', () => {
  expect([0, 999, 1000, 12.9, -5, 1234567].map(formatXp)).toEqual(['0', '999', '1,000', '12', '0', '1,234,567'])
  const line = (fields: object) => describeLevelProgress(summary(fields) as NonNullable<ReturnType<typeof summary>>)
  expect(line({ next_level: 4, xp_to_next: 766 })).toBe('探索值 1,234 · 离 Lv.4 还差 766')
  // A next level without the missing points still reads as the top level, since the sentence needs
  // both.
  expect(line({ next_level: 4 })).toBe('探索值 1,234 · 已满级')
  // 16:30 UTC is 00:30 of the following day in Beijing, hence the 7th. The other two texts fail
  // the check for a leading date.
  expect(['2026-03-06T16:30:00Z', '', 'route 12'].map(formatXpDate)).toEqual(['03月07日', '', ''])
  // Both kinds of comma split the text, empty pieces vanish, and the remainder is joined with the
  // full-width one.
  expect(['a, b，c', '， ,每天', ''].map(splitRulePoints)).toEqual([
    { main: 'a', extra: 'b，c' },
    { main: '每天', extra: null },
    { main: '', extra: null },
  ])
  // `constructor` is a name that plain objects inherit, so the lookup must count own entries alone
  // to reach the fallback icon.
  expect(['distance', 'unheard-of', 'constructor'].map(xpKindIcon)).toEqual(['navigate', 'sparkles', 'sparkles'])
})

// Level 4 is at index 3, so the window starts one earlier, at level 3. Level 10 would start at
// index 8 but is held back to 5 to fill five rungs. The unknown level 77 counts as the first rung.
it.each([
  [1, 5, [1, 2, 3, 4, 5]],
  [4, 5, [3, 4, 5, 6, 7]],
  [10, 5, [6, 7, 8, 9, 10]],
  [77, 5, [1, 2, 3, 4, 5]],
  [4, 10, [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]],
])('shows the ladder around level %i, %i rungs', (level, size, expected) => {
  const steps = parseLevelDetail({ level, name: 'x', steps: Array.from({ length: 10 }, (_, i) => ({ level: i + 1 })) })
  expect(stepWindow(steps?.steps ?? [], level, size).map((step) => step.level)).toEqual(expected)
})

// The journey's own event counts even a day later. Route events count within 2000 ms on either
// side, exclusively, so 1999 is in and 2000 is out: 1 + 10 + 100 = 111. Without an end time the
// comparison is with NaN and fails, which leaves 1.
it('counts for a journey what it earned itself and what its route gave at its very end', () => {
  const endedAt = '2026-03-06T10:00:00.000Z'
  const earned = (points: number, refType: string, refId: string | null, afterMs = 0): XpEvent => ({
    kind: '',
    kindLabel: '',
    note: null,
    points,
    refType,
    refId,
    occurredAt: new Date(Date.parse(endedAt) + afterMs).toISOString(),
  })
  const events = [
    earned(1, 'explore_journey', 'j1', 86_400_000),
    earned(10, 'explore_route', 'r1', 1999),
    earned(100, 'explore_route', 'r1', -1500),
    earned(1000, 'explore_route', 'r1', 2000),
    earned(1000, 'explore_journey', 'j2'),
    earned(1000, 'explore_route', null),
  ]
  expect(journeyXp(events, { id: 'j1', routeId: 'r1', endedAt })).toBe(111)
  expect(journeyXp(events, { id: 'j1', routeId: 'r1', endedAt: null })).toBe(1)
})

it.each([
  // Level as given, tier, x of the pips, width and colour of the frame.
  [Number.NaN, 'start', [50], null, null],
  [2, 'start', [45.5, 54.5], null, null],
  [3.7, 'trail', [50], null, null],
  [5, 'pioneer', [50], 3, '#91592A'],
  [8, 'expedition', [45.5, 54.5], 3, '#7E5A06'],
  [9, 'legend', [50], 5, '#933812'],
  [99, 'legend', [45.5, 54.5], 5, '#F5C542'],
])('draws the badge of level %d', (level, tier, pips, width, color) => {
  const art = levelBadgeArt(level)
  expect(levelTier(level).code).toBe(tier)
  // Pips are recognised by their height of 84, where no circle of an emblem lies.
  expect(art.shapes.flatMap((shape) => (shape.kind === 'circle' && shape.cy === 84 ? shape.cx : []))).toEqual(pips)
  expect([art.frame?.width ?? null, art.frame?.color ?? null]).toEqual([width, color])
})

it('scales emblem and body of a badge to its frame', () => {
  // Level 1 has no frame, so its emblem is scaled by 0.86: the radius goes from 6 to 5.16, and y
  // 34 becomes 52 - 18 * 0.86 = 36.52.
  expect(levelBadgeArt(1).shapes.slice(0, 2)).toMatchObject([
    { cx: 50, cy: 58.88, r: 5.16 },
    { d: 'M50 50.28 L50 36.52', strokeWidth: 5.16, dash: '2 9' },
  ])
  expect(levelBadgeArt(5).body).toBe('M50 9.52 L84.32 29.32 L84.32 70.68 L50 90.48 L15.68 70.68 L15.68 29.32 Z')
})

const ladder = altitudePoints([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])

// A single level sits at the start of the route, because its share of the way is set to 0 instead
// of dividing by zero. Bands meet halfway between neighbouring points: 57.6 and 91.1 give 74.35,
// rounded to 74.4.
it('lays the levels out as a climb that gets steeper', () => {
  expect(ladder.map((point) => point.y)).toEqual([168, 160.6, 149.9, 137.3, 123.4, 108.4, 92.4, 75.7, 58.2, 40])
  expect(altitudePoints([7])).toEqual([{ level: 7, x: 24, y: 168 }])
  expect(altitudeArea(altitudePoints([1, 2, 3]))).toBe('M0 178 L24 168 L175 116 L326 40 L350 34 L350 182 L0 182 Z')
  expect(altitudeArea([])).toBe('')
  expect(altitudeBands(ladder).map(({ name, x, width }) => [name, x, width])).toEqual([
    ['起步', 0, 74.4],
    ['行路', 74.4, 67],
    ['开拓', 141.5, 67.1],
    ['远征', 208.6, 67],
    ['传奇', 275.7, 74.3],
  ])
})

// Progress of 7 is limited to 1 and ends exactly on the third point. Level 1 with no progress has
// a single point, which makes no path, and level 11 is not on the ladder.
it.each([
  [4, 0.5, 'M24 168 L57.6 160.6 L91.1 149.9 L124.7 137.3 L141.5 130.4'],
  [1, 0, null],
  [1, 0.25, 'M24 168 L32.4 166.2'],
  [2, 7, 'M24 168 L57.6 160.6 L91.1 149.9'],
  [11, 0.5, null],
])('walks up to level %i and %d of the next', (level, progress, expected) => {
  expect(altitudeWalked(ladder, level, progress)?.d ?? null).toBe(expected)
})
