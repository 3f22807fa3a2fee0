/*
 * Watches the phone's accelerometer and barometer. Both go through one helper that first asks
 * whether the sensor is there, then sets its pace and subscribes. The sensor package is loaded
 * only when a watch is asked for.
 */
import { type Acceleration, onScreen } from './accelerationReading'
import { screenRotation } from './screenRotation'

export type { Acceleration } from './accelerationReading'

interface Sensor<Reading> {
  isAvailableAsync(): Promise<boolean>
  setUpdateInterval(ms: number): void
  addListener(listener: (reading: Reading) => void): { remove(): void }
}

async function watch<R>(sensor: Sensor<R>, intervalMs: number, onReading: (reading: R) => void) {
  if (!(await sensor.isAvailableAsync())) return null
  // The pace is set on the sensor itself, not on the subscription.
  sensor.setUpdateInterval(intervalMs)
  const subscription = sensor.addListener(onReading)
  return () => subscription.remove()
}

// Each resolves to the function that ends the watch, or to null on a phone without the sensor.

export async function watchAcceleration(
  intervalMs: number,
  onReading: (reading: Acceleration) => void,
): Promise<(() => void) | null> {
  const { Accelerometer } = await import('expo-sensors')
  // The rotation is read anew for each reading, so a watch goes on correctly when the picture
  // turns.
  return watch(Accelerometer, intervalMs, (felt) => onReading(onScreen(screenRotation(), felt)))
}

export async function watchPressure(
  intervalMs: number,
  onReading: (pressureHpa: number) => void,
): Promise<(() => void) | null> {
  const { Barometer } = await import('expo-sensors')
  return watch(Barometer, intervalMs, ({ pressure }) => onReading(pressure))
}
