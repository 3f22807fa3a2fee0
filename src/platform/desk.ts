import type { LocationReading } from './sensors/location'
import type { GnssEvent, NetworkTime } from './sensors/ranvikTime'

/** What the simulated phone feels; the desk makes it up from the drive. */
interface DeskSensors {
  battery: { level: number; charging: boolean }
  /** Where the phone points, degrees from north. */
  headingDeg: number
  pressureHpa: number
  /** As `watchAcceleration` gives it. */
  acceleration: { x: number; y: number; z: number }
}

/** What the app does for the person at the desk. */
interface DeskLead {
  /** Known once the user has agreed to the policies, which they are asked for. */
  isSignedIn(): Promise<boolean>
  /** Whether the signed-in user has a stage under way. */
  isDriving(): Promise<boolean>
  /** Ends the stage that is under way before its finish. */
  endRun(): Promise<void>
  /** Signs out whoever is there, and shows the sign-in page. False when they stay. */
  leadToSignIn(): Promise<boolean>
  /** Onto the demo stage without the ways to its start. Gives whether it is driven now. */
  beginStage(): Promise<boolean>
  /** To the page where the demo stage is started by the clock. Gives whether it came so far. */
  leadToStart(): Promise<boolean>
}

export interface DeskAccount {
  identity: string
  password: string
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
  /** The app can be led from now on. */
  connect(lead: () => Promise<DeskLead>): () => void
  /** The sign-in form takes an account that was chosen at the desk; it rejects when nobody is signed in after that. */
  onSignIn(signIn: (account: DeskAccount) => Promise<void>): () => void
}

/** Only browsers sit at a desk. */
export const desk: Desk | null = null
