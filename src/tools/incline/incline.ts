import type { Acceleration } from '@/platform/sensors/motionSensors'

// Tilt from what the phone feels of gravity, and altitude from the pressure of the air.

export const STANDARD_SEA_LEVEL_HPA = 1013.25

const SMOOTHING = 0.15
const SCALE_M = 44_330
const EXPONENT = 5.255

export interface InclineAngles {
  /** Positive with the right side lower. */
  rollDeg: number
  /** Positive with the nose higher. */
  pitchDeg: number
}

const degrees = (radians: number) => (radians * 180) / Math.PI

/** Brings an angle between -180, which is left out, and 180. */
const wrapped = (deg: number) => (deg > 180 ? deg - 360 : deg <= -180 ? deg + 360 : deg)

/** The tilt against the level that was set, or against a phone that stands upright, either way up. */
export function inclineAngles(sample: Acceleration, zero: Acceleration | null): InclineAngles {
  const sign = (zero ?? sample).y > 0 ? -1 : 1
  const angle = (axis: 'x' | 'z', { y, ...felt }: Acceleration) => degrees(Math.atan2(sign * felt[axis], -sign * y))
  const against = (axis: 'x' | 'z') => wrapped(angle(axis, sample) - (zero ? angle(axis, zero) : 0))
  return { rollDeg: against('x'), pitchDeg: against('z') }
}

export function smooth(previous: Acceleration | null, sample: Acceleration, k = SMOOTHING): Acceleration {
  if (!previous) return sample
  const { x, y, z } = previous
  return { x: x + k * (sample.x - x), y: y + k * (sample.y - y), z: z + k * (sample.z - z) }
}

export const pressureAltitudeM = (pressureHpa: number, seaLevelHpa: number): number =>
  SCALE_M * (1 - (pressureHpa / seaLevelHpa) ** (1 / EXPONENT))

/** The pressure at sea level under which the present one belongs to this altitude. */
export const seaLevelPressureHpa = (pressureHpa: number, altitudeM: number): number =>
  pressureHpa / (1 - altitudeM / SCALE_M) ** EXPONENT
