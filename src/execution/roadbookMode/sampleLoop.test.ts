/*
 * Drives SampleLoop with made-up fixes along the demo stage and checks what it leaves behind. The
 * loop writes distance, passed waypoints, queued passes and status to the global execution store,
 * and hands its readings to a callback. A new loop starts with an empty matcher while the store
 * keeps its run, which is how some tests imitate an app that comes back. Whoever replays a drive
 * in one test has to reset the store in between.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { NormalizedPoint } from '@/capture/trackPoint'
import type { RoadbookDocument, RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { STAGE_ROUTE } from '../../../dev-server/events/stageRoute'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { driveAlong } from '../../../test/stageDrive'
import { createInitialExecutionState } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { distanceMeters } from '../geodesy'
import { INITIAL_ODOMETER, totalDistanceM } from '../odometer'
import { EMPTY_NODE_PASS_QUEUE } from '../passes/nodePassQueue'
import { courseWaypoints } from './course'
import { NO_READINGS, SampleLoop } from './sampleLoop'

// The points are handed to the loop; nobody asks the phone for any.
vi.mock('@/capture/sources/systemLocationSource', () => ({ createMockLocationGpsSource: () => null }))
vi.mock('@/capture/sources/rawStreamSource', () => ({ createRawDirectGpsSource: () => null }))
vi.mock('@/ui/cues', () => ({ waypointPassedFeedback: vi.fn(), finishZoneFeedback: vi.fn() }))

/**
 * Asks the store anew on each call, because a state kept from before the drive would not show what
 * the loop changed.
 */
const run = () => useExecutionStore.getState()
let roadbook: RoadbookDocument
let readings = NO_READINGS

beforeEach(async () => {
  // Loaded for the first test only and then shared, so a test must not change it.
  roadbook ??= await demoRoadbook(1)
  readings = NO_READINGS
  useExecutionStore.setState({
    execution: { ...createInitialExecutionState(0), status: 'running' },
    odometer: INITIAL_ODOMETER,
    nodePassQueue: EMPTY_NODE_PASS_QUEUE,
  })
})

const wholeDrive = (fixesPerSecond = 4) => driveAlong(STAGE_ROUTE, { fixesPerSecond, errorM: 3 })

/**
 * Calls of the same returned function go on with one loop, and so with its matcher and its clock.
 * The loop comes back so that a test can call checkSilence.
 */
function newLoop() {
  const loop = new SampleLoop((shown) => {
    readings = shown
  })
  return (points: NormalizedPoint[]) => {
    for (const point of points) loop.take(point, roadbook)
    return loop
  }
}

const waypointKeys = () => courseWaypoints(roadbook.items).map(({ key }) => key)
/**
 * The loop queues the item id as a number, while the keys are strings.
 */
const queued = () => run().nodePassQueue.pending.map(({ roadbookItemId }) => String(roadbookItemId))

// At 10 a second the fixes are closer together than the 250 ms that the loop asks for, so it skips
// some of them. At 1 a second it has to find the waypoints with few fixes.
test.each([1, 4, 10])('at %d fixes a second every waypoint passes once, in order, and the finish is armed', (rate) => {
  newLoop()(wholeDrive(rate))
  expect(run().execution.passedItemIds).toEqual(waypointKeys())
  expect(queued()).toEqual(waypointKeys())
  expect(run().execution.status).toBe('finish_armed')
})

test('after a dead zone the waypoints in it are missed, and those behind it pass', () => {
  const points = wholeDrive()
  // The middle half of the drive is never handed over.
  const dead = [0.25, 0.75].map((share) => Math.floor(points.length * share))
  const take = newLoop()
  take(points.slice(0, dead[0]))
  const before = run().execution.passedItemIds.length
  take(points.slice(dead[1]))
  const { passedItemIds, status } = run().execution
  const keys = waypointKeys()
  expect(before).toBeGreaterThan(2)
  expect(passedItemIds.slice(0, before)).toEqual(keys.slice(0, before))
  // The negative start counts from the end: with 4 passed before and 9 in all it is -5, the last
  // five keys. Had nothing passed after the gap, it would be 0 and give all keys, and the test
  // would fail.
  expect(passedItemIds.slice(before)).toEqual(keys.slice(before - passedItemIds.length))
  expect(passedItemIds.length).toBeLessThan(keys.length - 2)
  expect(status).toBe('finish_armed')
})

// Both cases end in the same branch of take: a time far behind the last processed one resets that
// time and the matcher. Otherwise the loop would drop fixes for an hour.
test.each([
  ['one fix an hour ahead', (index: number) => (index === 900 ? 3_600_000 : 0)],
  ['a clock that is put back by an hour', (index: number) => (index >= 900 ? -3_600_000 : 0)],
])('%s costs neither distance nor a waypoint', (_, error) => {
  const points = wholeDrive()
  newLoop()(points)
  const metres = totalDistanceM(run().odometer)
  // The second drive starts from zero, so that its metres can be compared with those of the first.
  useExecutionStore.setState({
    execution: { ...createInitialExecutionState(0), status: 'running' },
    odometer: INITIAL_ODOMETER,
  })
  newLoop()(points.map((point, index) => ({ ...point, device_time: point.device_time + error(index) })))
  expect(Math.abs(totalDistanceM(run().odometer) - metres)).toBeLessThan(30)
  expect(run().execution.passedItemIds).toEqual(waypointKeys())
})

