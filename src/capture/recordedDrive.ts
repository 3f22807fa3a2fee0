import { useIngestionStore } from './ingestionStore'

/** Whether a drive is being recorded: a reload of the app would tear a hole into its track. */
export const isDriveRecorded = (): boolean => useIngestionStore.getState().sourceStatus.started

/** Ends the recording at once and keeps its track; resolves when the last points were sent, or couldn't be. */
export const stopRecording = (): Promise<void> => useIngestionStore.getState().stop()
