import { useIngestionStore } from './ingestionStore'
import { ingestionRuntime } from './track/ingestionRuntime'
import { phaseOfLiveTrack, runOfLiveTrack } from './track/trackBinding'

/**
 * Whether a drive is being recorded: a reload of the app would tear a hole into its track. Also while the location is
 * switched off, since the source takes up again by itself.
 */
export const isDriveRecorded = (): boolean => ingestionRuntime.currentSource !== null

/** Whether another event or stage would end the track: a stage run keeps its own, whatever is selected. */
export const doesSelectionEndDrive = (): boolean => isDriveRecorded() && runOfLiveTrack() === null

/** The roadbook version for whose start a check has begun the track; null for one that is driven, or was. */
export const versionAwaitingStart = (): string | null => ingestionRuntime.track.awaitsStartOf

/**
 * Whether the track can be left without a word: it was only begun to see whether the phone is fit. Where it goes on with
 * another phone's run, that one has stopped, and the car is on the stage.
 */
export const isTryOut = (): boolean =>
  phaseOfLiveTrack() === 'checked' && ingestionRuntime.track.continuesTrackId === null

/** The roadbook version that a stage is being driven by; null when it isn't driven now. */
export function drivenRoadbookVersion(stageId: string): string | null {
  const run = runOfLiveTrack()
  return run?.isDriven && run.stageId === stageId ? run.roadbookVersionId : null
}

/** Goes on recording a stage that was stopped for a sign-out which then failed: the car is still on it. */
export function resumeStage(): void {
  if (phaseOfLiveTrack() === 'driven') void useIngestionStore.getState().resumeCollecting()
}

/** Ends the recording at once and keeps its track; resolves when the last points were sent, or couldn't be. */
export const stopRecording = (): Promise<void> => useIngestionStore.getState().stop()
