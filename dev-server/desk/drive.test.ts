/*
 * Two runs over the real stage route check the car's motion, with time passed in by advance and no
 * clock. The first keeps a sample for each second and compares neighbours; the second follows one
 * car from waiting place to waiting place.
 */
import { expect, test } from 'vitest'
import { STAGE_ROUTE } from '../events/stageRoute'
import { Drive } from './drive'

test('drives the whole stage smoothly: slower in bends, no jumps, and stops at its end', () => {
  const drive = new Drive(STAGE_ROUTE)
  drive.running = true
  const seconds = [{ metres: 0, speed: 0, heading: drive.here().heading }]
  while (!drive.finished && seconds.length < 3000) {
    drive.advance(1)
    seconds.push({ metres: drive.metres, speed: drive.speed, heading: drive.here().heading })
  }
  expect(drive.finished && drive.speed === 0).toBe(true)
  const under = seconds.slice(20, -20)
  expect(Math.min(...under.map((one) => one.speed))).toBeLessThan(13)
  expect(Math.max(...under.map((one) => one.speed))).toBeGreaterThan(20)
  for (const [index, now] of seconds.slice(1, -1).entries()) {
    // The slice starts one sample later, so the same index in the full list is the second before.
    const before = seconds[index] ?? now
    expect(Math.abs(now.speed - before.speed)).toBeLessThan(5)
    // Way against mean speed: from 10 to 12 m/s is 11 m.
    expect(Math.abs(now.metres - before.metres - (now.speed + before.speed) / 2)).toBeLessThan(1)
    // Across north, 359° to 1° gives −358, then 182, then 2.
    expect(Math.abs(((now.heading - before.heading + 540) % 360) - 180)).toBeLessThan(15)
  }
})

test('waits at a place until it is told to drive on, or the place is done', () => {
  const drive = new Drive(STAGE_ROUTE)
  const driveFor = (seconds: number) => {
    drive.advance(seconds)
    return Math.round(drive.metres / 10) * 10
  }
  drive.running = true
  drive.stops = [500, 900]
  expect([driveFor(120), drive.speed, drive.stop]).toEqual([500, 0, 500])
  drive.driveOn()
  expect([driveFor(120), drive.stop]).toEqual([900, 900])
  drive.stops = []
  expect(driveFor(60)).toBeGreaterThan(1200)
})
