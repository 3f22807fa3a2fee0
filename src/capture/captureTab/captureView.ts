import { useIngestionStore } from '../ingestionStore'

/** Recording also counts while the source says so and no point has come yet. */
export const useIsRecording = (): boolean =>
  useIngestionStore(({ runtimeState, sourceStatus }) => runtimeState === 'running' || sourceStatus.started)

/** How the current track gets its points; a log stays until another mode is chosen. */
export const useShownMode = () =>
  useIngestionStore(({ sourceStatus, sourceMode }) =>
    sourceStatus.connectionHint === 'gps-log-file' ? 'gps_log_file' : sourceMode,
  )

/** What fails is in the store, and the screen shows it from there. */
export const ignoreFailure = (action: Promise<unknown>): void => {
  action.catch(() => {})
}
