import type { NormalizedPoint } from '@/capture/trackPoint'
import { Drive } from '../dev-server/desk/drive'

const METRES_PER_DEGREE = 111_320
/** How long an error of a real receiver takes to become another one. */
const WANDER_S = 30

interface DriveOptions {
  fixesPerSecond: number
  /** The usual error to each side. */
  errorM?: number
  startAt?: number
  seed?: number
}

/** The same numbers each time. */
export function randomNumbers(seed: number): () => number {
  let state = seed
  return () => {
    state = (state * 16_807) % 2_147_483_647
    return state / 2_147_483_647
  }
}

/** An error that wanders: each step keeps most of the last one. */
function wanderingError(errorM: number, stepS: number, random: () => number): () => number {
  const kept = Math.exp(-stepS / WANDER_S)
  // Three evenly spread numbers together are nearly normal, with a variance of a quarter.
  const push = () => 2 * (random() + random() + random() - 1.5)
  let error = errorM * push()
  return () => {
    error = kept * error + errorM * Math.sqrt(1 - kept * kept) * push()
    return error
  }
}

/** A car's whole way along a route, as its receiver sees it. */
export function driveAlong(route: [number, number][], options: DriveOptions) {
  const { fixesPerSecond, errorM = 0, startAt = Date.UTC(2026, 4, 1, 2), seed = 5 } = options
  const drive = new Drive(route)
  const random = randomNumbers(seed)
  const north = wanderingError(errorM, 1 / fixesPerSecond, random)
  const east = wanderingError(errorM, 1 / fixesPerSecond, random)
  drive.running = true
  const points: NormalizedPoint[] = []
  // Two seconds at the start and ten at the finish.
  for (let after = 0, index = 0; after < 10 * fixesPerSecond; index += 1) {
    if (index > 2 * fixesPerSecond) drive.advance(1 / fixesPerSecond)
    if (drive.finished) after += 1
    const { latitude, longitude, heading } = drive.here()
    points.push({
      sequence_no: index + 1,
      device_time: startAt + Math.round((index * 1000) / fixesPerSecond),
      lat: latitude + north() / METRES_PER_DEGREE,
      lng: longitude + east() / (METRES_PER_DEGREE * Math.cos((latitude * Math.PI) / 180)),
      speed: drive.speed,
      bearing: heading,
      accuracy: 4,
      provider: 'gps',
      source: 'system_location',
    })
  }
  return points
}
