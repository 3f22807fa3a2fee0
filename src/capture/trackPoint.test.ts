/*
 * Checks the helpers for track ids, context changes, gaps between points and merging, each call
 * standing alone. The last group is different: it lets one queue grow and shrink and compares its
 * text after each step, because text kept from an earlier call must not show in a later one.
 */
import { describe, expect, test } from 'vitest'
import { jsonWithPoints } from './pointsJson'
import {
  calculateIntervalSummary,
  createTrackId,
  EMPTY_INTERVAL_SUMMARY,
  mergePoints,
  type NormalizedPoint,
  shouldResetTrackForContext,
} from './trackPoint'

test('a track id carries its time and something of its own', () => {
  // Months count from 0, so 2 is March, and the 999 ms are cut off, not rounded up. Both ids have
  // the same moment; only their six random characters differ.
  const now = Date.UTC(2026, 2, 14, 8, 15, 2, 999)
  const ids = [createTrackId(now), createTrackId(now)]
  for (const id of ids) expect(id).toMatch(/^track-20260314T081502Z-[0-9a-z]{6}$/)
  expect(ids[0]).not.toBe(ids[1])
})

const NOTHING = {
  currentUserId: null,
  currentEventId: null,
  currentStageId: null,
  nextUserId: null,
  nextEventId: null,
  nextStageId: null,
  hasTrackData: false,
}

// Each row changes `NOTHING` in a few fields. Leaving an event counts only with track data,
// leaving a user or stage does even without.
test.each([
  ['a stage where none was', { nextStageId: 'a', hasTrackData: true }, false],
  ['no stage any more', { currentStageId: 'a' }, true],
  ['another event', { currentEventId: 'a', nextEventId: 'b' }, false],
  ['another event with data', { currentEventId: 'a', nextEventId: 'b', hasTrackData: true }, true],
  ['another user', { currentUserId: 'a', nextUserId: 'b' }, true],
  ['a user where none was', { nextUserId: 'b', hasTrackData: true }, false],
])('%s', (_, change, needed) => {
  expect(shouldResetTrackForContext({ ...NOTHING, ...change })).toBe(needed)
})

// 0, 100, 400, 650 has gaps of 100, 300 and 250: 650 / 3 rounds to 217, and the middle one is 250.
// In the last row the gap of -50 is dropped, and 200 isn't over 200.
test.each([
  [[], EMPTY_INTERVAL_SUMMARY],
  [[5], EMPTY_INTERVAL_SUMMARY],
  [[5, 5], { sampleCount: 1, averageMs: 0, medianMs: 0, maxGapMs: 0, over200msCount: 0 }],
  [[0, 100, 400, 650], { sampleCount: 3, averageMs: 217, medianMs: 250, maxGapMs: 300, over200msCount: 2 }],
  [[0, 100, 50, 250], { sampleCount: 2, averageMs: 150, medianMs: 150, maxGapMs: 200, over200msCount: 0 }],
])('the gaps of %j', (times, summary) => {
  expect(calculateIntervalSummary(times.map((device_time) => ({ device_time })))).toEqual(summary)
})

const point = (sequence_no: number, provider = 'gps'): NormalizedPoint => ({
  sequence_no,
  device_time: sequence_no * 1000,
  lat: 40,
  lng: 94,
  provider,
  source: 'system_location',
})

test('merged points keep their order; the first list’s copy holds', () => {
  const numbers = (points: NormalizedPoint[]) => points.map(({ sequence_no, provider }) => `${sequence_no}${provider}`)
  const first = [2, 3, 4].map((number) => point(number, 'a'))
  // 5 follows 4, so the lists are simply joined; the overlap below takes the way through the map
  // and the sorting.
  expect(numbers(mergePoints(first, [point(5, 'b'), point(7, 'b')]))).toEqual(['2a', '3a', '4a', '5b', '7b'])
  expect(numbers(mergePoints(first, [point(1, 'b'), point(4, 'b'), point(5, 'b')]))).toEqual([
    '1b',
    '2a',
    '3a',
    '4a',
    '5b',
  ])
})

describe('the text of a queue', () => {
  const textOf = (points: NormalizedPoint[]) => jsonWithPoints({ title: '沙海 "一"' }, 'queue', points).join('')

  test('is that of its record, whatever was kept ready before', () => {
    const queue: NormalizedPoint[] = []
    const check = () => expect(JSON.parse(textOf(queue))).toEqual({ title: '沙海 "一"', queue })
    let number = 0
    const arrive = (count: number) => {
      for (let left = count; left > 0; left -= 1) {
        number += 1
        queue.push(point(number, '北斗'))
      }
    }
    check()
    // Arrivals, batches that leave from the head, and the gaps that restarts leave.
    for (const [arriving, gap, leaving] of [
      [1, 0, 0],
      [1500, 0, 0],
      [700, 1000, 200],
      [3, 0, 200],
      [2000, 5000, 1],
      [1, 0, 3500],
    ]) {
      arrive(arriving ?? 0)
      // Skipped numbers make the next arrivals start higher, as after a restart.
      number += gap ?? 0
      check()
      // Points leave from the head only; 304 are left after the last row.
      queue.splice(0, leaving)
      check()
    }
  })

  test('is plain ASCII', () => {
    // From space to tilde: the Chinese title and provider must come out as escapes.
    expect(textOf([point(1, '北斗')])).toMatch(/^[ -~]+$/)
  })
})
