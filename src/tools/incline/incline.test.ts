/*
 * Checks the tilt angles, the altitude formula against its inverse, and the smoothing, with small
 * hand-made samples.
 */
import { expect, test } from 'vitest'
import { inclineAngles, pressureAltitudeM, STANDARD_SEA_LEVEL_HPA, seaLevelPressureHpa, smooth } from './incline'

/**
 * Leans about 5° to the right, as atan(0.0872 / 0.9962) shows.
 */
const TILTED = { x: 0.0872, y: -0.9962, z: 0 }

test.each([
  ['upright', { x: 0, y: -1, z: 0 }, null, 0, 0],
  ['leaning right', { x: 0.5, y: -0.866, z: 0 }, null, 30, 0],
  ['upside down', { x: -0.5, y: 0.866, z: 0 }, null, 30, 0],
  ['as it was set', TILTED, TILTED, 0, 0],
  ['nose up from there', { x: 0.0872, y: -0.9, z: 0.3273 }, TILTED, 0.53, 19.98],
])('a phone %s', (_, sample, zero, roll, pitch) => {
  // In the last row the roll is 5.53° less the 5° of the zero, hence 0.53.
  const { rollDeg, pitchDeg } = inclineAngles(sample, zero)
  expect(rollDeg).toBeCloseTo(roll, 1)
  expect(pitchDeg).toBeCloseTo(pitch, 1)
})

test('the altitude comes back from its calibration', () => {
  expect(pressureAltitudeM(900, STANDARD_SEA_LEVEL_HPA)).toBeCloseTo(988.6, 1)
  const seaLevel = seaLevelPressureHpa(900, 1000)
  expect(seaLevel).toBeCloseTo(1014.65, 1)
  expect(pressureAltitudeM(900, seaLevel)).toBeCloseTo(1000, 6)
})

test('readings are smoothed', () => {
  const sample = { x: 1, y: 0, z: 0 }
  // With nothing to smooth against, the first sample itself is returned, hence `toBe`.
  expect(smooth(null, sample)).toBe(sample)
  expect(smooth({ x: 0, y: 0, z: 0 }, sample)).toEqual({ x: 0.15, y: 0, z: 0 })
})
