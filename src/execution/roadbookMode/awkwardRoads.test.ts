/*
 * Drives a simulated car along roads given as corners in metres and checks what a `SampleLoop`
 * makes of its fixes: which waypoints are recorded, what the total says, whether the finish is
 * armed. `placeAt` turns a driven distance into a position, and both the boxes and the fixes are
 * built from it, so a box's kilometre and its place agree. `driveOn` feeds the fixes, and the
 * outcome is read from the execution store and from `readings`. Both keep their state between the
 * drives of one test and are reset before the next, so a test can drive on in pieces.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { NormalizedPoint } from '@/capture/trackPoint'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { box } from '../../../test/roadbookBoxes'
import { createInitialExecutionState } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { INITIAL_ODOMETER, partialDistanceM, totalDistanceM } from '../odometer'
import { EMPTY_NODE_PASS_QUEUE } from '../passes/nodePassQueue'
import { canUndoCalibration } from '../stageOdometer'
import { NO_READINGS, SampleLoop } from './sampleLoop'

// Roads as they are: they cross themselves, come back the same way, and lie in places without a network.

vi.mock('@/capture/sources/systemLocationSource', () => ({ createMockLocationGpsSource: () => null }))
// Vitest lifts these mocks above the imports, so they are in place before the stores load. The
// tests hand in their fixes themselves and need no source.
vi.mock('@/capture/sources/rawStreamSource', () => ({ createRawDirectGpsSource: () => null }))
vi.mock('@/ui/cues', () => ({ waypointPassedFeedback: vi.fn(), finishZoneFeedback: vi.fn() }))

/**
 * One degree of latitude. It serves for longitude as well, which holds because these roads stay
 * within about half a degree of the equator.
 */
const METRES_PER_DEGREE = 111_194.93
const START = Date.UTC(2026, 4, 1)
/**
 * With a fix a second this is a fix every 20 m, and a kilometre takes 50 seconds.
 */
const SPEED_MPS = 20

/**
 * Metres from the point where latitude and longitude are zero.
 */
type Corner = [east: number, north: number]
interface Road {
  corners: Corner[]
  /** Kind and kilometre of each box. */
  boxes: [string | null, number][]
}

/** 56 km: a loop to the east, then one to the west. Its finish stands at the crossing, which it reaches at km 8 already. */
const EIGHT: Road = {
  corners: [
    [-2000, -6000],
    [0, -6000],
    [0, 4000],
    [8000, 4000],
    [8000, 0],
    [-8000, 0],
    [-8000, 4000],
    [0, 4000],
    [0, 0],
  ],
  boxes: [
    ['dss', 0],
    [null, 2],
    ['wpc', 4],
    [null, 8],
    [null, 12],
    ['wpc', 16],
    [null, 20],
    ['wpc', 22],
    [null, 24],
    [null, 32],
    [null, 40],
    ['wpc', 42],
    [null, 44],
    ['wpc', 50],
    [null, 52],
    ['ass', 56],
  ],
}

/** 15 km out and the same way back. */
const OUT_AND_BACK: Road = {
  corners: [
    [0, 0],
    [0, 15_000],
    [0, 0],
  ],
  boxes: [
    ['dss', 0],
    ['wpc', 4],
    ['wpc', 9],
    ['wpc', 15],
    ['wpc', 25],
    ['ass', 30],
  ],
}

/**
 * Walks the legs and uses up the distance until it falls within one. Kilometre 8 of `EIGHT`: the
 * first leg takes 2000 m, and the 6000 m left are 0.6 of the second, which gives north 0 and east
 * 0, the place of the finish at kilometre 56.
 */
