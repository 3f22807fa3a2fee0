// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createLocalJourney } from '../journey/localJourney'
import { bannersOf, type Happening, withRoom } from './banners'

test.each([
  ['has another route open', 'full', 'town', '「老城」还没结束'],
  ['has this very route open', 'full', 'dunes', '另一台手机上的旅程还没结束'],
  ['has none open', 'full', null, '不收。'],
  ['has one open, which is nothing to a trip that stays here', 'none', 'town', undefined],
] as const)('while the server keeps a trip out and another phone %s', (_, scope, openId, told) => {
  const journey = { ...createLocalJourney('dunes', 0, undefined, scope), refusal: '不收。' }
  // The cast allows a live run with just the fields `bannersOf` reads here. With no approach, no
  // distance off the route and no finish zone, the refusal is the first banner.
  const live = { journey, approach: null, offRouteM: null, isInFinishZone: false } as unknown as Happening['live']
  const openElsewhere = openId && { routeId: openId, routeName: '老城' }
  const [banner] = bannersOf({ live, notice: null, openElsewhere, isEnding: false, onFinish: () => {} })
  expect((banner?.props as { text?: string } | undefined)?.text).toBe(told)
})

// Each banner costs its height plus the gap of 8, the notice first. For all three: 29 + 66 + 45 =
// 140, so 140 fits exactly and 139 drops 'off'. At 10, 'near' stays although it needs 66, as one
// banner is kept in any case.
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
  // The result is compared in the given order, although the notice is weighed first.
  expect(withRoom(banners, room, ({ key }) => heights[key] ?? 0).map(({ key }) => key)).toEqual(shown.split(' '))
})
