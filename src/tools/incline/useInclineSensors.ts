import { useEffect, useState } from 'react'
import { type Acceleration, watchAcceleration, watchPressure } from '@/platform/sensors/motionSensors'
import { smooth } from './incline'

const TILT_MS = 50
/** A figure that changes more often can't be read. */
const SHOWN_MS = 200
const PRESSURE_MS = 1000

/** Runs a watch for as long as the page is there; null until it is known whether the phone has the sensor. */
function useSensor(watch: () => Promise<(() => void) | null>): boolean | null {
  const [isThere, setThere] = useState<boolean | null>(null)
  useEffect(() => {
    let isOver = false
    const watching = watch().catch(() => null)
    void watching.then((stop) => isOver || setThere(stop !== null))
    return () => {
      isOver = true
      void watching.then((stop) => stop?.())
    }
  }, [watch])
  return isThere
}

export function useInclineSensors() {
  const [tilt, setTilt] = useState<Acceleration | null>(null)
  const [pressureHpa, setPressure] = useState<number | null>(null)
  const [watches] = useState(() => ({
    async tilt() {
      let felt: Acceleration | null = null
      const stop = await watchAcceleration(TILT_MS, (reading) => {
        felt = smooth(felt, reading)
      })
      if (!stop) return null
      const timer = setInterval(() => setTilt(felt), SHOWN_MS)
      return () => {
        clearInterval(timer)
        stop()
      }
    },
    pressure: () => watchPressure(PRESSURE_MS, setPressure),
  }))
  return {
    tilt,
    pressureHpa,
    hasAccelerometer: useSensor(watches.tilt),
    hasBarometer: useSensor(watches.pressure),
  }
}
