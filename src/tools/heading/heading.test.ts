/*
 * Pins the heading rules and the texts made from them, mostly at their limits: the wrap at north,
 * the least speed, the hold time, the tones and the rounding of coordinates. The heading steps are
 * chained, each starting from a state returned before.
 */
import { expect, test } from 'vitest'
import { capAdvice, formatDecimal, formatDms, positionText } from './compass'
import {
  capDeviation,
  EMPTY_HEADING,
  headingAt,
  headingDelta,
  headingDirection,
  parseCap,
  stepCap,
  stepHeading,
} from './heading'

// Turns go the short way across north, and a half turn is +180 from either side.
test.each([
  [350, 10, 20],
  [10, 350, -20],
  [0, 180, 180],
  [180, 0, 180],
])('the turn from %i to %i', (from, to, turn) => {
  expect(headingDelta(from, to)).toBe(turn)
})

test('the heading follows the course while the car moves, and keeps the last one', () => {
  const sample = (gpsDeg: number | null, speedMps: number | null, at: number) => ({ gpsDeg, speedMps, at })
  expect(stepHeading(EMPTY_HEADING, sample(90, 1.39, 0))).toEqual(EMPTY_HEADING)
  const moving = stepHeading(EMPTY_HEADING, sample(350, 1.4, 1000))
  expect(moving).toEqual({ deg: 350, live: true, at: 1000 })
  // One second takes over 1 - 1/e, about 0.632, of the 20° turn: 350 + 12.64 wraps to 2.64.
  expect(stepHeading(moving, sample(10, 20, 2000)).deg).toBeCloseTo(2.64, 2)
  const parked = stepHeading(moving, sample(null, 0, 2000))
  // `at` stays at the last course, not at the stop.
  expect(parked).toEqual({ deg: 350, live: false, at: 1000 })
  // After a stop the new course is taken whole, without smoothing.
  expect(stepHeading(parked, sample(170, 5, 3000)).deg).toBe(170)
  expect([4000, 4001].map((now) => headingAt(moving, now).live)).toEqual([true, false])
})

// In the third row -5.5 rounds up to -5, which still counts as on course.
test.each([
  [245, 245, 0, 'ok', '正对目标'],
  [250, 245, 5, 'ok', '对了（偏右 5°）'],
  [239.5, 245, -5, 'ok', '对了（偏左 5°）'],
  [265, 245, 20, 'warn', '偏右 20° · 往左修'],
  [339, 360, -21, 'bad', '偏左 21° · 往右修'],
])('heading %f with the target %i', (heading, target, delta, tone, text) => {
  expect(capDeviation(heading, target)).toEqual({ delta, tone, text })
})

test('names, advice and targets', () => {
  // Sectors are centred on their direction: 337.5 / 45 = 7.5 rounds to 8, which wraps to north.
  expect([22.4, 22.5, 337.4, 337.5].map((deg) => headingDirection(deg).name)).toEqual(['北', '东北', '西北', '北'])
  expect([2.4, 2.5, -2.5].map(capAdvice)).toEqual(['已对准', '偏左 3°，向右', '偏右 3°，向左'])
  expect([' 245 ', '360', '361', '-1', '12.5', '0x1', ''].map(parseCap)).toEqual([245, 0, null, null, null, null, null])
  expect([stepCap(5, 90, -10), stepCap(null, 44.6, 1), stepCap(null, null, 10)]).toEqual([355, 46, 10])
})

test('coordinates', () => {
  expect(formatDms(39.9042, 116.4074)).toEqual({ lat: `N 39°54'15.1"`, lng: `E 116°24'26.6"` })
  // 0.99999° rounds to 36000 tenths of a second and carries into a full degree.
  expect(formatDms(-33.5, 0.99999)).toEqual({ lat: `S 33°30'00.0"`, lng: `E 1°00'00.0"` })
  expect(formatDecimal(39.9042, 116.4074)).toBe('39.904200, 116.407400')
  expect(positionText({ lat: 0, lng: 0, accuracyM: 4.66 })).toBe(
    `我的位置：N 0°00'00.0" E 0°00'00.0"（0.000000, 0.000000，WGS-84） 精度约 5 米`,
  )
})
