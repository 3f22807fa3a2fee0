/*
 * Pins down the exact texts that the result formatters give, above all at the edges: zero, signs,
 * rounding, missing values and bad dates. Headlines and group places go through the normalizers
 * first, so those cases also cover the defaults for absent fields.
 */
import { expect, test } from 'vitest'
import {
  formatDateTimeMs,
  formatDeviation,
  formatDistance,
  formatGap,
  formatGroupRank,
  formatHeadline,
  formatPenalty,
  formatResultTime,
  formatStageCode,
  formatUpdatedAt,
  sortStagesForDisplay,
} from './resultFormats'
import { normalizeGroupRank, normalizeResultValue, type ResultState } from './resultRecords'

const HOUR = 3_600_000

test.each([
  [formatResultTime, 0, '0:00:00.000'],
  [formatResultTime, 59_999.5, '0:01:00.000'],
  [formatResultTime, 25 * HOUR + 61_001, '25:01:01.001'],
  [formatResultTime, -1, '—'],
  [formatResultTime, null, '—'],
  [formatGap, -0.3, '-0:00.000'],
  [formatGap, 2.5, '+0:00.003'],
  [formatGap, -2.5, '-0:00.002'],
  [formatGap, 0, '+0:00.000'],
  [formatGap, HOUR, '+1:00:00.000'],
  [formatPenalty, 0, '0'],
  [formatPenalty, null, '0'],
  [formatPenalty, 5000, '+0:05.000'],
  [formatPenalty, -3000, '-0:03.000'],
  [formatDeviation, 1234, '0:01.234'],
  [formatDeviation, -(HOUR + 123_004), '-1:02:03.004'],
  [formatDeviation, Number.NaN, '—'],
  [formatDistance, 4.25, '4.3 m'],
  [formatDistance, null, '—'],
])('%o of %d is %s', (format, value, text) => {
  expect(format(value)).toBe(text)
})

test('dates are in the time of the phone, to the millisecond', () => {
  // Months count from 0 in this constructor, so 4 is May. Building the date from local parts lets
  // the test pass in any time zone.
  expect(formatDateTimeMs(new Date(2026, 4, 1, 9, 7, 5, 30).getTime())).toBe('2026-05-01 09:07:05.030')
  expect(formatDateTimeMs(new Date(2026, 4, 1, 9, 7, 5, 30).toISOString())).toBe('2026-05-01 09:07:05.030')
  expect(formatDateTimeMs('昨天')).toBe('—')
  expect(formatUpdatedAt('昨天')).toBeNull()
})

// The status must match in lower case: "DNF" in capitals isn't recognised, so its time is shown.
test.each([
  [{ result_status: 'dq', final_result_ms: 5 }, 'DQ'],
  [{ result_status: 'DNF', final_result_ms: 5 }, '0:00:00.005'],
  [{}, '—'],
])('the headline of %j is %s', (result, text) => {
  expect(formatHeadline(normalizeResultValue(result))).toBe(text)
})

test.each([
  [{ rank: 3 }, 'A组 第 3 名'],
  [{ rank: 0 }, 'A组 第 0 名'],
  [{ board_published: true }, 'A组 无名次'],
  [{}, 'A组 名次待发布'],
])('a place of %j reads %s', (rank, text) => {
  expect(formatGroupRank(normalizeGroupRank({ group_name: 'A组', ...rank }))).toBe(text)
})

test('stages go by their code, else by their number', () => {
  expect(formatStageCode({ stageCode: ' P1 ', stageNo: 2 })).toBe('P1')
  expect(formatStageCode({ stageCode: '  ', stageNo: 2 })).toBe('SS2')
})

// The published stages 3 and 2 are put in order among themselves before the unpublished stage 1.
test('published stages come first', () => {
  const stage = (stageNo: number, state: ResultState) => ({ stageNo, state })
  const stages = [stage(3, 'published'), stage(1, 'unpublished'), stage(2, 'published')]
  expect(sortStagesForDisplay(stages).map(({ stageNo }) => stageNo)).toEqual([2, 3, 1])
})
