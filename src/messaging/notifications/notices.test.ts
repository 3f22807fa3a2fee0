/*
 * Checks where a notice leads, how its time is worded, how notices are split by day and what the
 * parsers do with missing fields. Notices are built through the real parser from the server's
 * field names, so the tests cover parsing and use together. Times of reading are passed in, which
 * keeps the results independent of the current date.
 */
import { expect, test } from 'vitest'
import { hrefOf } from './noticeKinds'
import { noticeTime, parseNotification, parseSettings, splitByDay } from './notices'

/**
 * Fields given by a test override the defaults. The throw narrows the type, since the parser may
 * return null.
 */
const notice = (fields: object) => {
  const parsed = parseNotification({ id: 'n1', kind: 'results', title: '成绩', ...fields })
  if (!parsed) throw new Error('no notice')
  return parsed
}
const detail = { pathname: '/notification', params: { id: 'n1' } }
const link = (path: string, eventId?: string) => ({ path, params: { eventId } })

// The fallback is the notice's own page. An event id in the link wins over the notice's: with "e"
// on the notice and "f" in the link, "f" is opened.
test.each<[string, object, object]>([
  ['told to many', { broadcast_id: 'b', event_id: 'e', link: link('event-detail') }, detail],
  ['no link', { event_id: 'e' }, detail],
  ['the event of the link', { event_id: 'e', link: link('event-detail', 'f') }, page('/event-detail', 'f')],
  ["the notice's own event", { event_id: 'e', link: { path: 'result-event' } }, page('/result-event', 'e')],
  ['no event at all', { link: link('result-event') }, detail],
  ['an unknown page', { event_id: 'e', link: link('constructor') }, detail],
])('where a notice leads: %s', (_, fields, expected) => {
  expect(hrefOf(notice(fields))).toEqual(expected)
})

/**
 * A function declaration, because the table above calls it while the module is still being
 * evaluated; a const would not be initialised by then.
 */
function page(pathname: string, eventId: string) {
  return { pathname, params: { eventId } }
}

/**
 * Text without an offset is read in the machine's own zone, the zone in which days are counted.
 */
const local = (text: string) => new Date(text).getTime()

// Calendar days count, not hours: 23:59 read at 00:01 is two minutes old, yet it is yesterday's. A
// time on the next day gives a difference of -1 and so a date.
test.each([
  ['2026-03-07T09:05', '2026-03-07T18:00', '09:05'],
  ['2026-03-07T20:00', '2026-03-07T18:00', '20:00'],
  ['2026-03-06T23:59', '2026-03-07T00:01', '昨天 23:59'],
  ['2026-03-05T12:00', '2026-03-07T00:01', '3 月 5 日'],
  ['2026-03-08T00:00', '2026-03-07T23:59', '3 月 8 日'],
  ['soon', '2026-03-07T00:01', ''],
])('told at %s, read at %s: %s', (createdAt, now, expected) => {
  expect(noticeTime(createdAt, local(now))).toBe(expected)
})

test('midnight belongs to today, and a notice without a time is still listed', () => {
  const notices = ['2026-03-07T00:00', '2026-03-06T23:59', ''].map((created_at) => notice({ created_at }))
  const { today, earlier } = splitByDay(notices, local('2026-03-07T10:00'))
  // Only the notice at 00:00 is today's; the one a minute before and the one without a time are
  // earlier.
  expect([today.length, earlier.length]).toEqual([1, 2])
})

test('what the server leaves out', () => {
  expect([null, 7, {}, { title: 'x' }].map(parseNotification)).toEqual([null, null, null, null])
  // A link without params gets an empty object rather than null, which lets hrefOf fall back on
  // the notice's own event.
  expect(notice({ link: { path: 'event-detail' }, event_id: 'e' }).link?.params).toEqual({})
  // A group that isn't a record is dropped, and absent quiet hours become the defaults, switched
  // on.
  expect(parseSettings({ groups: [null] })).toMatchObject({
    groups: [],
    quietHours: { enabled: true, start: '22:00', end: '07:00' },
  })
})
