/*
 * Checks the rules of a run as tables of cases: which event leads from which status to which,
 * whether a stored run may be restored and recorded again, and how a gap in time is worded. The
 * functions are called directly, without a store or a phone.
 */
import { expect, test } from 'vitest'
import { createInitialExecutionState, type ExecutionEvent, reduceExecutionState } from './executionState'
import { decideExecutionResume, formatGap, validateRestoredExecution } from './run/resumeRules'

/**
 * The 'old' reason shows what a transition does with it: keep it, replace it or clear it.
 */
const state = (status: string, changes: object = {}) =>
  ({ ...createInitialExecutionState(1), status, lastBlockReason: 'old', ...changes }) as never

test.each<[string, ExecutionEvent, string, string | null]>([
  ['downloaded', { type: 'precheck_passed' }, 'ready', 'old'],
  ['ready', { type: 'precheck_failed', reason: '电量低' }, 'downloaded', '电量低'],
  ['ready', { type: 'started' }, 'running', null],
  ['running', { type: 'finish_requested' }, 'syncing', 'old'],
  ['sync_failed', { type: 'sync_pending', reason: '还有 3 个点' }, 'sync_failed', '还有 3 个点'],
  ['sync_failed', { type: 'sync_settled' }, 'completed', null],
  ['running', { type: 'reset' }, 'not_downloaded', null],
  ['completed', { type: 'roadbook_cleared' }, 'not_downloaded', null],
])('from %s, %o leads to %s', (status, event, next, lastBlockReason) => {
  expect(reduceExecutionState(state(status), event, 2)).toMatchObject({ status: next, lastBlockReason, updatedAt: 2 })
})

test.each<[string, ExecutionEvent]>([
  ['ready', { type: 'finish_requested' }],
  ['downloaded', { type: 'precheck_failed', reason: 'x' }],
  ['syncing', { type: 'started' }],
])('in %s, %o changes nothing', (status, event) => {
  const before = state(status)
  // Identity counts here, not equality: an event that doesn't fit must not even touch updatedAt.
  expect(reduceExecutionState(before, event)).toBe(before)
})

// Each row changes at most one field of a matching phone. A missing version is refused, but a
// missing checksum passes.
test.each([
  [{ currentUserId: 'u2' }, '登录用户已变更，不能恢复上一次赛段执行。'],
  [{ cachedRoadbookVersionId: null }, '本地路书版本与执行记录不一致，请重新下载路书。'],
  [{ cachedRoadbookVersionId: 'v2' }, '本地路书版本与执行记录不一致，请重新下载路书。'],
  [{ cachedRoadbookChecksum: 'b' }, '本地路书校验值不匹配，可能已损坏，请重新下载。'],
  [{ cachedRoadbookChecksum: null }, null],
  [{}, null],
])('a stored run with %o: %s', (changes, reason) => {
  const context = { userId: 'u1', roadbookVersionId: 'v1', roadbookChecksum: 'a' } as never
  const here = { currentUserId: 'u1', cachedRoadbookVersionId: 'v1', cachedRoadbookChecksum: 'a' }
  expect(validateRestoredExecution({ snapshot: { context }, ...here, ...changes })).toBe(reason)
})

test('only a car on the stage is recorded again', () => {
  // 'syncing' gives 'none' although its track matches.
  const decide = (status: string, ingestionTrackId = 't1') =>
    decideExecutionResume({ status: status as never, executionTrackId: 't1', ingestionTrackId })
  expect([decide('finish_armed'), decide('running', 't2'), decide('syncing')]).toEqual([
    'resume',
    'track_mismatch',
    'none',
  ])
})

// Seconds are rounded before they are split: 59 499 ms gives 59, 59 500 ms gives 60 and so one
// minute. Negative gaps count as zero, and from an hour on the seconds are dropped.
test.each([
  [-5000, '0 秒'],
  [59_499, '59 秒'],
  [59_500, '1 分 0 秒'],
  [7_260_000, '2 小时 1 分'],
])('a gap of %d ms is %s', (ms, text) => expect(formatGap(ms)).toBe(text))
