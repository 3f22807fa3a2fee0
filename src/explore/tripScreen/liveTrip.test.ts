/*
 * Checks what `liveTripOf` reports while somebody moves along, beside or away from a route. `Run`
 * plays the journey: it turns places in metres into fixes one second apart, feeds each through
 * `acceptFix` and `withReached`, and then asks `liveTripOf`. It hands the returned `furthestM`
 * back in at the next fix, as the function expects. The hard cases are routes that pass the same
 * place twice, where position alone cannot tell how far one has come.
 */
import { expect, test } from 'vitest'
import { acceptFix } from '../journey/acceptFix'
import { createLocalJourney, type LocalJourney } from '../journey/localJourney'
import { withReached } from '../journey/reachedPlace'
import type { TripFix } from '../location/tripFix'
import { type ExploreTrip, normalizeTrip, type Position } from '../trip/exploreTrip'
import { liveTripOf } from './liveTrip'

/**
 * Length of a degree of latitude. A degree of longitude is shorter by the cosine of the latitude,
 * about 85,300 m at 40 degrees.
 */
const M_PER_DEGREE = 111_320
const LAT = 40
/** So many metres east and north of the start. */
const at = (eastM: number, northM = 0): Position => ({
  lat: LAT + northM / M_PER_DEGREE,
  lng: 93 + eastM / (M_PER_DEGREE * Math.cos((LAT * Math.PI) / 180)),
})

/**
 * The given line replaces the one from `normalizeTrip`. `distanceM` is not derived from the line,
 * so it has to fit it by hand: the finish rule for loops compares against half of it.
 */
const tripAlong = (line: Position[], distanceM: number, points: object[] = []): ExploreTrip => ({
  ...normalizeTrip({ route_id: 'r', distance_m: distanceM, points }),
  line,
})

/** Somebody who goes by the places, one a second; the screen can be opened anew. */
class Run {
  /**
   * Survives `openAnew`, so the place reached, which is kept in it, outlives the screen.
   */
  journey: LocalJourney = createLocalJourney('r', 0)
  /**
   * Filled by the tests themselves; moving past a point does not check it.
   */
  checked = new Set<string>()
  /**
   * Belongs to the screen, not to the journey; null stands for a screen that has just been opened.
   */
  private furthestM: number | null = null
  private now = 0

  constructor(private readonly trip: ExploreTrip) {}

  /**
   * Sends the starting place as a fix too, then evenly spaced ones. From 0 to 10,000 m in steps of
   * 20 that is 501 fixes. As fixes are a second apart, `stepM` serves as the speed as well. The
   * result is that of the last fix.
   */
  go(from: [number, number], to: [number, number], stepM = 20) {
    const steps = Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1]) / stepM)
    // East comes first in `atan2`, which gives a compass bearing: north is 0, east 90, and west,
    // first -90, becomes 270.
    const headingDeg = ((Math.atan2(to[0] - from[0], to[1] - from[1]) * 180) / Math.PI + 360) % 360
    let live = this.see(at(...from), headingDeg, stepM)
    for (let step = 1; step <= steps; step += 1) {
      const part = step / steps
      const place = at(from[0] + part * (to[0] - from[0]), from[1] + part * (to[1] - from[1]))
      live = this.see(place, headingDeg, stepM)
    }
    return live
  }

  see(place: Position, headingDeg: number | null = null, speedMps = 0) {
    this.now += 1000
    const { now } = this
    const here: TripFix = { ...place, accuracyM: 5, headingDeg, speedMps, at: now, arrivedAt: now, isMock: false }
    this.journey = withReached(acceptFix(this.journey, here), this.trip.line, here)
    // Read after the journey has taken in the fix, while `furthestM` is still the value of the
    // moment before.
    const { trip, journey, checked, furthestM } = this
    const live = liveTripOf({ trip, journey, checked, here, stillSince: null, furthestM, now })
    this.furthestM = live.furthestM
    return live
  }

  /**
   * Forgets what the screen knew and keeps journey and checked points. The next fix then comes
   * `awayMs` plus one second after the last.
   */
  openAnew(awayMs = 0) {
    this.furthestM = null
    this.now += awayMs
  }
}

/**
 * Every place but the turning point lies on the way twice: 5,000 m east is both 5,000 and 31,000 m
 * along.
 */
const THERE_AND_BACK = tripAlong([at(0), at(18_000), at(0)], 36_000)

// A precision of -2 in `toBeCloseTo` allows a difference of less than 50 m.
test('on a way there and back one gets home', () => {
  const run = new Run(THERE_AND_BACK)
  expect(run.go([0, 0], [10_000, 0]).walkedAlongM).toBeCloseTo(10_000, -2)
  // Back for a picture, and on.
  expect(run.go([10_000, 0], [9000, 0]).walkedAlongM).toBeCloseTo(10_000, -2)
  // The car park lies before the end of the road.
  run.go([9000, 0], [17_960, 0])
  // The turn comes 40 m short of the end of the line, and still the way back must count: 36,000 -
  // 5,000 = 31,000.
  expect(run.go([17_960, 0], [5000, 0]).walkedAlongM).toBeCloseTo(31_000, -2)
})

// The detour makes 34 km of movement by the time one is back at 2,000 m, which is just where the
// return leg passes (36,000 - 2,000). Distance covered would therefore pick the wrong pass; the
// place reached has to decide.
test('after a detour, with the page opened anew, one is where one was', () => {
  const run = new Run(THERE_AND_BACK)
  run.go([0, 0], [2000, 0])
  run.go([2000, 0], [2000, 16_000])
  run.go([2000, 16_000], [2000, 0])
  run.openAnew()
  expect(run.go([2000, 0], [2100, 0]).walkedAlongM).toBeCloseTo(2100, -2)
})

