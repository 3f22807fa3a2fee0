/*
 * Builds the links that start driving navigation in each supported map app, and keeps the user's
 * preferred app in storage. NAV_APPS is the central table: filtering by platform, probing and
 * validating a stored id all read from it. Targets come in as WGS-84, and the entries that need
 * GCJ-02 convert them while building their link. Nothing here opens a link; callers get strings.
 */
import { bearingDegrees } from '@/execution/geodesy'
import { buildSettings } from '@/platform/buildSettings'
import { deleteSecret, readSecret, writeSecret } from '@/platform/storage/secureStore'
import { textOrNull } from '@/server/readers'
import { distanceText } from '@/ui/texts/distance'
import { wgs84ToGcj02 } from './chinaCoordinates'

// The apps that can lead to a place, each with the link it wants. Places are in WGS-84 degrees.

export interface NavTarget {
  lat: number
  lng: number
  name?: string | null
}

export type NavAppId = 'amap' | 'baidu' | 'tencent' | 'apple' | 'system'

export interface NavApp {
  id: NavAppId
  label: string
  /** Can be opened when the app is on the phone. Null where there is nothing to ask for. */
  probeUrl: string | null
  platforms: readonly string[]
  urlFor: (target: NavTarget, platform: string) => string
}

const APP_NAME = 'Ranvik'
const PACKAGE_ID = 'com.ranvik.mobile'
/**
 * The build settings can name another host; without a usable value there the default applies.
 */
const WEB_NAVIGATION_HOST = textOrNull(buildSettings.extra?.webNavigationHost) ?? 'uri.amap.com'

/**
 * Six decimals are about a tenth of a metre, and toFixed never writes tiny values with an
 * exponent, which a link could not carry.
 */
const fixed = (degrees: number) => degrees.toFixed(6)
/**
 * A name of only spaces trims to an empty string and gets the general label as well, so the name
 * is never blank.
 */
const nameOf = ({ name }: NavTarget) => name?.trim() || '发车地点'
const encodedName = (target: NavTarget) => encodeURIComponent(nameOf(target))
/**
 * Joins the values as they are. Whoever adds a parameter must encode it first if it can hold
 * reserved characters.
 */
const link = (base: string, parameters: [string, string][]) =>
  `${base}?${parameters.map((parameter) => parameter.join('=')).join('&')}`

function gcj02({ lat, lng }: NavTarget): string {
  const place = wgs84ToGcj02(lat, lng)
  return `${fixed(place.lat)},${fixed(place.lng)}`
}

/**
 * The order here is the order in which the apps are offered, since the platform filter keeps it.
 */
export const NAV_APPS: readonly NavApp[] = [
  {
    id: 'amap',
    label: '高德地图',
    probeUrl: null,
    platforms: ['android', 'ios'],
    urlFor: (target, platform) =>
      link(platform === 'ios' ? 'iosamap://path' : 'amapuri://route/plan/', [
        ['sourceApplication', encodeURIComponent(APP_NAME)],
        ['dlat', fixed(target.lat)],
        ['dlon', fixed(target.lng)],
        ['dname', encodedName(target)],
        ['dev', '1'],
        ['t', '0'],
      ]),
  },
  {
    id: 'baidu',
    label: '百度地图',
    probeUrl: 'baidumap://',
    platforms: ['android', 'ios'],
    // Encodes the whole destination in one go, so it takes the raw nameOf; encodedName would
    // encode the name twice.
    urlFor: (target) =>
      link('baidumap://map/direction', [
        ['destination', encodeURIComponent(`latlng:${fixed(target.lat)},${fixed(target.lng)}|name:${nameOf(target)}`)],
        ['coord_type', 'wgs84'],
        ['mode', 'driving'],
        ['src', PACKAGE_ID],
      ]),
  },
  {
    id: 'tencent',
    label: '腾讯地图',
    probeUrl: 'qqmap://',
    platforms: ['android', 'ios'],
    // Carries no field for the coordinate system, so the point is shifted before it goes in.
    urlFor: (target) =>
      link('qqmap://map/routeplan', [
        ['type', 'drive'],
        ['to', encodedName(target)],
        ['tocoord', gcj02(target)],
        ['referer', PACKAGE_ID],
      ]),
  },
  {
    id: 'apple',
    label: 'Apple 地图',
    probeUrl: 'maps://',
    platforms: ['ios'],
    urlFor: (target) =>
      link('maps://', [
        ['daddr', gcj02(target)],
        ['dirflg', 'd'],
        ['q', encodedName(target)],
      ]),
  },
  {
    id: 'system',
    label: '其他地图应用',
    probeUrl: null,
    platforms: ['android'],
    // The place appears twice: as the position itself, and in the query, where the name in
    // brackets labels it.
    urlFor: (target) => {
      const place = `${fixed(target.lat)},${fixed(target.lng)}`
      return link(`geo:${place}`, [['q', `${place}(${encodedName(target)})`]])
    },
  },
]

export const appsForPlatform = (platform: string): NavApp[] =>
  NAV_APPS.filter(({ platforms }) => platforms.includes(platform))

/**
 * One app can have a different scheme on each platform, which a single probeUrl can't express, so
 * its table entry is null and the answer comes from here. For the other entries null means that no
 * probe is needed.
 */
export function probeUrlFor({ id, probeUrl }: NavApp, platform: string): string | null {
  if (id !== 'amap') return probeUrl
  return platform === 'ios' ? 'iosamap://' : 'amapuri://'
}

/** For phones without such an app. */
export const webNavigationUrl = (target: NavTarget): string =>
  link(`https://${WEB_NAVIGATION_HOST}/navigation`, [
    ['to', `${fixed(target.lng)},${fixed(target.lat)},${encodedName(target)}`],
    ['mode', 'car'],
    ['coordinate', 'wgs84'],
    ['callnative', '1'],
  ])

export const formatStraightDistance = (metres: number): string => distanceText(metres, { wholeFrom: 100_000 })

const DIRECTIONS = ['北', '东北', '东', '东南', '南', '西南', '西', '西北']

/**
 * Each label covers 45 degrees around its direction. A bearing of 100 gives 2.2, rounds to 2 and
 * reads '东'; 350 rounds to 8 and wraps to 0, '北'.
 */
export const bearingLabel = (from: { lat: number; lng: number }, to: { lat: number; lng: number }): string =>
  DIRECTIONS[Math.round(bearingDegrees(from, to) / 45) % 8] ?? ''

const PREFERRED_KEY = 'ranvik-nav-app'

/** The app that the user wants from now on. Never rejects. */
export async function loadPreferredNavApp(): Promise<NavAppId | null> {
  // A failed read counts as no preference. The lookup after it also drops ids that the table
  // doesn't know.
  const stored = await readSecret(PREFERRED_KEY).catch(() => null)
  return NAV_APPS.find(({ id }) => id === stored)?.id ?? null
}

/**
 * Null deletes the entry. Storage errors are swallowed, so callers needn't wait, but a choice may
 * then be gone at the next load.
 */
export const savePreferredNavApp = (id: NavAppId | null): Promise<void> =>
  (id ? writeSecret(PREFERRED_KEY, id) : deleteSecret(PREFERRED_KEY)).catch(() => {})
