// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { MapControls } from './MapControls'

const nothing = () => {}
const actions = { turnNorth: nothing, zoomIn: nothing, zoomOut: nothing, followAgain: nothing }

// A key takes 44 px and a gap of 8, with 12 px below the column: places = floor((height - 4) /
// 52). The heights therefore give 5, 3, 2 and 1 places. The order of the labels is checked too.
test.each([
  ['a high map', 288, ['切换成前进方向朝上', '放大', '缩小', '回到我']],
  ['390 × 844 with a large roadbook', 176, ['放大', '缩小', '回到我']],
  ['360 × 640 with a large roadbook', 119, ['放大', '缩小']],
  ['320 × 568 with a large roadbook', 99, ['回到我']],
])('the keys that fit on %s', (_, height, expected) => {
  render(<MapControls {...actions} isNorthUp isFitted={false} mayFollow height={height} />)
  expect(screen.getAllByRole('button').map((button) => button.getAttribute('aria-label'))).toEqual(expected)
})
