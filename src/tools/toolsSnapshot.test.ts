/*
 * Checks that stored tools data is read with patience: a damaged value falls back to its default
 * or drops out, and sound values beside it stay. Another version, an array or null gives null
 * instead of an empty snapshot.
 */
import { expect, test } from 'vitest'
import { EMPTY_SNAPSHOT, parseSnapshot, toSnapshot } from './toolsSnapshot'

const { trip } = EMPTY_SNAPSHOT
const reread = (stored: object) => parseSnapshot({ v: 1, ...stored })

test('an empty snapshot is one, another version is none', () => {
  expect(parseSnapshot(JSON.parse(JSON.stringify(toSnapshot(EMPTY_SNAPSHOT, 0))))).toEqual(EMPTY_SNAPSHOT)
  expect(reread({})).toEqual(EMPTY_SNAPSHOT)
  expect([parseSnapshot({ v: 2 }), parseSnapshot([]), parseSnapshot(null)]).toEqual([null, null, null])
})

// Each row has a stored trip and what it changes against the empty one, so an empty second object
// means that the value was refused. The 70 raw metres also fill drivenM, which has no stored value
// of its own there.
test.each([
  [{ factor: 1.25 }, {}],
  [{ factor: 1.2 }, { factor: 1.2 }],
  [{ direction: '-1' }, {}],
  [{ direction: -1 }, { direction: -1 }],
  [{ pausedAt: 5 }, {}],
  [
    { paused: true, pausedAt: 5, pausedMs: -1 },
    { paused: true, pausedAt: 5 },
  ],
  [{ drivenM: -3 }, {}],
  [{ odometer: { rawTraveledM: 70 } }, { odometer: { ...trip.odometer, rawTraveledM: 70 }, drivenM: 70 }],
])('the tripmaster %j', (stored, changes) => {
  expect(reread({ trip: stored })?.trip).toEqual({ ...trip, ...changes })
})

// The first control has no name and the last is no record, so only b is left, with null for its
// unreadable time. A level without z and a pressure stored as text become null.
test('a broken entry costs nothing but itself', () => {
  const controls = [{ id: 'a' }, { id: 'b', name: 'TC1', targetAt: 'soon' }, null]
  const regularity = { segments: [{ fromM: 0, speedKmh: 36, note: 1 }, { fromM: 5 }], kmLog: 'none' }
  const read = reread({ controls, regularity, inclineZero: { x: 0, y: 1 }, seaLevelHpa: '1013' })
  expect(read?.controls).toEqual([{ id: 'b', name: 'TC1', targetAt: null, driveMs: null, actualAt: null }])
  expect(read?.regularity.segments).toEqual([{ fromM: 0, speedKmh: 36 }])
  expect([read?.inclineZero, read?.seaLevelHpa]).toEqual([null, null])
})
