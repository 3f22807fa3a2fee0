/*
 * Pins down how the server's progress and the phone's run are merged into one status, which stages
 * are folded, and how durations and the summary of a finished stage are written. The status tables
 * ask about stage 'a' throughout, so a local run of 'b' stands for a run of some other stage.
 */
import { expect, test } from 'vitest'
import { EMPTY_STAGE_PROGRESS, type StageProgress } from '@/events/stageTasks'
import type { ExecutionStatus } from '@/execution/executionState'
import { formatCompletionElapsed, summarizeCompletion } from '../complete/completion'
import { formatPenaltyDuration } from '../penalties/stagePenalties'
import { formatElapsed, resolveMyStageStatus, sortFoldedLast, stageFoldReason } from './myStageStatus'

const DONE: Partial<StageProgress> = { trackStatus: 'completed', completedAt: '2026-05-01T06:05:00Z' }
/**
 * A rerun is a completed track plus a time to start again; `rerunFrom` without the completed track
 * doesn't make one.
 */
const RERUN = { ...DONE, rerunFrom: '2026-05-01T08:00:00Z' }

// Columns: the phone's status, the stage of its run, the server's progress, the expected result.
// An active run wins even over a completed track. A run completed here before the server knows of
// it clears `rerunFrom`, so the old permission doesn't offer yet another rerun.
test.each<[ExecutionStatus, string | null, Partial<StageProgress>, object]>([
  ['finish_armed', 'a', {}, { kind: 'running' }],
  ['syncing', 'a', DONE, { kind: 'running' }],
  ['sync_failed', 'a', {}, { kind: 'pending_upload' }],
  ['completed', 'a', { rerunFrom: RERUN.rerunFrom }, { kind: 'completed', rerunFrom: null }],
  ['completed', 'a', RERUN, { kind: 'rerun' }],
  ['running', 'b', DONE, { kind: 'completed' }],
  ['ready', 'a', {}, { kind: 'not_started', interrupted: false }],
  ['not_downloaded', null, { trackStatus: 'running' }, { kind: 'not_started', interrupted: true }],
])('%s of stage %s with the server at %j', (status, stageId, progress, expected) => {
  // Each row names only the progress that matters to it; the rest comes from the empty progress.
  const found = resolveMyStageStatus({
    stageId: 'a',
    progress: { ...EMPTY_STAGE_PROGRESS, ...progress },
    local: { status, stageId },
  })
  expect(found).toMatchObject(expected)
})

// After a handover the phone's 'completed' and 'sync_failed' no longer count, and the server's
// track decides. The last row shows the exception: 'syncing' is an active status, and that is
// tested before the handover.
test.each<[ExecutionStatus, Partial<StageProgress>, object]>([
  ['completed', { trackStatus: 'running' }, { kind: 'not_started', interrupted: true }],
  ['sync_failed', { trackStatus: 'running' }, { kind: 'not_started', interrupted: true }],
  ['completed', DONE, { kind: 'completed' }],
  ['syncing', { trackStatus: 'running' }, { kind: 'running' }],
])('a run that went on elsewhere, %s here, is where the server has it: %j', (status, progress, expected) => {
  const local = { status, stageId: 'a', isHandedOver: true }
  const found = resolveMyStageStatus({ stageId: 'a', progress: { ...EMPTY_STAGE_PROGRESS, ...progress }, local })
  expect(found).toMatchObject(expected)
})

test('stages that need no attention go to the end', () => {
  expect(stageFoldReason('finished', 'rerun')).toBeNull()
  expect(stageFoldReason('finished', 'not_started')).toBe('ended')
  // The user's own completion is named before the cancelling of the stage.
  expect(stageFoldReason('cancelled', 'completed')).toBe('completed')
  // Capitals sort before 'a', so A and C are folded. Both groups keep their own order: b, d, then
  // A, C.
  expect(sortFoldedLast(['A', 'b', 'C', 'd'], (name) => name < 'a').join('')).toBe('bdAC')
})

test('times of a stage are cut to the second, penalties are rounded', () => {
  // 3725.9 is cut to 3725 seconds, which is 1:02:05. A negative time gives null, like a missing
  // one.
  expect([null, -1, 0, 61, 3600, 3725.9].map(formatElapsed)).toEqual([null, null, '0:00', '1:01', '1:00:00', '1:02:05'])
  // The same 3725.9 is rounded here, to 3726 seconds or 1:02:06.
  expect([null, 59.6, 3725.9].map(formatCompletionElapsed)).toEqual([null, '0:01:00', '1:02:06'])
  // Null and exactly 0 give a dash, while 0.4 is a penalty that rounds to 0:00.
  expect([null, 0, 0.4, 59.6, 600, 3600].map(formatPenaltyDuration)).toEqual([
    '—',
    '—',
    '0:00',
    '1:00',
    '10:00',
    '1:00:00',
  ])
})

test('the end of a stage in figures', () => {
  // A finished run with nothing left to send; the cases below change one or a few fields of it.
  const run = {
    status: 'completed' as ExecutionStatus,
    elapsedS: null,
    totalM: 19_260,
    validatedWaypoints: 12,
    totalWaypoints: 12,
    pendingPoints: 0,
    pendingNodes: 0,
  }
  expect(summarizeCompletion(run)).toEqual({
    elapsed: '—',
    distance: '19.3 km',
    waypoints: '已过 12 / 应过 12',
    allWaypoints: true,
    data: { state: 'synced' },
  })
  // A negative distance is shown as zero, and a stage without waypoints doesn't count as having
  // them all. A failed sync is 'pending' even when both counts are 0.
  expect(summarizeCompletion({ ...run, status: 'sync_failed', totalWaypoints: 0, totalM: -5 })).toMatchObject({
    elapsed: '上传后显示',
    distance: '0.0 km',
    waypoints: '本段没有航点',
    allWaypoints: false,
    data: { state: 'pending', points: 0, nodes: 0 },
  })
  // While syncing, the state wins over the three points that still wait.
  expect(summarizeCompletion({ ...run, status: 'syncing', pendingPoints: 3 }).data).toEqual({ state: 'syncing' })
  expect(summarizeCompletion({ ...run, refused: '有 1 条' }).data).toEqual({ state: 'refused', text: '有 1 条' })
  expect(summarizeCompletion({ ...run, pendingNodes: 2 }).data).toEqual({ state: 'pending', points: 0, nodes: 2 })
})
