import { captureState } from './captureState'
import { ingestionRuntime } from './ingestionRuntime'

interface TrackBinding {
  /** The driver, also when nobody is signed in any more. */
  userId: string | null
  eventId: string | null
  stageId: string | null
  roadbookVersionId: string | null
}

/** Whose the live track is, and what it is driven for. After a restart it knows its stage before the context does. */
export function trackBinding(): TrackBinding {
  const state = captureState.getState()
  const { restoredStage } = ingestionRuntime.track
  const stage = { stageId: state.activeStageId, roadbookVersionId: state.activeRoadbookVersionId }
  return {
    userId: state.activeUserId ?? ingestionRuntime.ownerId,
    eventId: state.activeEventId,
    ...(state.activeStageId || !restoredStage ? stage : restoredStage),
  }
}
