/*
 * Checks how passes, the current box and the server's answer become row states, and which run is
 * shown when none is active. Sixteen boxes with four waypoints among them serve as the roadbook.
 */
import { expect, test } from 'vitest'
import { box } from '../../../test/roadbookBoxes'
import { createInitialExecutionState, type ExecutionState } from '../executionState'
import { buildWaypointRows, resolveDisplayedPasses, summarizeWaypoints } from './waypointRows'

const waypoints = [3, 7, 10, 14]
/**
 * The id is 100 plus the index, so the passed key '103' is the waypoint at index 3.
 */
const items = Array.from({ length: 16 }, (_, index) =>
  box({ id: 100 + index, seqNo: index + 1, openrallyType: waypoints.includes(index) ? 'wpc' : null }),
)

test('each waypoint is validated, confirmed by the server, missed or still to come', () => {
  // With the current index at 10, box 3 is passed, 7 lies behind unpassed and is missed, 10 itself
  // is still pending and becomes the target, and 14 stays pending.
  const run = { items, passedItemIds: ['103'], currentIndex: 10 }
  const rows = buildWaypointRows({ ...run, serverPassedItemIds: [] })
  expect(rows.map(({ status, isTarget }) => (isTarget ? 'target' : status))).toEqual([
    'validated',
    'missed',
    'target',
    'pending',
  ])
  expect(summarizeWaypoints(rows)).toEqual({ total: 4, validated: 1, missed: 1, pending: 2 })
  // '103' is known to both sides and stays with the device; '107' turns from missed to validated
  // by the server alone.
  const confirmed = buildWaypointRows({ ...run, serverPassedItemIds: ['107', '103'] })
  expect(confirmed.map(({ confirmedBy }) => confirmedBy)).toEqual(['device', 'server', null, null])
})

test('between two runs of one roadbook the last one is shown', () => {
  const context = { roadbookVersionId: 'v2', trackId: 'track-old' } as NonNullable<ExecutionState['context']>
  const execution: ExecutionState = {
    ...createInitialExecutionState(0),
    lastCompletedRun: { context, passedItemIds: ['103'], currentIndex: 15, completedAt: 0 },
  }
  const last = { passedItemIds: ['103'], currentIndex: 15, trackId: 'track-old' }
  const own = { passedItemIds: [], currentIndex: 0, trackId: null }
  expect(resolveDisplayedPasses({ execution, roadbookVersionId: 'v2' })).toEqual(last)
  expect(resolveDisplayedPasses({ execution, roadbookVersionId: 'v3' })).toEqual(own)
  // An active run shows its own passes, even while it has none yet.
  expect(resolveDisplayedPasses({ execution: { ...execution, status: 'running' }, roadbookVersionId: 'v2' })).toEqual(
    own,
  )
})
