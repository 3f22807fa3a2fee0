// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test } from 'vitest'
import { windowAround } from './mapWindow'
import { RouteLines } from './RouteLines'

/**
 * Roughly 20 km long, so 5000 m walked still leaves a rest that would be coloured if the trip
 * weren't over.
 */
const LINE = [
  { lat: 40.1, lng: 94.6 },
  { lat: 40.2, lng: 94.8 },
]

test.each([
  ['before a trip it is the way that lies ahead', false, 0, true],
  ['of one that ended early the rest is left white', true, 5000, false],
])('a route in small: %s', (_, isOver, walkedAlongM, hasColour) => {
  const window = windowAround(LINE[0] as (typeof LINE)[0], 10, { width: 360, height: 200 })
  const looks = { thumbnail: true, focusPoint: null, guidePath: null, straight: null }
  const { container } = render(<RouteLines {...window} {...looks} line={LINE} {...{ isOver, walkedAlongM }} />)
  // Only the coloured stroke refers to a gradient by url; the white one below it has a plain
  // colour and doesn't match.
  expect(container.querySelector('path[stroke^="url"]') !== null).toBe(hasColour)
})
