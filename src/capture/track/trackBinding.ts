import type { Phase } from '../whoseRun'
import { captureState } from './captureState'
import { ingestionRuntime, type StageRun } from './ingestionRuntime'

/** The stage run that the live track is driven for; null for a free recording. */
export function runOfLiveTrack(): StageRun | null {
  const { stageRun } = ingestionRuntime
  return stageRun && stageRun.trackId === captureState.getState().trackId ? stageRun : null
}

/** What the live track is to a run. */
export function phaseOfLiveTrack(): Phase {
  const run = runOfLiveTrack()
  if (run) return run.isDriven ? 'driven' : 'over'
  return ingestionRuntime.track.awaitsStartOf === null ? 'free' : 'checked'
}

/**
 * The server may have given the run to another phone before its start here, and has yet to say so. What belongs to the run
 * stays on this phone until then: it may have to go on under another track.
 */
export const isRunUnconfirmed = (): boolean => phaseOfLiveTrack() === 'driven' && !ingestionRuntime.track.isConfirmed

/** Whose the live track is, and what it is driven for. After a restart it knows its stage before the context does. */
export function trackBinding() {
  const state = captureState.getState()
  // The driver, also when nobody is signed in any more.
  const userId = state.activeUserId ?? ingestionRuntime.ownerId
  const run = runOfLiveTrack()
  if (run) return { userId, eventId: run.eventId, stageId: run.stageId, roadbookVersionId: run.roadbookVersionId }
  const { restoredStage } = ingestionRuntime.track
  const stage = { stageId: state.activeStageId, roadbookVersionId: state.activeRoadbookVersionId }
  return { userId, eventId: state.activeEventId, ...(state.activeStageId || !restoredStage ? stage : restoredStage) }
}
