/*
 * Pins the drawing of a turn by sending boxes through resolveTurnAngle into buildTulipPaths and
 * comparing the path text, so changed lengths, limits or rounding show up here.
 */
import { expect, test } from 'vitest'
import { box } from '../../../../test/roadbookBoxes'
import { buildTulipPaths, buildTulipSvg, resolveTurnAngle } from './tulipDrawing'

// The table's keys are case-sensitive: "Left" finds no angle and is drawn straight on.
test.each([
  ['straight', 'M135 54 L120 34 L105 54', false],
  ['keep_left', 'M121.1 51.2 L100.2 37.5 L92.9 61.4', false],
  ['slight_right', 'M157.5 75.7 L161 51 L136.3 54.5', true],
  ['left', 'M82 77 L62 92 L82 107', true],
  ['sharp_right', 'M136.3 129.5 L161 133 L157.5 108.3', true],
  ['uturn', 'M61 104 L76 124 L91 104', true],
  ['Left', 'M135 54 L120 34 L105 54', false],
])('the arrow of a turn "%s"', (turnType, arrow, leavesTheRoad) => {
  const paths = buildTulipPaths(resolveTurnAngle(box({ turnType })))
  expect(paths.arrow).toBe(arrow)
  expect(paths.context !== null).toBe(leavesTheRoad)
})

// The number wins over turnType. 155 is the last angle with a straight exit; -190 becomes 170, a
// U-turn to the right at 120 + 44 = 164.
test.each([
  [155, '144.5 144.6'],
  [156, '164 124'],
  [-170, '76 124'],
  [540, '76 124'],
  [-190, '164 124'],
])('a turn of %d degrees ends at %s', (turnAngleDeg, end) => {
  const { route } = buildTulipPaths(resolveTurnAngle(box({ turnAngleDeg, turnType: 'left' })))
  expect(route.endsWith(`L${end}`)).toBe(true)
})

test('a drawing without a turn is a straight arrow and nothing that is no drawing', () => {
  expect(buildTulipSvg(null)).toBe(buildTulipSvg(0))
  expect(buildTulipSvg(0)).not.toMatch(/null|NaN/)
})
