import type { SourceStatus } from '@/capture/sources/gpsSource'
import { now } from '@/platform/clock'
import { batteryPercent, isBatteryLow } from './batteryCheck'

// What a phone has to be before a timed stage, and what the driver can do about the rest.

/** A fix counts as fresh below this age. */
export const FRESH_FIX_MS = 60_000
const POOR_ACCURACY_M = 50

/** The blocking issue for which a source may know a better reason. */
export const GENERIC_NO_FIX_ISSUE = '尚未获得有效定位'

export interface PrecheckReport {
  /** The approximate position counts as denied, except beside an outside receiver. */
  locationPermission: 'granted' | 'denied' | 'restricted' | 'unknown'
  /** The user has allowed the approximate position only. */
  isApproximate?: true
  /** The accuracy of the last fresh fix. */
  locationAccuracyM: number | null
  locationProvider: 'device'
  hasRecentFix: boolean
  networkReachable: boolean
  networkType: null
  roadbookCached: boolean
  pendingPoints: number
  pendingNodePasses: number
  appVersion: null
  deviceModel: 'android'
  /** 0 to 1. */
  batteryLevel: number | null
  batteryCharging: boolean
  batteryOptimized: boolean
}

export const NO_NETWORK_ISSUE = '当前网络不可用，GPS 数据将先保存在本地，恢复后可在路书页补传'
const NO_PERMISSION_ISSUE = '定位权限未授予'
const APPROXIMATE_ISSUE = '只给了大概位置'

export interface PrecheckResult {
  result: 'ok' | 'warning' | 'blocked' | (string & {})
  /** What keeps the driver from starting comes first. */
  issues: string[]
  checkedAt: string
}

export interface PrecheckRow {
  key: 'location' | 'roadbook' | 'battery' | 'power' | 'network' | 'pending'
  tone: 'ok' | 'warn' | 'bad'
  label: string
  hint?: string
  /** The system's settings can mend it. */
  openSettings?: true
  /** Before that, the system can be asked once more for the exact position. */
  asksExactLocation?: true
}

const hasPoorAccuracy = ({ locationAccuracyM }: PrecheckReport) =>
  locationAccuracyM !== null && locationAccuracyM > POOR_ACCURACY_M

const hasLowBattery = ({ batteryLevel, batteryCharging }: PrecheckReport) =>
  isBatteryLow({ level: batteryLevel, charging: batteryCharging })

const hasPending = ({ pendingPoints, pendingNodePasses }: PrecheckReport) => pendingPoints > 0 || pendingNodePasses > 0

const rounded = (metres: number | null) => `${Math.round(metres ?? 0)} m`

const permissionIssue = ({ isApproximate }: PrecheckReport) => (isApproximate ? APPROXIMATE_ISSUE : NO_PERMISSION_ISSUE)

/** The verdict when the server can't be asked. */
export function evaluatePrecheckLocally(report: PrecheckReport): PrecheckResult {
  const blocking: string[] = []
  const warnings: string[] = []
  if (report.locationPermission !== 'granted') blocking.push(permissionIssue(report))
  else if (!report.hasRecentFix) blocking.push(GENERIC_NO_FIX_ISSUE)
  else if (hasPoorAccuracy(report)) warnings.push(`定位精度较差（${rounded(report.locationAccuracyM)}）`)
  if (!report.roadbookCached) blocking.push('本地未缓存该赛段路书')
  if (!report.networkReachable) warnings.push(NO_NETWORK_ISSUE)
  if (hasPending(report)) {
    warnings.push(`仍有待补传数据（GPS ${report.pendingPoints} 点 / 节点 ${report.pendingNodePasses} 条）`)
  }
  if (hasLowBattery(report)) warnings.push(`电量 ${batteryPercent(report.batteryLevel ?? 0)}，没在充电`)
  if (report.batteryOptimized) warnings.push('会被省电限制，可能被系统停掉定位')
  return {
    result: blocking.length > 0 ? 'blocked' : warnings.length > 0 ? 'warning' : 'ok',
    issues: [...blocking, ...warnings],
    checkedAt: new Date(now()).toISOString(),
  }
}

