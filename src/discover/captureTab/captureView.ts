import { useIngestionStore } from '@/capture/ingestionStore'
import { askBeforeNewTrack } from '@/capture/recordingDialogs'
import { formatTime } from './captureLabels'

/** Recording also counts while the source says so and no point has come yet. */
export const useIsRecording = (): boolean =>
  useIngestionStore(({ runtimeState, sourceStatus }) => runtimeState === 'running' || sourceStatus.started)

/** How the current track gets its points; a log stays until another mode is chosen. */
export const useShownMode = () =>
  useIngestionStore(({ sourceStatus, sourceMode }) =>
    sourceStatus.connectionHint === 'gps-log-file' ? 'gps_log_file' : sourceMode,
  )

/** Where the current track is sent to. */
export const useUploadAddress = (): string =>
  useIngestionStore(
    ({ apiBaseUrl, ingestPathTemplate, trackId }) =>
      apiBaseUrl + ingestPathTemplate.replace('{track_id}', trackId || '{track_id}'),
  )

/** The last position with its time; null without one. */
export const useLastPosition = (): string | null =>
  useIngestionStore(
    ({ lastPoint: point }) =>
      point && `${point.lat.toFixed(6)}, ${point.lng.toFixed(6)} · ${formatTime(point.device_time)}`,
  )

/** What fails is in the store, and the screen shows it from there. */
export const ignoreFailure = (action: Promise<unknown>): void => {
  action.catch(() => {})
}

export const importLog = (): void =>
  askBeforeNewTrack({ effect: '导入日志会结束这条轨迹，并停止记录。', button: '结束并导入' }, () =>
    ignoreFailure(useIngestionStore.getState().importGpsLogTrack()),
  )
