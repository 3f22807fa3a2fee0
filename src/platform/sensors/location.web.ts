import { phoneNow as now } from '../clock'
import { desk } from '../desk'
import type { CompassReading, LocationProviders, LocationReading, PositionPace } from './location'
import { atPace } from './positionPace'

// The browser's own location service, or the simulated drive when the app runs on the desk.

const toReading = ({ coords, timestamp }: GeolocationPosition): LocationReading => ({
  coords: {
    latitude: coords.latitude,
    longitude: coords.longitude,
    altitude: coords.altitude,
    accuracy: coords.accuracy,
    altitudeAccuracy: coords.altitudeAccuracy,
    // A browser that stands still gives no number.
    heading: Number.isNaN(coords.heading) ? null : coords.heading,
    speed: coords.speed,
  },
  timestamp,
})

const available = desk !== null || 'geolocation' in navigator

export const locationServicesEnabled = async (): Promise<boolean> => available

export const locationProviders = async (): Promise<LocationProviders> => ({ available })

/** A browser has no such dialog. */
export const turnLocationOn = async (): Promise<void> => {}

/** The browser's own watches that are running. */
const watches = new Set<{ begin: () => void; end: () => void }>()

export async function watchPosition(
  onPosition: (position: LocationReading) => void,
  onError: (reason: string) => void,
  pace: PositionPace = {},
): Promise<() => void> {
  const listener = atPace(pace, onPosition)
  if (desk) return desk.watch(listener)
  let id = 0
  const watch = {
    begin() {
      id = navigator.geolocation.watchPosition(
        (position) => listener(toReading(position)),
        (error) => onError(error.message),
        { enableHighAccuracy: pace.accuracy !== 'balanced' },
      )
    },
    end: () => navigator.geolocation.clearWatch(id),
  }
  watch.begin()
  watches.add(watch)
  return () => {
    watches.delete(watch)
    watch.end()
  }
}

/** As long as a watch is running, who asks waits for the next change as well. When all begin anew, the answer comes. */
function wakeLocation(): void {
  for (const { end } of watches) end()
  for (const { begin } of watches) begin()
}

/** A browser keeps no past position apart from what it gives at once. */
export const lastKnownPosition = async (_limits: unknown): Promise<LocationReading | null> => desk?.last() ?? null

/** The browser promises that what it gives is no older, also where it bears the time at which somebody last moved. */
const OLDEST_CURRENT_MS = 5000

export function currentPosition(): Promise<LocationReading> {
  if (desk) {
    const simulated = desk.last()
    return simulated ? Promise.resolve(simulated) : Promise.reject(new Error('The phone has no position.'))
  }
  wakeLocation()
  return new Promise((resolve, reject) => {
    navigator.geolocation.getCurrentPosition(
      (position) => {
        const reading = toReading(position)
        resolve({ ...reading, timestamp: Math.max(reading.timestamp, now() - OLDEST_CURRENT_MS) })
      },
      (error) => reject(new Error(error.message)),
      { maximumAge: OLDEST_CURRENT_MS },
    )
  })
}

const DESK_COMPASS_MS = 200

/** Phones tell a browser where they point; other devices never call. */
export async function watchCompass(onReading: (reading: CompassReading) => void): Promise<() => void> {
  const tell = (magHeading: number) => onReading({ trueHeading: -1, magHeading })
  if (desk) {
    const { sensors } = desk
    const timer = setInterval(() => tell(sensors().headingDeg), DESK_COMPASS_MS)
    return () => clearInterval(timer)
  }
  // The angle is counted against the clock.
  const onTurn = ({ alpha }: DeviceOrientationEvent) => alpha !== null && tell((360 - alpha) % 360)
  window.addEventListener('deviceorientationabsolute', onTurn)
  return () => window.removeEventListener('deviceorientationabsolute', onTurn)
}