// With speeds, a car that doesn't stand and has missed the waypoint before may only be driving by,
// so the stage goes on. Without speeds nobody can tell, and the finish is armed.
test.each([
  ['gives speeds', 'running', (point: NormalizedPoint) => point],
  ['gives none', 'finish_armed', ({ speed: _, ...point }: NormalizedPoint) => point],
])('near the finish, with the waypoint before it missed, while the receiver %s: %s', (_, status, seen) => {
  const [missed, finish] = courseWaypoints(roadbook.items).slice(-2)
  const metresTo = (point: NormalizedPoint, waypoint = finish) =>
    distanceMeters(point, roadbook.items[waypoint?.index ?? 0] as RoadbookItem)
  const points = wholeDrive(1)
  // The last fix still more than 150 m from the finish. The slice ends just before it, so the
  // drive breaks off short of the finish.
  const arrival = points.findLastIndex((point) => metresTo(point) > 150)
  newLoop()(
    points
      .slice(0, arrival)
      .filter((point) => metresTo(point, missed) > 200)
      .map(seen),
  )
  expect(run().execution.passedItemIds).not.toContain(missed?.key)
  expect(run().execution.status).toBe(status)
})

test('coarse fixes pause the validation after ten seconds, and one good fix ends the pause', () => {
  const points = wholeDrive(1).slice(0, 40)
  const take = newLoop()
  // Fixes 5 to 19 are refused. The refusal counts from fix 5, so at one a second the pause comes
  // with fix 15.
  take(points.slice(0, 20).map((point, index) => ({ ...point, accuracy: index < 5 ? 4 : 80 })))
  expect(readings.pause).toBe('accuracy')
  take(points.slice(20, 21))
  expect(readings.pause).toBeNull()
})

test('without new fixes the validation is paused, whatever the old one says', () => {
  const take = newLoop()
  const points = wholeDrive(1)
  const loop = take(points.slice(0, 3))
  // The sum is worked out while the spy still passes calls through, so it is the real time plus 11
  // s, past the limit of 10 s. From then on the clock stands still until it is restored.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 11_000)
  loop.checkSilence()
  expect(readings.pause).toBe('stale')
  take(points.slice(3, 4))
  expect(readings.pause).toBeNull()
  clock.mockRestore()
})

test('a fix from before a kill is old from the start', () => {
  const [point] = wholeDrive(1) as [NormalizedPoint]
  // The loop dates its first fix back by the age of that fix, here a minute, so the silence check
  // finds it too old although it was only just taken.
  const lastPoint = { ...point, device_time: Date.now() - 60_000 }
  useIngestionStore.setState({ lastPoint })
  newLoop()([lastPoint]).checkSilence()
  useIngestionStore.setState({ lastPoint: null })
  expect(readings.pause).toBe('stale')
})

/** The app comes back with an old last fix, and then gets those that follow. */
function comeBackWith(lastPoint: NormalizedPoint, fixes: NormalizedPoint[]) {
  // Has to be set before the first take, because the loop asks for the age of a fix only once. It
  // is cleared again for the tests that follow.
  useIngestionStore.setState({ lastPoint })
  const take = newLoop()
  take([lastPoint])
  take(fixes)
  useIngestionStore.setState({ lastPoint: null })
}

/** The drive as if it ended now. */
const driveUntilNow = () => {
  const points = wholeDrive(1)
  // All times move by the same amount, so the gaps between fixes stay as they were.
  const late = Date.now() - (points.at(-1)?.device_time ?? 0)
  return points.map((point) => ({ ...point, device_time: point.device_time + late }))
}

test('a phone that was put away before the start counts from where the car begins, not from there', () => {
  const points = driveUntilNow()
  // An hour is more than the minute allowed for the start queue, and nothing is counted yet, so
  // the loop leaves this fix out. Otherwise the way from the camp to the start would count as
  // driven.
  const camp = { ...(points.at(-200) as NormalizedPoint), sequence_no: 0, device_time: Date.now() - 3_600_000 }
  comeBackWith(camp, points.slice(0, 5))
  expect(totalDistanceM(run().odometer)).toBeLessThan(200)
  expect(run().execution.passedItemIds).toEqual(waypointKeys().slice(0, 1))
})

test('a car that lost the signal in the start queue was at the start', () => {
  // The first fix is 15 s old: past the 10 s after which its age matters, but within the minute of
  // the start queue. It counts, and the start passes.
  const points = wholeDrive(1).map((point, second) => ({ ...point, device_time: Date.now() + (second - 15) * 1000 }))
  comeBackWith(points[0] as NormalizedPoint, points.slice(15, 20))
  expect(run().execution.passedItemIds).toEqual(waypointKeys().slice(0, 1))
})

test('a last fix that is older than the distance, as after a power cut, counts no way twice', () => {
  const points = driveUntilNow()
  newLoop()(points.slice(0, 300))
  const metres = totalDistanceM(run().odometer)
  // Fix 200 is about 100 s older than the last counted one, fix 299, so it is left out. Taking it
  // would add the way back and the way forth again.
  comeBackWith(points[200] as NormalizedPoint, points.slice(300, 302))
  expect(totalDistanceM(run().odometer) - metres).toBeLessThan(100)
})

test('the speed shown is the mean of the last three', () => {
  const points = wholeDrive(1).slice(0, 4)
  // The 10 drops out, and 5, 6 and 7 m/s have a mean of 6, which is 21.6 km/h.
  newLoop()(points.map((point, index) => ({ ...point, speed: [10, 5, 6, 7][index] })))
  expect(readings.speedKph).toBeCloseTo(6 * 3.6)
})
