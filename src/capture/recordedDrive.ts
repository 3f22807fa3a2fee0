import { useIngestionStore } from './ingestionStore'

/** Whether a drive is being recorded: a reload of the app would tear a hole into its track. */
export const isDriveRecorded = (): boolean => useIngestionStore.getState().sourceStatus.started
