/*
 * Checks the odometer's accuracy and how the work for a fix grows with the length of the roadbook,
 * without a browser. Simulated drives with position errors are fed to the odometer directly, and
 * to a SampleLoop that works on the shared execution store. The same drive runs with the full and
 * the shortened roadbook, so the ratio of the times shows what the boxes further on cost, and the
 * passed waypoints show that both did the same work.
 */
import { performance } from 'node:perf_hooks'
import { vi } from 'vitest'
import type { NormalizedPoint } from '@/capture/trackPoint'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { createInitialExecutionState } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { accumulateSample, INITIAL_ODOMETER, totalDistanceM } from '@/execution/odometer'
import { SampleLoop } from '@/execution/roadbookMode/sampleLoop'
import { metresBetween } from '../dev-server/events/route'
import { openCountry, STAGE_ROUTE } from '../dev-server/events/stageRoute'
import { demoRoadbook } from '../test/demoRoadbook'
import { driveAlong } from '../test/stageDrive'
import { type Figure, measure } from './figure'

// vitest lifts these mocks above the imports, so the location sources and the cues are replaced
// before the loop's modules load.
vi.mock('@/capture/sources/systemLocationSource', () => ({ createMockLocationGpsSource: () => null }))
vi.mock('@/capture/sources/rawStreamSource', () => ({ createRawDirectGpsSource: () => null }))
vi.mock('@/ui/cues', () => ({ waypointPassedFeedback: () => {}, finishZoneFeedback: () => {} }))

const ERROR_M = 3
const RECEIVERS = 20
const ALL_BOXES = 400
const FEW_BOXES = 40
const ROUNDS = 31

/** The worst of many receivers. */
function odometerError(): Figure {
  const length = STAGE_ROUTE.reduce(
    (sum, point, index) => sum + metresBetween(STAGE_ROUTE[index - 1] ?? point, point),
    0,
  )
  const errors = Array.from({ length: RECEIVERS }, (_, index) => {
    // Each receiver has its own seed, from 100 to 119, over the same route.
    const points = driveAlong(STAGE_ROUTE, { fixesPerSecond: 4, errorM: ERROR_M, seed: 100 + index })
    const driven = points.reduce(
      (odometer, { lat, lng, speed = null, accuracy = null, device_time }) =>
        accumulateSample(odometer, { lat, lng, speedMps: speed, accuracyM: accuracy, deviceTime: device_time }),
      INITIAL_ODOMETER,
    )
    // A share of the true length: 1.004 times the length gives 0.004, shown as 0.40 %.
    return totalDistanceM(driven) / length - 1
  })
  // Compares sizes but keeps the sign: -0.012 wins over 0.009 and is printed as -1.20 %.
  const worst = errors.reduce((worst, error) => (Math.abs(error) > Math.abs(worst) ? error : worst))
  return {
    name: `Odometer against the true length of the demo stage, worst of ${RECEIVERS} receivers`,
    value: `${(worst * 100).toFixed(2)} %`,
    limit: '1 %',
    ok: Math.abs(worst) <= 0.01,
  }
}

/** Drives the points through the loop, and gives the time for each and the waypoints that passed. */
function drive(points: NormalizedPoint[], roadbook: RoadbookDocument) {
  // The store outlives a drive, so it is reset first; otherwise waypoints passed in the last drive
  // would still be there.
  useExecutionStore.setState({
    execution: { ...createInitialExecutionState(0), status: 'running' },
    odometer: INITIAL_ODOMETER,
  })
  const loop = new SampleLoop(() => {})
  const start = performance.now()
  for (const point of points) loop.take(point, roadbook)
  return { ms: performance.now() - start, passed: useExecutionStore.getState().execution.passedItemIds.join() }
}

/** The first boxes of the long stage, with all that follow and without them. */
async function workForAFix(): Promise<Figure[]> {
  const long = await demoRoadbook(4)
  const short = { ...long, items: long.items.slice(0, FEW_BOXES) }
  // Keeps the first 30 × (40 − 4) = 1,080 vertices. The comparison holds only while the drive
  // stays among the boxes that both roadbooks have.
  const way = openCountry({ lat: 40.42, lng: 93.2 }, ALL_BOXES, 3).slice(0, 30 * (FEW_BOXES - 4))
  const points = driveAlong(way, { fixesPerSecond: 4, errorM: ERROR_M })
  const times: [number, number][] = []
  let isSame = true
  for (let round = 0; round < ROUNDS; round += 1) {
    // Both drives run in every round, so a slow spell of the machine tends to touch both sides.
    const all = drive(points, long)
    const few = drive(points, short)
    // Two empty results would be equal too, so at least one waypoint must have passed. One bad
    // round settles it for good.
    isSame &&= all.passed === few.passed && all.passed !== ''
    // Rounds 0 to 5 warm up the engine and are dropped, which leaves 25 pairs.
    if (round > 5) times.push([all.ms, few.ms])
  }
  // Takes the lower quartile, not the middle: 25 >> 2 is 6, the seventh fastest, where
  // interruptions weigh less. Each side is sorted by itself.
  const usual = (place: 0 | 1) =>
    times.map((pair) => pair[place]).sort((a, b) => a - b)[times.length >> 2] ?? Number.NaN
  const ratio = usual(0) / usual(1)
  return [
    {
      name: `Work for a fix with ${ALL_BOXES} boxes, against ${FEW_BOXES}`,
      value: `${ratio.toFixed(2)} times (${((usual(0) / points.length) * 1000).toFixed(0)} µs)`,
      limit: '1.2 times',
      ok: ratio <= 1.2,
    },
    { name: 'The same waypoints pass', value: isSame ? 'yes' : 'no', limit: 'yes', ok: isSame },
  ]
}

measure('stage drive', async () => [odometerError(), ...(await workForAFix())])