type Source = Pick<SourceStatus, 'state' | 'lastError'>

export const shouldRestartLocationSource = ({ state, lastError }: Source, hasFreshFix: boolean): boolean =>
  !hasFreshFix && (['error', 'unsupported', 'stopped'].includes(state) || Boolean(lastError))

/** The server calls an approximate position a missing permission. */
export const namePermissionIssue = (issues: string[], report: PrecheckReport): string[] =>
  issues.map((issue) => (issue === NO_PERMISSION_ISSUE ? permissionIssue(report) : issue))

/** The source's own reason says more than that there is no fix. */
export function addLocationSourceIssue(issues: string[], { lastError }: Source, hasFreshFix: boolean): string[] {
  if (hasFreshFix || !lastError) return issues
  return [...new Set([...issues.filter((issue) => issue !== GENERIC_NO_FIX_ISSUE), lastError])]
}

function locationRow(report: PrecheckReport): PrecheckRow {
  const { locationPermission, hasRecentFix, locationAccuracyM } = report
  const row = { key: 'location' } as const
  if (report.isApproximate) {
    const hint = '赛段要用精确位置：大概位置判断不了过点'
    return { ...row, tone: 'bad', label: APPROXIMATE_ISSUE, hint, openSettings: true, asksExactLocation: true }
  }
  if (locationPermission !== 'granted') {
    const hint = '到系统设置里允许Ranvik使用精确位置'
    return { ...row, tone: 'bad', label: NO_PERMISSION_ISSUE, hint, openSettings: true }
  }
  if (!hasRecentFix) return { ...row, tone: 'bad', label: '还没有定位', hint: '到开阔的地方等一会儿，再重新检查' }
  if (hasPoorAccuracy(report)) {
    return {
      ...row,
      tone: 'warn',
      label: `定位精度较差（${rounded(locationAccuracyM)}）`,
      hint: '到开阔的地方会好一些',
    }
  }
  const hint = locationAccuracyM === null ? undefined : `精度 ${rounded(locationAccuracyM)}`
  return { ...row, tone: 'ok', label: '定位已出点', hint }
}

function batteryRow(report: PrecheckReport): PrecheckRow[] {
  if (report.batteryLevel === null) return []
  const label = `电量 ${batteryPercent(report.batteryLevel)}`
  if (hasLowBattery(report)) {
    const hint = '建议接上车充，别放在阳光直射处'
    return [{ key: 'battery', tone: 'warn', label: `${label}，没在充电`, hint }]
  }
  return [{ key: 'battery', tone: 'ok', label: report.batteryCharging ? `${label}，正在充电` : label }]
}

export function buildPrecheckRows(report: PrecheckReport): PrecheckRow[] {
  const rows: PrecheckRow[] = [
    locationRow(report),
    report.roadbookCached
      ? { key: 'roadbook', tone: 'ok', label: '路书已下载' }
      : { key: 'roadbook', tone: 'bad', label: '路书还没下载' },
    ...batteryRow(report),
  ]
  if (report.batteryOptimized) {
    const hint = '可能被系统停掉定位。到设置里把Ranvik的耗电设成「不受限制」'
    rows.push({ key: 'power', tone: 'bad', label: '会被省电限制', hint, openSettings: true })
  }
  if (!report.networkReachable) {
    rows.push({ key: 'network', tone: 'warn', label: '当前没有网络', hint: '轨迹先存在手机上，有网后自动补传' })
  }
  const { pendingPoints, pendingNodePasses } = report
  rows.push(
    hasPending(report)
      ? {
          key: 'pending',
          tone: 'warn',
          label: `还有待上传的数据（GPS ${pendingPoints} 点 / 过点 ${pendingNodePasses} 条）`,
        }
      : { key: 'pending', tone: 'ok', label: '待上传 0 个点' },
  )
  return rows
}
