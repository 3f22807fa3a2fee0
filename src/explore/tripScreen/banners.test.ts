// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { withRoom } from './banners'

test.each([
  ['near off notice', 140, 'near off notice'],
  ['near off notice', 139, 'near notice'],
  ['near off notice', 60, 'notice'],
  ['near off', 60, 'near'],
  ['near off', 10, 'near'],
  ['', 10, ''],
])('of the banners "%s", %i px have room for "%s"', (keys, room, shown) => {
  const heights: Record<string, number> = { near: 58, off: 37, notice: 21 }
  const banners = keys.split(' ').map((key) => ({ key }))
  expect(withRoom(banners, room, ({ key }) => heights[key] ?? 0).map(({ key }) => key)).toEqual(shown.split(' '))
})
