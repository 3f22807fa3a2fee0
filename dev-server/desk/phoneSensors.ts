import type { Drive } from './drive'
import { altitudeAt } from './receiver'

/** What the phone feels, mounted upright in the car; the app's src/platform/desk.ts describes the record. */
export interface PhoneSensors {
  battery: { level: number; charging: boolean }
  headingDeg: number
  pressureHpa: number
  acceleration: { x: number; y: number; z: number }
}

const SEA_LEVEL_HPA = 1013.25
/** How far the tracks lean to a side, in radians. */
const LEAN = 0.07
const RADIANS = Math.PI / 180

export function feel(drive: Drive, battery: PhoneSensors['battery']): PhoneSensors {
  const { metres } = drive
  const rise = Math.atan(altitudeAt(metres + 1) - altitudeAt(metres))
  const lean = LEAN * Math.sin(metres / 60)
  return {
    battery,
    // A compass in a car is never quite right.
    headingDeg: (drive.here().heading + 4 * Math.sin(metres * RADIANS) + 360) % 360,
    pressureHpa: SEA_LEVEL_HPA * (1 - altitudeAt(metres) / 44_330) ** 5.255,
    acceleration: { x: Math.sin(lean), y: -Math.cos(lean) * Math.cos(rise), z: Math.sin(rise) },
  }
}
