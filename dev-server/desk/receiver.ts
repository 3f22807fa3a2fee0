import type { Drive } from './drive'

/** A fix as the app gets it; the same record as `LocationReading` in the app's src/platform/sensors/location.ts. */
export interface Fix {
  coords: {
    latitude: number
    longitude: number
    altitude: number
    accuracy: number
    altitudeAccuracy: number
    /** Unknown while the car stands. */
    heading: number | null
    speed: number
  }
  /** The satellites' time, however fast the drive runs. */
  timestamp: number
}

const FIXES_KEPT = 50_000
const METRES_PER_DEGREE = 111_320

const CLEAR = { accuracy: 3.5, drift: 0.25 }
const NOISY = { accuracy: 16, drift: 5 }

/** The height of the ground, in metres above the sea. */
export const altitudeAt = (metres: number): number => 1120 + 40 * Math.sin(metres / 900) + 12 * Math.sin(metres / 210)

/** The phone's GPS receiver: it delivers where the car is, as often and as well as it is told to. */
export class Receiver {
  /** How much faster than real time the car drives. Its speed stays that of the car. */
  pace = 1
  signal = true
  noisy = false
  /** How far the phone's clock, which is this page's, is ahead of the satellites. */
  clockAheadMs = 0
  readonly log: Fix[] = []
  private readonly listeners = new Set<(fix: Fix) => void>()
  private fixesPerSecond = 1
  private timer: ReturnType<typeof setInterval> | undefined
  private lastMoved = performance.now()
  private offset = { north: 0, east: 0 }

  constructor(readonly drive: Drive) {
    this.setRate(1)
  }

  get rate(): number {
    return this.fixesPerSecond
  }

  setRate(fixesPerSecond: number): void {
    this.fixesPerSecond = fixesPerSecond
    clearInterval(this.timer)
    this.timer = setInterval(() => this.deliver(), 1000 / fixesPerSecond)
  }

  watch(listener: (fix: Fix) => void): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  /** Whether anybody takes the fixes. */
  get isHeard(): boolean {
    return this.listeners.size > 0
  }

  last(): Fix | null {
    return this.log.at(-1) ?? null
  }

  /** Brings the car to where it is by now. */
  catchUp(): void {
    const now = performance.now()
    this.drive.advance(((now - this.lastMoved) / 1000) * this.pace)
    this.lastMoved = now
  }

  /** The phone feels at once where the car is. */
  deliver(): void {
    this.catchUp()
    if (!this.signal) return
    const { latitude, longitude, heading } = this.drive.here()
    const { speed, metres } = this.drive
    const { accuracy, drift } = this.noisy ? NOISY : CLEAR
    // Errors of a receiver wander, they don't jump to and fro.
    const wander = (value: number) => value * 0.85 + (Math.random() + Math.random() - 1) * drift
    this.offset = { north: wander(this.offset.north), east: wander(this.offset.east) }
    const fix: Fix = {
      coords: {
        latitude: latitude + this.offset.north / METRES_PER_DEGREE,
        longitude: longitude + this.offset.east / (METRES_PER_DEGREE * Math.cos((latitude * Math.PI) / 180)),
        altitude: altitudeAt(metres),
        accuracy: accuracy * (0.9 + Math.random() * 0.2),
        altitudeAccuracy: accuracy * 1.6,
        heading: speed > 0.5 ? heading : null,
        speed,
      },
      timestamp: Date.now() - this.clockAheadMs,
    }
    this.log.push(fix)
    if (this.log.length > FIXES_KEPT) this.log.shift()
    for (const listener of [...this.listeners]) listener(fix)
  }
}
