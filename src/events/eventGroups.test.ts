/*
 * Checks how events are sorted into groups by status and dates, and how each group is ordered. The
 * user's own events go through `homeGroupOf` and `groupHomeEvents`, public ones through
 * `raceTiming` and `groupRaces`, and the search is tried on its own. The time is passed in as a
 * fixed NOW from which the dates are counted in days, so the results don't depend on when the
 * tests run.
 */
import { expect, test } from 'vitest'
import {
  groupHomeEvents,
  groupRaces,
  type HomeEvent,
  homeGroupOf,
  matchesQuery,
  type Race,
  raceTiming,
} from './eventGroups'
import { formatEventStatus, participantEventStatus } from './statusLabels'

const NOW = Date.parse('2026-07-05T08:00:00Z')
/**
 * Takes fractions and negative numbers: `day(0.1)` is 2.4 hours after NOW, `day(-1)` a day before
 * it.
 */
const day = (days: number) => new Date(NOW + days * 86_400_000).toISOString()

const event = (status: string, startTime: string | null = null, endTime: string | null = null, eventId = 'e') =>
  ({ eventId, status, startTime, endTime }) satisfies HomeEvent

// Group and label are decided apart, so a cancelled event can be in the ongoing group. Without an
// end its start counts: begun 3 days ago it is within the 7 days of grace, begun 8 days ago it is
// not. A known end that has passed puts it among the ended at once.
test.each([
  ['published, no dates', event('published'), 'upcoming', '未开始'],
  ['published, begun', event('published', day(0), day(2)), 'ongoing', '进行中'],
  ['published, over', event('published', day(-3), day(-1)), 'ended', '已结束'],
  ['begun early', event('in_progress', day(1), day(2)), 'ongoing', '进行中'],
  ['finished early', event('finished', day(-1), day(2)), 'ended', '已结束'],
  ['cancelled, over since yesterday', event('cancelled', day(-3), day(-1)), 'ended', '已取消'],
  ['cancelled, begun 3 days ago', event('cancelled', day(-3)), 'ongoing', '已取消'],
  ['cancelled, begun 8 days ago', event('cancelled', day(-8)), 'ended', '已取消'],
])('%s', (_, one, group, label) => {
  expect(homeGroupOf(one, { now: NOW })).toBe(group)
  expect(participantEventStatus(one, { now: NOW }).label).toBe(label)
})

test('the event that is being driven comes first, the others by their dates', () => {
  const events = [
    event('published', null, null, 'undated'),
    event('published', day(9), null, 'later'),
    event('published', day(2), null, 'next'),
    event('cancelled', day(1), null, 'cancelled'),
    event('ongoing', day(-2), day(1), 'running'),
    event('finished', day(-3), day(-1), 'driven'),
    event('finished', day(-30), null, 'old'),
    event('finished', day(-9), day(-7), 'recent'),
    event('archived', day(-9), null, 'archived'),
  ]
  // Being driven outweighs the status "finished" but not "archived", which is looked at first.
  const groups = groupHomeEvents(events, { now: NOW, activeEventIds: new Set(['driven', 'archived']) })
  const ids = Object.entries(groups).map(([group, list]) => [group, list.map(({ eventId }) => eventId)])
  // Ended events go by their end, or by their start where no end is known: 'recent' counts as 7
  // days ago, 'old' as 30. An event without dates closes the upcoming ones.
  expect(Object.fromEntries(ids)).toEqual({
    ongoing: ['driven', 'running'],
    upcoming: ['cancelled', 'next', 'later', 'undated'],
    ended: ['recent', 'old'],
    archived: ['archived'],
  })
})

const race = (status: string, fields: Partial<Race> = {}): Race => ({ status, ...fields })

// Days left are rounded up, so 0.1 gives 1 and 2.5 gives 3. The status "registration_open" holds
// even after the closing date, but then no days are told. For "published" the dates decide, and a
// start that has passed outweighs a registration that is still open.
test.each<[Race, string, string, number | null]>([
  [race('cancelled', { startTime: day(3) }), 'ended', '已取消', null],
  [race('registration_open', { registrationEndTime: day(0.1) }), 'registering', '报名中', 1],
  [race('registration_open', { registrationEndTime: day(-1) }), 'registering', '报名中', null],
  [race('published', { registrationStartTime: day(-1), registrationEndTime: day(2.5) }), 'registering', '报名中', 3],
  [race('published', { registrationStartTime: day(1), registrationEndTime: day(2) }), 'upcoming', '即将开始', null],
  [race('published', { startTime: day(4) }), 'upcoming', '即将开始', null],
  [race('published', { startTime: day(-1), registrationEndTime: day(2) }), 'ongoing', '进行中', null],
  [race('published', { startTime: day(-3), endTime: day(-1) }), 'ended', '已结束', null],
])('%j', (one, phase, label, daysLeft) => {
  expect(raceTiming(one, NOW)).toEqual({ phase, label, daysLeft })
})

// An open registration is placed by its closing date, day 5, and not by its start on day 8;
// `startsNext` goes by its start on day 3. Among the others the running race leads, although its
// only date is the oldest of the three.
test('what one can still join is listed by the date that matters next', () => {
  const closesLast = race('registration_open', { startTime: day(8), registrationEndTime: day(5) })
  const startsNext = race('published', { startTime: day(3) })
  const undated = race('published')
  const running = race('ongoing', { startTime: day(-20) })
  const over = race('finished', { endTime: day(-1) })
  const longOver = race('finished', { endTime: day(-9) })
  expect(groupRaces([undated, closesLast, longOver, startsNext, over, running], NOW)).toEqual({
    soon: [startsNext, closesLast, undated],
    others: [running, over, longOver],
  })
})

// Blanks and capitals are dropped on both sides, so "G T" becomes "gt" and is found in "大gt挑战".
// The null among the texts counts as an empty one.
test.each([
  [' ', true],
  ['G T', true],
  ['祁连', false],
])('search for "%s": %s', (query, found) => {
  expect(matchesQuery([null, '大gt 挑战', '甘肃 · 敦 煌'], query)).toBe(found)
  // With no texts to search in, only a blank query still matches, so an empty search field hides
  // nothing.
  expect(matchesQuery([], query)).toBe(query === ' ')
})

test('a status that this version does not know is shown as it is', () => {
  expect([formatEventStatus('paused'), formatEventStatus('')]).toEqual(['paused', '状态待定'])
})
