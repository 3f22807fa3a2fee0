import { useIngestionStore } from '@/capture/ingestionStore'
import { trackBeganAt } from '@/capture/track/runTrack'
import { setApartFrom } from '@/capture/track/trackContext'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { currentAccessToken } from '@/session/signedInUser'
import { useExecutionStore } from '../executionStore'
import { totalDistanceM } from '../odometer'
import { fetchServerNodePasses } from '../passes/nodePassApi'
import { partFromTrack } from '../run/runActions'
import { resumePointFromPasses } from './handover'
import { useOtherRun } from './otherRun'

/** The boxes that the other run has passed; null when nobody can tell now. */
export async function passesOfOtherRun(trackId: string): Promise<string[] | null> {
  const { context } = useExecutionStore.getState().execution
  const accessToken = currentAccessToken()
  if (!context || !accessToken) return null
  return fetchServerNodePasses({ accessToken, trackId, roadbookVersionId: context.roadbookVersionId })
}

/** The clocks of two phones may differ. */
const CLOCKS_DIFFER_MS = 600_000

/**
 * What this phone has passed before the other one took over, which may know no more than its own part. A run that the
 * other one began later is another run.
 */
function ownPasses(otherTrackId: string): string[] {
  const { context, lastCompletedRun: last } = useExecutionStore.getState().execution
  const isSameStage =
    last?.context.stageId === context?.stageId && last?.context.roadbookVersionId === context?.roadbookVersionId
  if (!last?.isHandedOver || !isSameStage) return []
  return trackBeganAt(otherTrackId) < last.completedAt + CLOCKS_DIFFER_MS ? last.passedItemIds : []
}

/** Takes the waypoints and the distance of the run over that the driver goes on with; the server has them already. */
export function replayRun(otherTrackId: string, passedItemIds: readonly string[]): void {
  const { execution, odometer, markNodePassed, calibrateTotal, countFrom } = useExecutionStore.getState()
  const roadbook = useWorkbenchStore.getState().stageRoadbookCache[execution.context?.stageId ?? '']
  const passed = [...passedItemIds, ...ownPasses(otherTrackId)]
  const { marks, distanceM } = resumePointFromPasses(roadbook?.items ?? [], passed)
  // A driver who is on the way already began to count where the other phone has stopped.
  const drivenM = totalDistanceM(odometer)
  for (const { itemId, index } of marks) markNodePassed(itemId, index)
  if (distanceM > drivenM) calibrateTotal(distanceM + drivenM)
  // The other phone may have stopped long after its last waypoint: the next fixes tell how far the car is.
  if (distanceM >= drivenM) countFrom(marks.at(-1)?.index ?? 0)
}

/** The driver begins the stage anew on this phone. The other one's run is left as it is, and the points wait no longer. */
export function beginApart(): void {
  const { candidate } = useOtherRun.getState()
  if (!candidate) return
  setApartFrom(candidate.trackId)
  useOtherRun.setState({ answer: 'apart' })
  void useIngestionStore.getState().flushQueue()
}

/** Takes the other phone's run over for a driver who is on the way already. Resolves to whether it has worked. */
export async function goOnWithOtherRun(): Promise<boolean> {
  const { trackId, candidate } = useOtherRun.getState()
  if (!candidate) return false
  const passed = await passesOfOtherRun(candidate.trackId)
  const { trackId: liveTrackId, flushQueue } = useIngestionStore.getState()
  if (!passed || trackId !== liveTrackId) return false
  partFromTrack(candidate.trackId)
  useOtherRun.setState({ answer: 'settled', candidate: null })
  replayRun(candidate.trackId, passed)
  void flushQueue()
  return true
}
