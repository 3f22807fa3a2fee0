/*
 * Pins down the exact links handed to the map apps, the texts for distance and direction, and how
 * the preferred app is stored. The links are compared as whole strings, so the order of parameters
 * and the encoding count too. The storage tests go through the real load and save functions, with
 * the stored choice cleared before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import { writeSecret } from '@/platform/storage/secureStore'
import { wgs84ToGcj02 } from './chinaCoordinates'
import {
  appsForPlatform,
  bearingLabel,
  formatStraightDistance,
  loadPreferredNavApp,
  NAV_APPS,
  savePreferredNavApp,
  webNavigationUrl,
} from './navigationApps'

const urlOf = (id: string, name: string, platform: 'android' | 'ios' = 'android') =>
  NAV_APPS.find((app) => app.id === id)?.urlFor({ lat: 39.9, lng: 116.4, name }, platform)

/**
 * The encoded form of the name after trimming. Its '&' and '#' would otherwise end the parameter
 * or the query.
 */
const NAME = '%E6%8B%B1%E9%97%A8%20%26%20%231'

test.each([
  [
    'amap',
    'android',
    `amapuri://route/plan/?sourceApplication=Ranvik&dlat=39.900000&dlon=116.400000&dname=${NAME}&dev=1&t=0`,
  ],
  ['amap', 'ios', `iosamap://path?sourceApplication=Ranvik&dlat=39.900000&dlon=116.400000&dname=${NAME}&dev=1&t=0`],
  [
    'baidu',
    'android',
    `baidumap://map/direction?destination=latlng%3A39.900000%2C116.400000%7Cname%3A${NAME}&coord_type=wgs84&mode=driving&src=com.ranvik.mobile`,
  ],
  [
    'tencent',
    'android',
    `qqmap://map/routeplan?type=drive&to=${NAME}&tocoord=39.901404,116.406243&referer=com.ranvik.mobile`,
  ],
  ['apple', 'ios', `maps://?daddr=39.901404,116.406243&dirflg=d&q=${NAME}`],
  ['system', 'android', `geo:39.900000,116.400000?q=39.900000,116.400000(${NAME})`],
] as const)('%s on %s', (id, platform, url) => {
  expect(urlOf(id, ' 拱门 & #1 ', platform)).toBe(url)
})

test('a place without a name, and the web page, which wants the longitude first', () => {
  expect(webNavigationUrl({ lat: 39.9, lng: 116.4, name: '  ' })).toMatch(
    /\/navigation\?to=116\.400000,39\.900000,%E5%8F%91%E8%BD%A6%E5%9C%B0%E7%82%B9&mode=car&coordinate=wgs84&callnative=1$/,
  )
})

test('positions outside the shifted region stay', () => {
  // Exact equality: outside the box no arithmetic touches the numbers. The second case sits right
  // on the western border, which still belongs to the shifted region.
  expect(wgs84ToGcj02(48.85, 2.35)).toEqual({ lat: 48.85, lng: 2.35 })
  expect(wgs84ToGcj02(40, 72.004)).not.toEqual({ lat: 40, lng: 72.004 })
})

test('distances and directions in words', () => {
  // The unit is picked before rounding: 999.6 is below 1000 and so reads '1000 m', and 99,999
  // still gets its decimal. From 100,000 on, kilometres are whole.
  expect([0, 999.6, 1000, 1250, 99_999, 250_000].map(formatStraightDistance)).toEqual([
    '0 m',
    '1000 m',
    '1.0 km',
    '1.3 km',
    '100.0 km',
    '250 km',
  ])
  const here = { lat: 0, lng: 0 }
  const towards = [
    { lat: 1, lng: 0 },
    { lat: 1, lng: 1 },
    { lat: 0, lng: -1 },
    { lat: 1, lng: -0.1 },
  ]
  // The last place lies slightly west of north, at about 354 degrees. That rounds to step 8, which
  // has to wrap round to the first label.
  expect(towards.map((place) => bearingLabel(here, place))).toEqual(['北', '东北', '西', '北'])
})

beforeEach(() => savePreferredNavApp(null))

test('the remembered app', async () => {
  expect(appsForPlatform('android').map(({ id }) => id)).toEqual(['amap', 'baidu', 'tencent', 'system'])
  await savePreferredNavApp('baidu')
  expect(await loadPreferredNavApp()).toBe('baidu')
  // Written past the typed save function, to show that an id absent from NAV_APPS loads as null.
  await writeSecret('ranvik-nav-app', 'waze')
  expect(await loadPreferredNavApp()).toBeNull()
})
