/*
 * Checks the phone's own judgement before a stage, with plain report objects and no device or
 * server. One complete good report serves as the base, and each case overrides just the fields it
 * is about. Covered are the verdict with its ordered issues, the rows shown to the driver, and the
 * handling of a location source that has failed.
 */
import { expect, test } from 'vitest'
import {
  addLocationSourceIssue,
  buildPrecheckRows,
  evaluatePrecheckLocally,
  GENERIC_NO_FIX_ISSUE,
  type PrecheckReport,
  shouldRestartLocationSource,
} from './precheck'

/**
 * Yields 'ok' without any issue, so whatever a case reports comes from its own changes.
 */
const READY: PrecheckReport = {
  locationPermission: 'granted',
  locationAccuracyM: 6,
  locationProvider: 'device',
  hasRecentFix: true,
  networkReachable: true,
  networkType: null,
  roadbookCached: true,
  pendingPoints: 0,
  pendingNodePasses: 0,
  appVersion: null,
  deviceModel: 'android',
  batteryLevel: 0.8,
  batteryCharging: false,
  batteryOptimized: false,
}

// Each entry holds a name, the changes, the verdict and the issues in order. The limits are
// exclusive: 50 m and a level of 0.3 still pass, while 50.6 m warns and is written as 51 m.
test.each<[string, Partial<PrecheckReport>, string, string[]]>([
  ['all is well', {}, 'ok', []],
  ['the limits themselves are fine', { locationAccuracyM: 50, batteryLevel: 0.3 }, 'ok', []],
  ['an empty phone on the charger', { batteryLevel: 0.1, batteryCharging: true }, 'ok', []],
  ['a poor fix', { locationAccuracyM: 50.6 }, 'warning', ['定位精度较差（51 m）']],
  [
    'without permission the fix is not judged',
    { locationPermission: 'denied', hasRecentFix: false, locationAccuracyM: 90 },
    'blocked',
    ['定位权限未授予'],
  ],
  [
    'the approximate position is none for a stage',
    { locationPermission: 'denied', isApproximate: true, locationAccuracyM: 2000 },
    'blocked',
    ['只给了大概位置'],
  ],
  [
    'everything wrong, the worst first',
    {
      hasRecentFix: false,
      roadbookCached: false,
      networkReachable: false,
      pendingPoints: 12,
      pendingNodePasses: 2,
      batteryLevel: 0.12,
      batteryOptimized: true,
    },
    'blocked',
    [
      GENERIC_NO_FIX_ISSUE,
      '本地未缓存该赛段路书',
      '当前网络不可用，GPS 数据将先保存在本地，恢复后可在路书页补传',
      '仍有待补传数据（GPS 12 点 / 节点 2 条）',
      '电量 12%，没在充电',
      '会被省电限制，可能被系统停掉定位',
    ],
  ],
])('the verdict without a server: %s', (_, changes, result, issues) => {
  // toMatchObject leaves checkedAt out, which depends on the clock, but still compares the issues
  // in full, with their order and number.
  expect(evaluatePrecheckLocally({ ...READY, ...changes })).toMatchObject({ result, issues })
})

test('each row says what to do, and those without a subject are left out', () => {
  // Squeezes a row into one line, with an arrow where the settings can help. Hints aren't
  // compared.
  const rows = (changes: Partial<PrecheckReport>) =>
    buildPrecheckRows({ ...READY, ...changes }).map(
      ({ key, tone, label, openSettings }) => `${key} ${tone} ${label}${openSettings ? ' →' : ''}`,
    )
  expect(rows({})).toEqual([
    'location ok 定位已出点',
    'roadbook ok 路书已下载',
    'battery ok 电量 80%',
    'pending ok 待上传 0 个点',
  ])
  // An unknown battery level removes the battery row, while the power row depends on its own flag
  // and stays.
  expect(
    rows({ locationPermission: 'restricted', batteryLevel: null, batteryOptimized: true, networkReachable: false }),
  ).toEqual([
    'location bad 定位权限未授予 →',
    'roadbook ok 路书已下载',
    'power bad 会被省电限制 →',
    'network warn 当前没有网络',
    'pending ok 待上传 0 个点',
  ])
})

test('the reason of a failed source takes the place of the general one', () => {
  const off = { state: 'error' as const, lastError: '定位服务未开启' }
  // The general issue is taken out and the source's reason goes to the end, so '电量低' moves to the
  // front.
  expect(addLocationSourceIssue([GENERIC_NO_FIX_ISSUE, '电量低'], off, false)).toEqual(['电量低', '定位服务未开启'])
  expect(addLocationSourceIssue(['电量低'], off, true)).toEqual(['电量低'])
  // The same failed source is restarted or left alone depending solely on whether a fresh fix
  // exists.
  expect(shouldRestartLocationSource(off, false)).toBe(true)
  expect(shouldRestartLocationSource(off, true)).toBe(false)
  expect(shouldRestartLocationSource({ state: 'running', lastError: null }, false)).toBe(false)
})
