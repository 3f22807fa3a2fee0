import type { LocationReading } from './sensors/location'
import type { GnssEvent, NetworkTime } from './sensors/ranvikTime'

/** What the simulated phone feels; the desk makes it up from the drive. */
export interface DeskSensors {
  battery: { level: number; charging: boolean }
  /** Where the phone points, degrees from north. */
  headingDeg: number
  pressureHpa: number
  /** As `watchAcceleration` gives it. */
  acceleration: { x: number; y: number; z: number }
}

export interface Desk {
  watch(listener: (position: LocationReading) => void): () => void
  last(): LocationReading | null
  sensors(): DeskSensors
  /** The phone's satellite receiver by itself, past the system's location service. */
  watchSatellites(listener: (event: GnssEvent) => void): () => void
  networkTime(): NetworkTime
  /** An outside GPS receiver; its points are ready for a track. */
  receiver: { isOn(): boolean; watch(listener: (point: unknown) => void): () => void }
  /** The package id of the app store, null for a download. */
  installer(): string | null
  isOnline(): boolean
  /** Not by the mobile network, which costs money. */
  isOnWifi(): boolean
  onNetworkReturn(listener: () => void): () => void
  /** The person at the desk wants to see the capture tab, to which no control of the app leads. */
  onOpenCapture(listener: () => void): () => void
  /** The person at the desk wants to drive the demo stage at once. */
  onBeginStage(listener: () => void): () => void
}

/** Only browsers sit at a desk. */
export const desk: Desk | null = null
