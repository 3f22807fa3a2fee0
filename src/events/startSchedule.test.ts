/*
 * Pins down the limits at which a start or a window changes its phase, and the exact texts for
 * countdowns, durations and local dates. The phase tables put inputs on a limit or one millisecond
 * beyond it, so that a `<` swapped for a `<=` fails. The moment is handed in as `now`, so no clock
 * has to be faked.
 */
import { expect, test } from 'vitest'
import {
  buildStartBadge,
  describeStaleStart,
  formatCountdown,
  formatElapsedLong,
  formatLongRemaining,
  formatStartMoment,
  formatWindowRangeWithDate,
  resolveStartPhase,
  resolveWindowPhase,
} from './startSchedule'

// Without a zone a time text is local time, so these hold on any machine.
const START = '2026-07-05T08:00:00'
const AT = Date.parse(START)
const MINUTE = 60_000
const HOUR = 60 * MINUTE

test.each([
  [10 * MINUTE + 1, 'waiting', '距发车 10 分钟', 'muted'],
  [10 * MINUTE, 'countdown', '距发车 10:00', 'warning'],
  [MINUTE, 'urgent', '距发车 01:00', 'warning'],
  [0, 'due', '可以发车', 'accent'],
  [-1, 'late', '已过发车 00:01', 'danger'],
  [-6 * HOUR + 1, 'late', '已过发车 5 小时 59 分', 'danger'],
  [-6 * HOUR, 'stale', '发车时间待确认', 'danger'],
])('%d ms before the start: %s', (remainingMs, phase, text, tone) => {
  // A negative row lies after the start: -1 puts `now` one millisecond past it.
  const start = { plannedStartTime: START, now: AT - remainingMs }
  expect(resolveStartPhase(start)).toEqual({ phase, remainingMs })
  expect(buildStartBadge({ startMode: 'fixed', ...start })).toEqual({ text, tone })
})

test('without a fixed time there is nothing to count down to', () => {
  expect(buildStartBadge({ startMode: 'rolling', plannedStartTime: START, now: AT })).toBeNull()
  expect(buildStartBadge({ startMode: 'fixed', plannedStartTime: null, now: AT })).toBeNull()
  // A text that can't be read as a time gives null, so no NaN reaches the badge.
  expect(resolveStartPhase({ plannedStartTime: '待定', now: AT })).toBeNull()
})

test.each([
  [-1, 'before', 1],
  [0, 'open', HOUR],
  [HOUR, 'open', 0],
  [HOUR + 1, 'closed', 1],
])('%d ms into a window of an hour: %s', (sinceStart, phase, remainingMs) => {
  const window = { from: START, to: '2026-07-05T09:00:00', now: AT + sinceStart }
  expect(resolveWindowPhase(window)).toEqual({ phase, remainingMs })
  expect(resolveWindowPhase({ ...window, to: null })).toBeNull()
})

// The three formats round differently: 3599.5 s counts down as 60:00 because it is rounded up,
// while the time left is rounded down to 59 minutes. After 89 999 s the elapsed text is just one
// day, since its 59 minutes are dropped.
test.each([
  [-5, '00:00', '00:00', '不到 1 分钟'],
  [59.1, '01:00', '01:00', '不到 1 分钟'],
  [3599.5, '60:00', '60:00', '59 分钟'],
  [6000, '100:00', '1 小时 40 分', '1 小时 40 分'],
  [86_400 + 3599, '1499:59', '1 天', '24 小时 59 分'],
  [2 * 86_400 + 3600, '2940:00', '2 天 1 小时', '49 小时'],
])('%d s: countdown %s, passed %s, left %s', (seconds, countdown, passed, left) => {
  const ms = seconds * 1000
  expect([formatCountdown(ms), formatElapsedLong(ms), formatLongRemaining(ms)]).toEqual([countdown, passed, left])
})

test('moments and windows are told in local time', () => {
  expect(formatStartMoment('2026-07-05T08:05:09')).toBe('2026-07-05 08:05:09')
  expect(formatStartMoment('')).toBeNull()
  expect(formatWindowRangeWithDate(START, '2026-07-05T09:30:00')).toEqual({ date: '2026-07-05', range: '08:00–09:30' })
  // Across midnight both dates are told, and the dash between the clocks gets spaces.
  expect(formatWindowRangeWithDate('2026-07-05T23:30:00', '2026-07-06T00:30:00')).toEqual({
    date: '2026-07-05 → 2026-07-06',
    range: '23:30 – 00:30',
  })
  const stale = { elapsedMs: 7 * HOUR, plannedStartTime: START }
  expect(describeStaleStart(stale)).toBe('发车表写的是 2026-07-05 08:00:00，已过去 7 小时，请与赛会确认。')
  expect(describeStaleStart({ ...stale, withMoment: false })).toBe('发车表给出的时间已过去 7 小时，请与赛会确认。')
})
