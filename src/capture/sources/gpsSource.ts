import type { SourcePoint } from '../trackPoint'

/**
 * Where a track's positions come from, as the server knows it. `gps_connector_mock` is the phone's own GPS: the name is
 * older than the feature, nothing about its positions is made up. `nmea_direct` is an outside receiver.
 */
export type SourceMode = 'gps_connector_mock' | 'nmea_direct'

export type SourceState = 'idle' | 'starting' | 'running' | 'stopped' | 'unsupported' | 'error'

export type ConnectionHint = 'system-location' | 'awaiting-native-module' | 'native-stream' | 'gps-log-file'

/** The status of a mode whose source has not been started. */
export const buildStatus = (mode: SourceMode) => ({
  mode,
  state: 'idle' as SourceState,
  started: false,
  /** "gps", "gps_mock", "native-bridge", or "location-service" before the first point. */
  providerHint: mode === 'nmea_direct' ? 'native-bridge' : 'location-service',
  connectionHint: (mode === 'nmea_direct' ? 'awaiting-native-module' : 'system-location') as ConnectionHint,
  lastError: null as string | null,
})

/** Replaced as a whole at every change. */
export type SourceStatus = ReturnType<typeof buildStatus> & {
  /** The driver has to allow the location before the source can start. */
  needsPermission?: boolean
  /** `device_time` of the last point; absent until one came. */
  lastPointTime?: number
}

export interface GpsSource {
  readonly mode: SourceMode
  start(): Promise<void>
  /** Releases everything that `start` acquired. */
  stop(): Promise<void>
  getStatus(): Promise<SourceStatus>
  /** Whether a start would ask the user for nothing. */
  startsQuietly?(): Promise<boolean>
  subscribe(listener: (point: SourcePoint) => void): () => void
}