function placeAt({ corners }: Road, metres: number) {
  let left = metres
  // Since the first corner is sliced off, `index` points at the start of the leg in `corners` and
  // the entry itself is its end.
  for (const [index, [east, north]] of corners.slice(1).entries()) {
    const [fromEast, fromNorth] = corners[index] as Corner
    const length = Math.hypot(east - fromEast, north - fromNorth)
    // The last leg takes whatever is left, so a distance beyond the end, or a rounding error at
    // it, goes straight on instead of finding no road.
    if (left <= length || index === corners.length - 2) {
      const share = left / length
      const x = fromEast + share * (east - fromEast)
      return { lat: (fromNorth + share * (north - fromNorth)) / METRES_PER_DEGREE, lng: x / METRES_PER_DEGREE }
    }
    left -= length
  }
  throw new Error('no road')
}

/**
 * Boxes are numbered from 1, so a box's number is its index in `boxes` plus one. The expected
 * lists below count in these numbers.
 */
const roadbookOf = (road: Road) =>
  ({
    currentVersion: { id: 'v1' },
    items: road.boxes.map(([openrallyType, km], index) =>
      box({ seqNo: index + 1, openrallyType, distanceM: km * 1000, matchRadiusM: 90, ...placeAt(road, km * 1000) }),
    ),
  }) as RoadbookDocument

/**
 * Whole seconds from the start: kilometre 3.96 is 198 seconds. A fix's time follows from its
 * place, so a gap in the road driven is a gap in time too.
 */
const timeAt = (km: number) => START + Math.round((km * 1000) / SPEED_MPS) * 1000

/**
 * The sequence number follows from the metres and grows along the way. Accuracy is in metres, and
 * the tests use it to make a fix exact or vague.
 */
const pointAt = (road: Road, metres: number, accuracy: number) =>
  ({
    sequence_no: Math.round(metres) + 1,
    device_time: timeAt(metres / 1000),
    ...placeAt(road, metres),
    speed: SPEED_MPS,
    accuracy,
  }) as NormalizedPoint

/**
 * What the loop of the latest `driveOn` reported last. Tests that build their own loop with an
 * empty callback leave it as it was.
 */
let readings = NO_READINGS
const run = () => useExecutionStore.getState()
const totalKm = () => totalDistanceM(run().odometer) / 1000

// The stores are shared by the whole module. Without this a test would begin with the passes and
// the total of the one before.
beforeEach(() => {
  readings = NO_READINGS
  useExecutionStore.setState({
    execution: { ...createInitialExecutionState(0), status: 'running' },
    odometer: INITIAL_ODOMETER,
    nodePassQueue: EMPTY_NODE_PASS_QUEUE,
  })
})

/** Drives from one kilometre to another, a fix a second. Gives where each waypoint was recorded. */
function driveOn(road: Road, from: number, to: number, accuracy = 5) {
  // Roadbook and loop are new with each call, so what carries over from one drive to the next is
  // what the stores hold, as after a restart of the app.
  const roadbook = roadbookOf(road)
  const loop = new SampleLoop((shown) => {
    readings = shown
  })
  const passes: [box: number, km: number][] = []
  // Both ends are included: two drives that meet at a kilometre deliver that fix twice, and equal
  // ends deliver a single fix.
  for (let metres = from * 1000; metres <= to * 1000; metres += SPEED_MPS) {
    // The passes of this fix are those appended behind the known length, so one fix may yield
    // several. They are noted at the rounded kilometre: 14.96 counts as 15.
    const known = run().execution.passedItemIds.length
    loop.take(pointAt(road, metres, accuracy), roadbook)
    for (const key of run().execution.passedItemIds.slice(known)) passes.push([Number(key), Math.round(metres / 1000)])
  }
  return passes
}

