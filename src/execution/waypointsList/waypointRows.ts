/*
 * Works out what the waypoint list shows. First the run is chosen whose passes count, then its
 * passes, the server's and the current box give each waypoint a status, and the summary counts
 * those. The functions keep no state and leave their input as it is.
 */
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { type ExecutionState, isExecutionActive } from '../executionState'
import { buildWaypointOrdinals, getWaypointCode, waypointItemKey } from '../roadbook/waypoints'

/** The run whose passes are shown. */
export interface DisplayedPasses {
  passedItemIds: string[]
  currentIndex: number
  /** Null for the current run. */
  trackId: string | null
}

/** The run at hand; between two runs the last one, when it was driven by the same roadbook. */
export function resolveDisplayedPasses(shown: {
  execution: ExecutionState
  roadbookVersionId: string | null
}): DisplayedPasses {
  const { status, passedItemIds, progress, lastCompletedRun: last } = shown.execution
  // As soon as the present state holds a pass of its own, the last run no longer stands in for it.
  const isLast = !isExecutionActive(status) && passedItemIds.length === 0
  // Passes name boxes of one roadbook version, so a last run with another version is not shown.
  if (isLast && last && last.context.roadbookVersionId === shown.roadbookVersionId) {
    // The further of the two indexes counts, so a progress at 0 doesn't turn the missed waypoints
    // of a run that got to 15 back into pending ones.
    return {
      passedItemIds: last.passedItemIds,
      currentIndex: Math.max(progress.currentIndex, last.currentIndex),
      trackId: last.context.trackId,
    }
  }
  return { passedItemIds, currentIndex: progress.currentIndex, trackId: null }
}

export interface WaypointRow {
  ordinal: number
  /** The box's place in the roadbook. */
  index: number
  item: RoadbookItem
  code: string | null
  status: 'validated' | 'missed' | 'pending'
  /**
   * Null exactly where the status isn't `validated`.
   */
  confirmedBy: 'device' | 'server' | null
  /** The direction arrow points there. */
  isTarget: boolean
}

export function buildWaypointRows(run: {
  items: RoadbookItem[]
  passedItemIds: string[]
  serverPassedItemIds: string[]
  currentIndex: number
}): WaypointRow[] {
  const ordinals = buildWaypointOrdinals(run.items)
  const rows = run.items.flatMap((item, index): WaypointRow[] => {
    const ordinal = ordinals.get(item.seqNo)
    // Boxes without an ordinal are no waypoints and give no row, though they still count in
    // `index`, which is compared with `currentIndex`.
    if (ordinal === undefined) return []
    const key = waypointItemKey(item)
    const onServer = run.serverPassedItemIds.includes(key) ? 'server' : null
    // The device goes before the server where both know the pass.
    const confirmedBy = run.passedItemIds.includes(key) ? 'device' : onServer
    // A pass from either side wins over the position. The comparison is strict: the box at
    // `currentIndex` is still pending.
    const status = confirmedBy ? 'validated' : index < run.currentIndex ? 'missed' : 'pending'
    const code = getWaypointCode(item)?.toUpperCase() ?? null
    return [{ ordinal, index, item, code, status, confirmedBy, isTarget: false }]
  })
  // The first pending row in roadbook order, if there is one. It is compared by identity below, so
  // at most one row is marked.
  const target = rows.find(({ status }) => status === 'pending')
  return rows.map((row) => (row === target ? { ...row, isTarget: true } : row))
}

export function summarizeWaypoints(rows: WaypointRow[]) {
  const count = (status: WaypointRow['status']) => rows.filter((row) => row.status === status).length
  return { total: rows.length, validated: count('validated'), missed: count('missed'), pending: count('pending') }
}
