/*
 * Checks how the newest result, the waiting stage, the unseen keys and the progress texts are
 * derived from an overview. Small builders write entries with the server's field names, and
 * overviewOf sends them through the real normalizer, so the tests cover both steps together. Times
 * differ only by the hour of one day, which makes the expected order easy to read.
 */
import { expect, test } from 'vitest'
import { normalizeResultsOverview } from './resultRecords'
import {
  describeEventProgress,
  describeFinishedAgo,
  isLastResultUnseen,
  pickEventLastResult,
  pickResultsHeadline,
  publishedResultKeys,
  unseenResultKeys,
} from './resultsHeadline'

type Entry = Record<string, unknown>
/**
 * The extra fields are spread last, so a test can override any default, such as the state of a
 * total that is not out.
 */
const out = (hour: number, more: Entry = {}): Entry => ({
  state: 'published',
  result: { final_result_ms: 1000 },
  published_at: `2026-05-01T${String(hour).padStart(2, '0')}:00:00Z`,
  ...more,
})
/**
 * Without an hour the stage has no finish time, and such a stage sorts behind those that have one.
 */
const waiting = (hour?: number, more: Entry = {}): Entry => ({
  state: 'unpublished',
  finished_at: hour === undefined ? null : `2026-05-01T${String(hour).padStart(2, '0')}:00:00Z`,
  ...more,
})
/**
 * The total's fields lie on the event itself, beside its id. Stages are numbered from 1, so the
 * second stage of event a has the id a2.
 */
const event = (id: string, total: Entry, ...stages: Entry[]) => ({
  event_id: id,
  event_name: id,
  ...total,
  stages: stages.map((stage, i) => ({ stage_id: `${id}${i + 1}`, stage_no: i + 1, ...stage })),
})
const overviewOf = (...events: Entry[]) => normalizeResultsOverview({ events })

test.each([
  ['a stage beats its total of the same moment', [event('a', out(9), out(9), out(8))], 'a1'],
  ['of two events the later in the list', [event('a', {}, out(9)), event('b', {}, out(9))], 'b1'],
  ['the newest, wherever it stands', [event('a', {}, out(11), out(9)), event('b', out(10))], 'a1'],
  ['a total that is not out never counts', [event('a', { ...out(9), state: 'unpublished' })], null],
  ['nothing without a result', [event('a', { state: 'published' }, { state: 'published' })], null],
])('the latest result: %s', (_, events, stageId) => {
  expect(pickResultsHeadline(overviewOf(...events)).latest?.stage?.stageId ?? null).toBe(stageId)
})

test('the stage that waits is the last one driven; what was not driven waits for nothing', () => {
  const pending = (...events: Entry[]) => {
    const headline = pickResultsHeadline(overviewOf(...events))
    return [headline.pending?.stage.stageId ?? null, headline.pendingIsNewer]
  }
  // The first waiting stage has no finish time and counts as 0, so a3, finished at 10, is picked.
  // That is later than the publication at 9, hence true.
  expect(pending(event('a', {}, out(9), waiting(), waiting(10)))).toEqual(['a3', true])
  // The stage still waits, but the result published at 12 is newer than its finish at 10.
  expect(pending(event('a', {}, out(12), waiting(10)))).toEqual(['a2', false])
  expect(pending(event('a', {}, out(9), { state: 'not_participated' }))).toEqual([null, false])
})

test('a result is new again when it is published again or becomes final', () => {
  const before = overviewOf(event('a', {}, out(9, { preliminary: true }), out(8)))
  const seen = publishedResultKeys(before)
  expect(unseenResultKeys(before, seen)).toEqual([])
  // Null means that the seen keys are not known yet, which is different from an empty list:
  // nothing may be called new.
  expect(unseenResultKeys(before, null)).toEqual([])
  const final = overviewOf(event('a', {}, out(9), out(8)))
  // Only a1 turned from preliminary to final, so its key now ends in f instead of p. The key of a2
  // is unchanged and stays seen.
  expect(unseenResultKeys(final, seen)).toEqual(['a|a1|2026-05-01T09:00:00Z|f'])
  expect(isLastResultUnseen(final, 'a', seen)).toBe(true)
  expect(isLastResultUnseen(final, 'b', seen)).toBe(false)
  expect(isLastResultUnseen(final, 'a', null)).toBe(false)
})

test('the last result of an event is named, with the best place', () => {
  // The first group has no rank, so the search goes on to the one with place 4.
  const ranks = [{ group_name: '全组' }, { group_name: '汽油组', rank: 4 }]
  const stage = out(9, { stage_code: ' ', stage_name: '孔雀岩', group_ranks: ranks })
  // Event b has the later result, but the events are filtered by id before the newest is picked.
  const last = pickEventLastResult(overviewOf(event('a', {}, stage), event('b', out(12))), 'a')
  expect(last).toMatchObject({ label: 'SS1 孔雀岩', stageId: 'a1', rank: { groupName: '汽油组' } })
  expect(pickEventLastResult(overviewOf(event('b', out(12))), 'b')?.label).toBe('活动总成绩')
})

const MINUTE = 60_000
const DAY = 1440 * MINUTE
// A finish in the future is clamped to 0 minutes. Units are rounded down: 4 days less an hour are
// 95 hours, so 3 days, while a full 4 days pass the limit of 3 and give the date.
test.each([
  [-60 * MINUTE, '刚刚跑完'],
  [60 * MINUTE - 1000, '跑完 59 分钟'],
  [23 * 60 * MINUTE, '跑完 23 小时'],
  [4 * DAY - 60 * MINUTE, '跑完 3 天'],
  [4 * DAY, '5 月 1 日跑完'],
])('%d ms after the finish', (ms, text) => {
  // Built in local time, with month 4 for May, because the text reads the local month and day. The
  // expected date thus holds in any time zone.
  const finish = new Date(2026, 4, 1, 12)
  expect(describeFinishedAgo(finish.toISOString(), finish.getTime() + ms)).toBe(text)
})

test.each([
  [[], '活动总成绩'],
  [[out(1), out(2)], '活动总成绩 · 2 段全部公布'],
  [[out(1), waiting(2)], '活动总成绩 · 1 / 2 段已公布'],
])('how far the publication is', (stages, text) => {
  expect(overviewOf(event('a', {}, ...stages)).map(describeEventProgress)).toEqual([text])
})