test.each([
  ['a figure of eight', EIGHT],
  ['an out and back', OUT_AND_BACK],
])('%s: each waypoint is recorded at its own passage, and the finish at the end', (_, road) => {
  const last = road.boxes.at(-1)?.[1] ?? 0
  const waypoints = road.boxes.flatMap(([kind, km], index) => (kind ? [[index + 1, km]] : []))
  // Stopping 2 km short shows that the finish isn't taken at an earlier visit to its place:
  // kilometre 8 of the eight, or the very start of the way out and back.
  const early = driveOn(road, 0, last - 2)
  expect(early).toEqual(waypoints.slice(0, -1))
  expect(run().execution.status).toBe('running')
  driveOn(road, last - 2, last)
  expect(run().execution.status).toBe('finish_armed')
})

test('a wrong turn onto a later part of the way records none of its waypoints before their time', () => {
  const roadbook = roadbookOf(EIGHT)
  // The detour leaves from the end of the second leg, passes the waypoint of kilometre 50 at 2000
  // m west, goes 300 m beyond it and returns.
  const crossing = EIGHT.corners[2] as Corner
  // To the west instead of the east, by the waypoint of kilometre 50, and back.
  const driven = { ...EIGHT, corners: EIGHT.corners.toSpliced(3, 0, [-2300, 4000], crossing) }
  const loop = new SampleLoop(() => {})
  // The 56 km and twice the 2300 m of the detour. From there on the fixes run 4.6 km ahead of the
  // roadbook, which is built from the road without it.
  for (let metres = 0; metres <= 60_600; metres += SPEED_MPS) loop.take(pointAt(driven, metres, 5), roadbook)
  // Box 14 is that of kilometre 50. Recorded on the detour, it would stand before box 6.
  expect(run().execution.passedItemIds.map(Number)).toEqual([1, 3, 6, 8, 12, 14, 16])
})

test('a waypoint that was missed on the way out and found on the way back holds up none after it', () => {
  const boxes: Road['boxes'] = [
    ['dss', 0],
    ['wpc', 4],
    ['wpc', 15],
    ['wpc', 28],
    ['ass', 30],
  ]
  const road = { ...OUT_AND_BACK, boxes }
  // The drive leaves out kilometres 3 to 5 and with them box 2, whose place comes again at
  // kilometre 26. Box 4 is driven over here at kilometre 2, and the list below shows that this
  // didn't count.
  driveOn(road, 0, 3)
  expect(driveOn(road, 5, 30)).toEqual([
    [3, 15],
    [2, 26],
    [4, 28],
    [5, 30],
  ])
})

/** What the second phone knows: the first one's waypoints up to this box. */
function takeOver(lastPassed: number, road: Road) {
  // `lastPassed` is an index from zero: 7 marks boxes 1 to 8, those without a kind included. The
  // total then starts from that box's kilometre, wherever the car really is.
  for (let index = 0; index <= lastPassed; index += 1) run().markNodePassed(String(index + 1), index)
  run().calibrateTotal((road.boxes[lastPassed]?.[1] ?? 0) * 1000)
  run().countFrom(lastPassed)
}

test('another phone that goes on in mid-stage finds how far the car is, and the way from there on', () => {
  takeOver(7, EIGHT)
  // The total starts at 22 km while the car is at 27. This road passes that spot once, so 100 m of
  // driving are enough to correct it.
  driveOn(EIGHT, 27, 27.1)
  expect(totalKm()).toBeCloseTo(27.1, 1)
  expect(readings.countsFromBox).toBeNull()
  expect(driveOn(EIGHT, 27.1, 56)).toEqual([
    [12, 42],
    [14, 50],
    [16, 56],
  ])
})

test('where the road leads both ways the crew is asked, until it or a waypoint has told', () => {
  takeOver(1, OUT_AND_BACK)
  // The place of kilometre 7 is that of kilometre 23 as well. The total therefore just adds the
  // 200 m driven to the 4 km of box 2, and the question stays open.
  driveOn(OUT_AND_BACK, 7, 7.2)
  expect(totalKm()).toBeCloseTo(4.2, 1)
  expect(readings.countsFromBox).toBe(2)
  run().calibrateTotal(9000)
  // Undoing the answer opens the question again, so the reading still names box 2.
  run().undoOdometerReset()
  driveOn(OUT_AND_BACK, 7.2, 7.3)
  expect(readings.countsFromBox).toBe(2)
  run().calibrateTotal(7300)
  driveOn(OUT_AND_BACK, 7.3, 7.4)
  expect(readings.countsFromBox).toBeNull()
  expect(totalKm()).toBeCloseTo(7.4, 1)
})

