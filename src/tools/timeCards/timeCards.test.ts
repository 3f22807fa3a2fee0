/*
 * Checks the pure rules of the time cards at their edges: judging a check-in, resolving targets,
 * reminders and phases, placing a time of day on a day, and driving times. Moments are built in
 * Beijing time through `parseClockTime`, so the results don't depend on the machine's time zone.
 */
import { expect, test } from 'vitest'
import {
  checkInResult,
  countdownPhase,
  crossedReminder,
  formatDriveTime,
  nextControlIndex,
  parseClockTime,
  parseDriveTime,
  resolveTargets,
  type TimeControl,
  targetFor,
} from './timeCards'

const HOUR = 3_600_000
/** Beijing time of one day, as H:MM:SS and milliseconds. */
const at = (text: string, millis = 0, day = 14) => (parseClockTime(text, Date.UTC(2026, 2, day)) ?? Number.NaN) + millis

/**
 * All cards may share one id, because the functions tested here go by position.
 */
const card = (fields: Partial<TimeControl>): TimeControl => ({
  id: 'a',
  name: 'TC',
  targetAt: null,
  driveMs: null,
  actualAt: null,
  ...fields,
})

// Early minutes round up, so a single millisecond before 10:31 already counts as one. Late ones
// round down, so the first late moment is exactly 60 s after the target.
test.each([
  ['10:31:00', 0, { kind: 'on_time' }],
  ['10:31:59', 999, { kind: 'on_time' }],
  ['10:30:59', 999, { kind: 'early', minutes: 1 }],
  ['10:29:00', 1, { kind: 'early', minutes: 2 }],
  ['10:32:00', 0, { kind: 'late', minutes: 1 }],
  ['10:33:00', 0, { kind: 'late', minutes: 2 }],
])('a check-in at %s.%i for 10:31', (time, millis, result) => {
  expect(checkInResult(at('10:31'), at(time, millis))).toEqual(result)
})

test('targets follow the plan until there are check-ins', () => {
  // The first card has nothing to follow from and stays null, so the next control is the second.
  // Its 700 ms are cut off.
  const cards = [card({ driveMs: HOUR }), card({ targetAt: at('10:00', 700) }), card({ driveMs: HOUR / 2 })]
  expect(resolveTargets(cards)).toEqual([null, at('10:00'), at('10:30')])
  expect(nextControlIndex(cards, resolveTargets(cards))).toBe(1)
  // The check-in counts from its full minute, 10:01, so half an hour of driving gives 10:31
  // instead of the planned 10:30.
  cards[1] = card({ targetAt: at('10:00'), actualAt: at('10:01:42', 500) })
  expect(resolveTargets(cards)[2]).toBe(at('10:31'))
  expect(nextControlIndex(cards, resolveTargets(cards))).toBe(2)
})

test('the countdown rings once for each moment', () => {
  const target = at('10:31')
  // The start is excluded and the end included, so a moment that closed one interval doesn't ring
  // again in the next. The last case jumps over two reminders and gets the earlier one.
  const ring = (from: string, to: string) => crossedReminder(target, at(from), at(to))
  expect([
    ring('10:28:59', '10:29'),
    ring('10:29', '10:30:29'),
    ring('10:30:29', '10:30:30'),
    ring('10:30:59', '10:31'),
    ring('10:28', '10:30:40'),
  ]).toEqual([120_000, null, 30_000, 0, 120_000])
  expect([target - 1, target, target + 59_999, target + 60_000].map((now) => countdownPhase(target, now))).toEqual([
    'waiting',
    'in_window',
    'in_window',
    'passed',
  ])
})

// A new time may lie at most six hours back: 12:00 entered at 18:00 stays today, while 8:59
// entered at 15:00 moves to tomorrow. A later target of the control before shifts that limit:
// after 23:40 on the 15th it is 17:40, so 00:30 lands on the 16th.
test.each([
  ['a new one later today', '11:30', {}, at('11:30')],
  ['a new one that passed six hours ago', '12:00', { now: at('18:00') }, at('12:00')],
  ['one for the next morning, written in the evening', '7:30', { now: at('20:00') }, at('7:30', 0, 15)],
  ['one for the next morning, written in the afternoon', '8:59', { now: at('15:00') }, at('8:59', 0, 15)],
  [
    'one for the next afternoon, after one for its morning',
    '15:30',
    { now: at('20:00'), previousTarget: at('13:00', 0, 15) },
    at('15:30', 0, 15),
  ],
  [
    'one after midnight of the next day, written the evening before',
    '00:30',
    { now: at('20:00'), previousTarget: at('23:40', 0, 15) },
    at('00:30', 0, 16),
  ],
  [
    "today's that is edited in the evening for its name",
    '7:10',
    { now: at('18:00'), oldTarget: at('7:10') },
    at('7:10'),
  ],
  [
    "today's that is edited for its name and was reached late",
    '7:10',
    { now: at('21:00'), oldTarget: at('7:10'), actualAt: at('20:00') },
    at('7:10'),
  ],
  ['one moved from the morning to late tonight', '23:30', { oldTarget: at('11:00') }, at('23:30')],
  ['one after midnight, entered before', '00:40', { now: at('22:00') }, at('00:40', 0, 15)],
  ['one after a control late tonight', '00:30', { previousTarget: at('23:40') }, at('00:30', 0, 15)],
  ['one in the minute of the control before', '10:30', { previousTarget: at('10:30') }, at('10:30')],
  ['one that is edited on a later day', '10:05', { oldTarget: at('10:00', 0, 13) }, at('10:05')],
  ['one that had come to lie on tomorrow', '8:30', { oldTarget: at('8:30', 0, 15) }, at('8:30')],
  ['one moved across midnight', '00:05', { oldTarget: at('23:58'), now: at('23:50') }, at('00:05', 0, 15)],
  ['one moved back across midnight', '23:58', { oldTarget: at('00:05'), now: at('00:01') }, at('23:58', 0, 13)],
  ['one stamped the day before', '9:00', { actualAt: at('9:02', 0, 13), oldTarget: at('9:30') }, at('9:00', 0, 13)],
  ['no time', '24:00', {}, null],
])('the target of %s', (_, text, given, target) => {
  // The defaults describe a new card entered at 10:00 on the 14th; `given` comes last to override
  // them. An unchanged time returns the old target before any other rule, and a stamped card takes
  // the day nearest to its check-in.
  const around = { actualAt: null, oldTarget: null, previousTarget: null, now: at('10:00'), ...given }
  expect(targetFor(text, around)).toBe(target)
})

test('driving times', () => {
  expect(['1:30', '0:00:05', '1:60'].map(parseDriveTime)).toEqual([1.5 * HOUR, 5000, null])
  // Rounding to seconds comes first, so 3,599,600 ms becomes a full hour and not 0:59 with 60
  // seconds.
  expect([5_400_000, 5_430_000, 3_599_600, 0].map(formatDriveTime)).toEqual(['1:30', '1:30:30', '1:00', '0:00'])
})