test('during a pause nobody knows how far one is; list and map stay where they were, also after a restart', () => {
  const places = [500, 2500].map((eastM) => ({
    point_key: `${eastM}`,
    ...at(eastM),
    along_m: eastM,
    checkin: 'checkin',
  }))
  const trip = tripAlong([at(0), at(5000)], 5000, places)
  const run = new Run(trip)
  run.go([0, 0], [2000, 0])
  const paused = { trip, journey: { ...run.journey, status: 'paused' as const }, checked: run.checked }
  // With 2000 the screen has stayed open; with null it has been restarted, and the place has to
  // come from `journey.reached`.
  for (const furthestM of [2000, null]) {
    const live = liveTripOf({ ...paused, here: null, stillSince: null, furthestM, now: 0 })
    expect(live).toMatchObject({ walkedAlongM: null, approach: null, next: { pointKey: '2500' } })
    expect(live.shownAlongM).toBeCloseTo(2000, -1)
  }
})

// A single fix without heading must not jump to the return leg. Once the movement is westward it
// may: some 21 km in 900 seconds is about 23 m/s.
test('after an absence the direction tells which time one comes by, if one can have got there', () => {
  const run = new Run(THERE_AND_BACK)
  run.go([0, 0], [10_000, 0])
  run.openAnew(900_000)
  expect(run.see(at(5000)).walkedAlongM).toBeLessThan(10_100)
  expect(run.go([5000, 0], [4900, 0]).walkedAlongM).toBeCloseTo(31_100, -2)

  // Here the return leg lies about 34 km further on, out of reach in 120 seconds, so heading west
  // must not move the walker there.
  const walker = new Run(THERE_AND_BACK)
  walker.go([0, 0], [1000, 0])
  walker.openAnew(120_000)
  expect(walker.go([900, 0], [800, 0]).walkedAlongM).toBeLessThan(1100)
})

test('a loop is finished after half of the way or with all other points, not at its start', () => {
  const point = (name: string, place: Position, checkin: string) => ({ point_key: name, name, ...place, checkin })
  const loop = tripAlong([at(0), at(1000), at(1000, 1000), at(0, 1000), at(0)], 4000, [
    point('view', at(500), 'required'),
    point('end', at(0), 'required'),
  ])
  const run = new Run(loop)
  // From a car park beside the last stretch.
  expect(run.see(at(0, 80)).walkedAlongM).toBe(0)
  // Both hold at once at the start of a loop: the end point counts as arrived at, but the trip is
  // not finished, since "view" is unchecked and nothing has been covered.
  expect(run.see(at(0))).toMatchObject({ isInFinishZone: false, approach: { kind: 'arrived', point: { name: 'end' } } })
  run.go([0, 0], [1000, 0])
  run.go([1000, 0], [1000, 1000])
  run.go([1000, 1000], [0, 1000])
  run.openAnew()
  expect(run.go([0, 1000], [0, 0]).isInFinishZone).toBe(true)

  // Only about 1,200 m of 4,000 are covered, less than half, so it is the checked "view" that
  // opens the finish.
  const short = new Run(loop)
  short.go([0, 0], [600, 0])
  short.checked.add('view')
  expect(short.go([600, 0], [0, 0]).isInFinishZone).toBe(true)
})

// The first run goes about 5,400 m, mostly 150 m outside the loop, and never checks "view"; having
// covered more than half of 4,000 m is enough.
test('a loop driven beside its line ends at its start as well, and one without compulsory points with all others', () => {
  const line = [at(0), at(1000), at(1000, 1000), at(0, 1000), at(0)]
  const point = (name: string, place: Position, checkin = 'checkin') => ({ point_key: name, name, ...place, checkin })
  const beside = new Run(tripAlong(line, 4000, [point('view', at(500), 'required'), point('end', at(0))]))
  beside.go([0, 0], [-150, -150])
  beside.go([-150, -150], [1150, -150])
  beside.go([1150, -150], [1150, 1150])
  beside.go([1150, 1150], [-150, 1150])
  beside.go([-150, 1150], [-150, 0])
  expect(beside.go([-150, 0], [0, 0]).isInFinishZone).toBe(true)

  // No point is compulsory here, so all points except the finish itself count, and the finish
  // opens as soon as "view" is checked.
  const short = new Run(tripAlong(line, 4000, [point('view', at(500)), point('end', at(0))]))
  short.go([0, 0], [600, 0])
  expect(short.go([600, 0], [0, 0]).isInFinishZone).toBe(false)
  short.checked.add('view')
  expect(short.see(at(0)).isInFinishZone).toBe(true)
})

test('on a long way each stretch is measured where it lies', () => {
  const line = [0, 1, 2, 3].map((degree) => ({ lat: 38 + degree, lng: 93 + degree }))
  const trip = tripAlong(line, 420_000)
  const lengthOf = (lat: number) => Math.hypot(M_PER_DEGREE, M_PER_DEGREE * Math.cos((lat * Math.PI) / 180))
  const end = lengthOf(38.5) + lengthOf(39.5) + lengthOf(40.5)
  expect(new Run(trip).see({ lat: 41, lng: 96 }).walkedAlongM).toBeCloseTo(end, 0)
})
