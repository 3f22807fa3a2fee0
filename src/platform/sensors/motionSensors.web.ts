/*
 * Gives acceleration and pressure in a browser. On the desk a timer reads both from the simulated
 * sensors; elsewhere acceleration comes from the page's motion events, and pressure has no source.
 */
import { desk } from '../desk'
import type { Acceleration } from './motionSensors'

const GRAVITY = 9.80665
/** A device without the sensor knows the event all the same, and is silent or sends empty ones. */
const FIRST_READING_MS = 500

function every(intervalMs: number, tell: () => void): () => void {
  const timer = setInterval(tell, intervalMs)
  return () => clearInterval(timer)
}

export function watchAcceleration(
  intervalMs: number,
  onReading: (reading: Acceleration) => void,
): Promise<(() => void) | null> {
  if (desk) {
    const { sensors } = desk
    return Promise.resolve(every(intervalMs, () => onReading(sensors().acceleration)))
  }
  return new Promise((resolve) => {
    // Lets the first reading through, whatever its time stamp is.
    let last = Number.NEGATIVE_INFINITY
    const stop = () => window.removeEventListener('devicemotion', onMotion)
    // The promise stays open until a full reading comes; after 500 ms without one it gives null.
    const silent = setTimeout(() => {
      stop()
      resolve(null)
    }, FIRST_READING_MS)
    function onMotion({ accelerationIncludingGravity: felt, timeStamp }: DeviceMotionEvent) {
      // Empty events leave before the timer is cleared, so they don't pass for a sensor.
      if (typeof felt?.x !== 'number' || typeof felt.y !== 'number' || typeof felt.z !== 'number') return
      clearTimeout(silent)
      // Only the first call settles the promise; later ones do nothing.
      resolve(stop)
      if (timeStamp - last < intervalMs) return
      last = timeStamp
      onReading({ x: felt.x / GRAVITY, y: felt.y / GRAVITY, z: felt.z / GRAVITY })
    }
    window.addEventListener('devicemotion', onMotion)
  })
}

/** Browsers know no barometer. */
export async function watchPressure(
  intervalMs: number,
  onReading: (pressureHpa: number) => void,
): Promise<(() => void) | null> {
  if (!desk) return null
  const { sensors } = desk
  return every(intervalMs, () => onReading(sensors().pressureHpa))
}
