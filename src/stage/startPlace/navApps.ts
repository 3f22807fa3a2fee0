/*
 * Builds the links that hand the start over to a navigation app, and the texts for how far and in
 * which direction it lies. A table holds one entry for each app with its platforms, its probe and
 * a function that makes its link from a WGS-84 target. Callers narrow the table to a platform,
 * probe what is installed and then call the entry's `url`. The driver's preferred app is kept in
 * the secure store, and failures there are swallowed.
 */
import { bearingDegrees, type GeoPoint } from '@/execution/geodesy'
import { deleteSecret, readSecret, writeSecret } from '@/platform/secureStore'
import { oneOf } from '@/server/readers'
import { wgs84ToGcj02 } from './gcj02'

// The navigation apps that can take a driver to the start, each with the link that opens it.

/** In WGS-84 degrees. */
export interface NavTarget extends GeoPoint {
  name?: string | null
}

/**
 * The stored choice is matched against this list when it is read, so renaming an id makes drivers'
 * earlier choices read as none.
 */
const NAV_APP_IDS = ['amap', 'baidu', 'tencent', 'apple', 'system'] as const
export type NavAppId = (typeof NAV_APP_IDS)[number]
type PlatformName = 'android' | 'ios'

export interface NavApp {
  id: NavAppId
  label: string
  /** When the system can open this, the app is there. */
  probeUrl: string | null
  platforms: readonly PlatformName[]
  url: (target: NavTarget, platform: PlatformName) => string
}

const DISPLAY_NAME = 'Ranvik'
const PACKAGE_ID = 'com.ranvik.mobile'
const WEB_NAVIGATION_HOST = 'uri.amap.com'
const CHOICE_KEY = 'ranvik-nav-app'

/**
 * A name of blanks alone is trimmed to an empty string, so `||` is needed here: `??` would let it
 * through.
 */
const nameOf = ({ name }: NavTarget) => name?.trim() || '发车地点'
const encodedName = (target: NavTarget) => encodeURIComponent(nameOf(target))
/**
 * Six decimals are about a tenth of a metre in latitude.
 */
const degrees = (value: number) => value.toFixed(6)
const latLng = ({ lat, lng }: GeoPoint) => `${degrees(lat)},${degrees(lng)}`
/**
 * For the links that don't say which coordinate system they use.
 */
const shifted = ({ lat, lng }: GeoPoint) => latLng(wgs84ToGcj02(lat, lng))

/** As its parts stand: what needs encoding is encoded already. */
const link = (base: string, query: Record<string, string>) =>
  `${base}?${Object.entries(query)
    .map(([key, value]) => `${key}=${value}`)
    .join('&')}`

export const NAV_APPS: readonly NavApp[] = [
  {
    id: 'amap',
    label: '高德地图',
    probeUrl: null,
    platforms: ['android', 'ios'],
    // The position goes out unshifted and `dev` leaves the shift to the app. Shifting it here as
    // well would move the target twice.
    url: (target, platform) =>
      link(platform === 'ios' ? 'iosamap://path' : 'amapuri://route/plan/', {
        sourceApplication: encodeURIComponent(DISPLAY_NAME),
        dlat: degrees(target.lat),
        dlon: degrees(target.lng),
        dname: encodedName(target),
        dev: '1',
        t: '0',
      }),
  },
  {
    id: 'baidu',
    label: '百度地图',
    probeUrl: 'baidumap://',
    platforms: ['android', 'ios'],
    // The whole destination is encoded in one go, so it takes the plain name: `encodedName` would
    // be encoded twice. `coord_type` names the system, so the position stays unshifted.
    url: (target) =>
      link('baidumap://map/direction', {
        destination: encodeURIComponent(`latlng:${latLng(target)}|name:${nameOf(target)}`),
        coord_type: 'wgs84',
        mode: 'driving',
        src: PACKAGE_ID,
      }),
  },
  {
    id: 'tencent',
    label: '腾讯地图',
    probeUrl: 'qqmap://',
    platforms: ['android', 'ios'],
    url: (target) =>
      link('qqmap://map/routeplan', {
        type: 'drive',
        to: encodedName(target),
        tocoord: shifted(target),
        referer: PACKAGE_ID,
      }),
  },
  {
    id: 'apple',
    label: 'Apple 地图',
    probeUrl: 'maps://',
    platforms: ['ios'],
    url: (target) => link('maps://', { daddr: shifted(target), dirflg: 'd', q: encodedName(target) }),
  },
  {
    id: 'system',
    label: '其他地图应用',
    probeUrl: null,
    platforms: ['android'],
    url: (target) => link(`geo:${latLng(target)}`, { q: `${latLng(target)}(${encodedName(target)})` }),
  },
]

export const appsForPlatform = (platform: PlatformName): NavApp[] =>
  NAV_APPS.filter(({ platforms }) => platforms.includes(platform))

/** Null for an app that needs no test. */
export function probeUrlFor({ id, probeUrl }: NavApp, platform: PlatformName): string | null {
  // The scheme of this app differs by platform, which one `probeUrl` in the table can't express,
  // so its null there doesn't mean that no test is needed.
  if (id !== 'amap') return probeUrl
  return platform === 'ios' ? 'iosamap://' : 'amapuri://'
}

/** For a phone without a navigation app. */
export const webNavigationUrl = (target: NavTarget): string =>
  link(`https://${WEB_NAVIGATION_HOST}/navigation`, {
    to: `${degrees(target.lng)},${degrees(target.lat)},${encodedName(target)}`,
    mode: 'car',
    coordinate: 'wgs84',
    callnative: '1',
  })

/**
 * Whole metres below 1 km, one decimal below 100 km, whole kilometres from there: 12 340 m give
 * 12.3 km and 123 456 m give 123 km.
 */
export function formatStraightDistance(metres: number): string {
  if (metres < 1000) return `${Math.round(metres)} m`
  // Rounded before it is divided: 1250 m are 1.3 km, and `toFixed` would cut some halves.
  return metres < 100_000 ? `${(Math.round(metres / 100) / 10).toFixed(1)} km` : `${Math.round(metres / 1000)} km`
}

/**
 * Clockwise from north in steps of 45 degrees; the index below relies on this order.
 */
const DIRECTIONS = ['北', '东北', '东', '东南', '南', '西南', '西', '西北'] as const

/**
 * Each label covers 22.5 degrees to both sides: 100 / 45 rounds to 2, east. 350 / 45 rounds to 8,
 * which the modulo folds back to north.
 */
export const bearingLabel = (from: GeoPoint, to: GeoPoint): string =>
  DIRECTIONS[Math.round(bearingDegrees(from, to) / 45) % 8] ?? '北'

/** The app that the driver wants to be taken without being asked. Never fails. */
export const loadPreferredNavApp = (): Promise<NavAppId | null> =>
  readSecret(CHOICE_KEY).then(
    (id) => oneOf(id, NAV_APP_IDS, null),
    () => null,
  )

/**
 * Null forgets the choice. A failed write isn't reported, so the promise resolving doesn't prove
 * that the choice was kept.
 */
export const savePreferredNavApp = (id: NavAppId | null): Promise<void> =>
  (id ? writeSecret(CHOICE_KEY, id) : deleteSecret(CHOICE_KEY)).catch(() => {})
