/*
 * Checks with bare numbers how fixes become track and distance, and what the counts say of a
 * finished journey. Positions run north from the equator in metres and times in milliseconds from
 * one fixed start, so expected distances can be read off the input. Fixes are folded through
 * acceptFix, which hands the journey on from one to the next. The later tests add pause, resume
 * and finish, and the difference between checked, unsent and ready.
 */
import { expect, test } from 'vitest'
import { isOvertaken, type TripFix } from '../location/tripFix'
import { acceptFix } from './acceptFix'
import { checkedKeys, fullySynced, pendingCounts, readyToFinish } from './journeyCounts'
import { createLocalJourney, finishJourney, type LocalCheckin, pauseJourney, resumeJourney } from './localJourney'

/**
 * One metre as degrees of latitude, a degree being about 111.32 km. With lng fixed at 0 the
 * distances stay simple differences.
 */
const M = 1 / 111_320
/**
 * Months count from 0 here, so this is the first of May.
 */
const T = Date.UTC(2026, 4, 1)

const fix = (metres: number, ms: number, changes: Partial<TripFix> = {}): TripFix => ({
  lat: metres * M,
  lng: 0,
  accuracyM: 5,
  headingDeg: null,
  speedMps: null,
  at: T + ms,
  arrivedAt: T + ms,
  isMock: false,
  ...changes,
})

const drive = (...fixes: TripFix[]) => {
  // The journey goes in and comes out as a value, so order matters: what a fix yields depends on
  // the lastFix the one before has left.
  const { walkedM, points, lastFix } = fixes.reduce(acceptFix, createLocalJourney('r', T))
  return [Math.round(walkedM), points.length, Math.round((lastFix?.lat ?? 0) / M)]
}

// Expected are metres walked, points recorded and where lastFix stands, after a first fix at 0 m.
// In the jump, 250 m is over the 200 m limit and adds nothing, but lastFix moves there, so 270 m
// adds 20.
test.each([
  ['too soon', [fix(30, 900)], [0, 1, 0]],
  ['standing', [fix(2, 2000)], [0, 1, 0]],
  ['standing for long', [fix(2, 6000)], [2, 2, 2]],
  ['a poor one is recorded, but not measured', [fix(30, 2000, { accuracyM: 80 })], [0, 2, 0]],
  ['of unknown accuracy', [fix(30, 2000, { accuracyM: null })], [30, 2, 30]],
  ['a jump, and on from there', [fix(250, 2000), fix(270, 4000)], [20, 3, 270]],
  ['by a clock that is 20 s ahead', [fix(30, 1000, { at: T + 21_000 }), fix(60, 2000)], [60, 3, 60]],
  ['after the phone was set back an hour', [fix(30, -3_600_000), fix(60, -3_599_000)], [60, 3, 60]],
])('a fix: %s', (_, fixes, expected) => {
  expect(drive(fix(0, 0), ...fixes)).toEqual(expected)
})

test('an hour at a viewpoint is no way, and is recorded all the same; who strolls on is measured', () => {
  // The 7 m to and fro stay under the 10 m within which a slow fix counts as wavering, and 720
  // steps of 5 s make the hour.
  const waver = (step: number) => fix(step % 2 ? 7 : 0, step * 5000, { speedMps: 0.1 })
  const stood = Array.from({ length: 720 }, (_, step) => waver(step)).reduce(acceptFix, createLocalJourney('r', T))
  expect([stood.walkedM, stood.points.length]).toEqual([0, 720])
  const stroll = (step: number) => fix(step * 2, 3_600_000 + step * 5000, { speedMps: 0.4 })
  const { walkedM } = Array.from({ length: 51 }, (_, step) => stroll(step)).reduce(acceptFix, stood)
  // At 0.4 m/s each 2 m step still looks like wavering, but it is measured from where the standing
  // began, so the way is added in stretches of some 10 m. Of the 100 m a last stretch may still be
  // open.
  expect(walkedM).toBeGreaterThan(90)
})

test('a fix from the future holds up the next ones for two seconds at most', () => {
  const ahead = fix(0, 0, { at: T + 3_600_000 })
  expect([isOvertaken(fix(5, 1000), ahead), isOvertaken(fix(5, 2000), ahead)]).toEqual([true, false])
})

test('a pause is no time of the journey, nor a way', () => {
  const paused = pauseJourney(acceptFix(createLocalJourney('r', T), fix(0, 0)), T + 1000)
  expect(acceptFix(paused, fix(50, 5000))).toBe(paused)
  const resumed = resumeJourney(paused, T + 61_000)
  // 100 m is below the jump limit, so 0 holds only if the fix from before the pause is no longer
  // measured from.
  expect(acceptFix(resumed, fix(100, 62_000))).toMatchObject({ walkedM: 0, pausedMs: 60_000 })
  const finished = finishJourney(paused, T + 31_000, { early: true, reason: null })
  // Finishing closes the open pause, from 1 s to 31 s, without adding a resume event.
  expect(finished).toMatchObject({ pausedMs: 30_000, pausedAt: null, events: [{ kind: 'pause' }] })
  expect(finishJourney(finished, T + 99_000, { early: false, reason: null })).toBe(finished)
})

const checkin = (pointKey: string, changes: Partial<LocalCheckin>): LocalCheckin => ({
  clientId: pointKey,
  pointKey,
  at: T,
  lat: null,
  lng: null,
  accuracyM: null,
  isMock: false,
  source: 'auto',
  mediaClientIds: [],
  synced: false,
  status: null,
  note: null,
  ...changes,
})

test('what counts as checked, as unsent, and as in the way of the finish', () => {
  const photo = { clientId: 'p', kind: 'task' as const, pointKey: null, localUri: 'p', at: T, lat: null, lng: null }
  const journey = {
    ...finishJourney(createLocalJourney('r', T), T, { early: false, reason: null }),
    serverId: 'j',
    media: [{ ...photo, synced: false }],
    checkins: [
      checkin('new', { mediaClientIds: ['p'] }),
      checkin('valid', { synced: true, status: 'valid' }),
      checkin('held', { synced: true, status: 'pending' }),
      checkin('refused', { synced: true, failed: '不收。' }),
    ],
  }
  expect([...checkedKeys(journey)]).toEqual(['new', 'valid'])
  // The two records are the check-in 'new' and the finish.
  expect(pendingCounts(journey)).toEqual({ points: 0, photos: 1, records: 2, total: 3 })
  expect([readyToFinish(journey), fullySynced(journey)]).toEqual([true, false])
  // With its photo gone from the list, 'new' waits for nothing and must itself arrive before the
  // finish.
  expect(readyToFinish({ ...journey, media: [] })).toBe(false)
  expect(pendingCounts({ ...journey, uploadScope: 'none' })).toEqual({ points: 0, photos: 0, records: 1, total: 1 })
})
