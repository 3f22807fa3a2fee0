// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { topRow } from './TripRoadbook'

// With a gap of 6 around them, rows 1 and 2 need 6 + 96 + 86 = 188: 200 holds both, 150 doesn't.
test.each([
  ['both fit', 2, 200, 1],
  ['the next turn would be cut', 2, 150, 2],
  ['the first row has none before it', 0, 150, 0],
  ['not laid out yet, on a low list', 4, 150, 4],
])('the row at the top of the list: %s', (_, followed, room, expected) => {
  expect(topRow(followed, [80, 90, 80, undefined, undefined], room)).toBe(expected)
})