test('the next waypoint tells a phone that took over blindly how far the car is', () => {
  takeOver(1, OUT_AND_BACK)
  // Box 3 at kilometre 9 is the next one after the takeover. It puts the total right, which would
  // otherwise be 6.5.
  driveOn(OUT_AND_BACK, 7, 9.5)
  expect(readings.countsFromBox).toBeNull()
  expect(totalKm()).toBeCloseTo(9.5, 1)
})

test('a waypoint that may have been found at another passage tells it only once the next one agrees', () => {
  takeOver(1, OUT_AND_BACK)
  // The car is on its way back and finds box 5 at kilometre 25, a spot it would also pass at
  // kilometre 5. One such find isn't enough: the total stays at 4 plus the 2.5 km driven.
  driveOn(OUT_AND_BACK, 23, 25.5)
  expect(readings.countsFromBox).toBe(2)
  expect(totalKm()).toBeCloseTo(6.5, 1)
  // The finish box at kilometre 30 fits the find before it, and that settles the matter.
  driveOn(OUT_AND_BACK, 25.5, 30)
  expect(readings.countsFromBox).toBeNull()
  expect(totalKm()).toBeCloseTo(30, 1)
})

test('a car that only drives by the finish has not arrived, whatever a detour has added to its total', () => {
  const road: Road = {
    corners: [
      [0, 0],
      [0, 3000],
      [200, 3000],
      [200, 500],
    ],
    boxes: [
      ['dss', 0],
      ['wpc', 4],
      ['ass', 5.7],
    ],
  }
  driveOn(road, 0, 0.2)
  // With this total the car reads 4.9 km when it passes 200 m beside the finish at its real
  // kilometre 0.5. Neither the total nor the nearness may arm the finish there.
  run().calibrateTotal(4600)
  driveOn(road, 0.2, 1)
  expect(run().execution.status).toBe('running')
  // At kilometre 5.5 the car is 200 m from the finish again, this time at the end of the way.
  driveOn(road, 1, 5.5)
  expect(run().execution.status).toBe('finish_armed')
})

const STRAIGHT: Road = {
  corners: [
    [0, 0],
    [0, 10_000],
  ],
  boxes: [
    ['dss', 0],
    ['wpc', 4],
    ['ass', 10],
  ],
}

test.each([
  ['in a dead zone', false],
  ['in a dead zone where the app was killed', true],
])('what the crew sets %s stands when the signal is back', (_, isKilled) => {
  // Just the clocks are faked, and other timers stay real. The clock starts where the first drive
  // ends, because a setting by the crew is placed in time against the fixes.
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: timeAt(1) })
  driveOn(STRAIGHT, 0, 1)
  vi.advanceTimersByTime(timeAt(2) - timeAt(1))
  if (isKilled) {
    useIngestionStore.setState({ lastPoint: pointAt(STRAIGHT, 1000, 5) })
    // A new loop gets the last known fix once more, as after a restart.
    driveOn(STRAIGHT, 1, 1)
    useIngestionStore.setState({ lastPoint: null })
  }
  vi.advanceTimersByTime(timeAt(3) - timeAt(2))
  run().calibrateTotal(3000)
  run().clearPartial()
  // The signal returns 2.1 km after the last fix, but the crew set the total 100 m ago. Adding the
  // whole jump would give 5.1 km.
  driveOn(STRAIGHT, 3.1, 3.1)
  vi.useRealTimers()
  expect(totalKm()).toBeCloseTo(3.1, 2)
  expect(partialDistanceM(run().odometer)).toBeCloseTo(100, 0)
})

