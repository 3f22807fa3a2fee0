import { useIngestionStore } from '@/capture/ingestionStore'
import { askBeforeNewTrack } from '@/capture/recordingDialogs'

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

export const importLog = (): void =>
  askBeforeNewTrack({ effect: '导入日志会结束这条轨迹，并停止记录。', button: '结束并导入' }, () =>
    ignoreFailure(useIngestionStore.getState().importGpsLogTrack()),
  )