test('a total that is set on the start line takes nothing off the first metres', () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: START })
  const roadbook = roadbookOf(STRAIGHT)
  const loop = new SampleLoop(() => {})
  // A minute of standing still, with the clock moved along so that fix and setting share one time.
  for (let second = 0; second <= 60; second += 1) {
    vi.setSystemTime(START + second * 1000)
    loop.take({ ...pointAt(STRAIGHT, 0, 5), sequence_no: second, device_time: Date.now(), speed: 0 }, roadbook)
  }
  run().calibrateTotal(500)
  loop.take({ ...pointAt(STRAIGHT, 10, 5), device_time: START + 61_000 }, roadbook)
  vi.useRealTimers()
  // 500 m set and 10 m driven, to within half a metre.
  expect(totalKm()).toBeCloseTo(0.51, 3)
})

test('the undo of a calibration is gone once the partial was cleared: it would bring that one back', () => {
  run().calibrateTotal(3000)
  expect(canUndoCalibration(run().odometer)).toBe(true)
  run().clearPartial()
  expect(canUndoCalibration(run().odometer)).toBe(false)
})

/** A waypoint every three kilometres. */
const LONG: Road = {
  corners: [
    [0, 0],
    [0, 60_000],
  ],
  boxes: Array.from({ length: 61 }, (_, km) => [km === 0 ? 'dss' : km === 60 ? 'ass' : km % 3 ? null : 'wpc', km]),
}

test.each([-8, -4, -2, 3, 8])('a total that was set %d km wrong costs no waypoint', (errorKm) => {
  const early = driveOn(LONG, 0, 25)
  // At kilometre 25 a total of 17 lies behind waypoints already passed, and one of 33 lies beyond
  // those of 27, 30 and 33, which still have to be recorded at their own places.
  run().calibrateTotal((25 + errorKm) * 1000)
  const passes = [...early, ...driveOn(LONG, 25, 60)]
  expect(passes).toEqual(LONG.boxes.flatMap(([kind, km]) => (kind ? [[km + 1, km]] : [])))
  expect(run().execution.status).toBe('finish_armed')
})

test('a waypoint at which the signal was lost was passed then, not when the signal came back', () => {
  const roadbook = roadbookOf(STRAIGHT)
  driveOn(STRAIGHT, 0, 1)
  const loop = new SampleLoop(() => {})
  // The last fix before the gap is 40 m short of the waypoint at kilometre 4, and the next is 2 km
  // beyond it.
  for (const km of [3.94, 3.96, 6]) loop.take(pointAt(STRAIGHT, km * 1000, 5), roadbook)
  const pass = run().nodePassQueue.pending.at(-1)
  // Time, place and distance are those of the fix at 3.96, the nearest one to the waypoint.
  expect(pass).toMatchObject({ seqNo: 2, passDeviceTime: timeAt(3.96), ...placeAt(STRAIGHT, 3960) })
  expect(pass?.distanceM).toBeCloseTo(40, 0)
  expect(driveOn(STRAIGHT, 6, 10)).toEqual([[3, 10]])
})

test('fixes of 30 to 50 m carry the car on once an exact one has begun, and until then the crew is told', () => {
  // Vague fixes alone don't start the count: after 500 m the total is still zero.
  driveOn(STRAIGHT, 0, 0.5, 40)
  expect([totalKm(), readings.pause]).toEqual([0, 'start'])
  driveOn(STRAIGHT, 0.5, 0.6)
  expect(driveOn(STRAIGHT, 0.6, 10, 45)).toEqual([
    [2, 4],
    [3, 10],
  ])
  // The 10 km less the 500 m driven before the first exact fix.
  expect(totalKm()).toBeCloseTo(9.5, 1)
  expect(readings.pause).toBeNull()
})
