/*
 * Gathers the state of the phone into one report and sends it to the server for a verdict.
 * Collecting turns its failures into values such as 'unknown' or false, so a report always comes
 * out. Reporting does reject, and the kind of error tells the caller whether the server refused or
 * gave no judgement, in which case the phone's own verdict applies.
 */
import { now } from '@/platform/clock'
import { locationPermission } from '@/platform/permissions'
import { type ApiRequest, apiRequest, NetworkRequestError } from '@/server/apiRequest'
import { sentAgain } from '@/server/confirmed'
import { isUnjudged } from '@/server/meaning'
import { fieldsOf, textOrNull, textsOf } from '@/server/readers'
import { checkBattery } from './batteryCheck'
import { FRESH_FIX_MS, type PrecheckReport, type PrecheckResult } from './precheck'

const PROBE_TIMEOUT_MS = 4000
const REPORT_TIMEOUT_MS = 5000

export interface PrecheckInput extends Pick<PrecheckReport, 'roadbookCached' | 'pendingPoints' | 'pendingNodePasses'> {
  /** Device time of the last fresh fix. */
  lastFixAt: number | null
  lastAccuracyM: number | null
  /** The positions come from an outside receiver, and the phone's own needn't be exact. */
  hasReceiver?: boolean
}

async function permissionState(
  hasReceiver = false,
): Promise<Pick<PrecheckReport, 'locationPermission' | 'isApproximate'>> {
  try {
    const { granted, canAskAgain, android } = await locationPermission.check()
    // A coarse permission is granted as far as the system is concerned, but is reported as denied,
    // with isApproximate to tell the two apart. With an outside receiver it passes as granted.
    if (granted && android?.accuracy === 'coarse' && !hasReceiver) {
      return { locationPermission: 'denied', isApproximate: true }
    }
    // Denied means that the system can still ask the user; restricted means that it can't.
    return { locationPermission: granted ? 'granted' : canAskAgain ? 'denied' : 'restricted' }
  } catch {
    return { locationPermission: 'unknown' }
  }
}

/** A page of markup comes from a network that wants a sign-in, not from the server. */
const isNoPage = (text: string) => !/^\s*</.test(text)

/**
 * A refusal, a timeout and a sign-in page all count as unreachable.
 */
const probeNetwork = (): Promise<boolean> =>
  apiRequest('/healthz', { timeoutMs: PROBE_TIMEOUT_MS, isAnswer: isNoPage }).then(
    ({ ok }) => ok,
    () => false,
  )

/** Looks at the phone and asks the user for nothing. Never fails. */
export async function collectPrecheck(input: PrecheckInput): Promise<PrecheckReport> {
  // These three are taken out, so that known carries over just the fields that the report shares
  // with the input.
  const { lastFixAt, lastAccuracyM, hasReceiver, ...known } = input
  // The checks run side by side. Each one handles its own failure, so Promise.all can't reject
  // here.
  const [permission, battery, networkReachable] = await Promise.all([
    permissionState(hasReceiver),
    checkBattery(),
    probeNetwork(),
  ])
  // A fix aged 59,999 ms is recent, one of 60,000 ms no longer. The accuracy is passed on even
  // when the fix is too old.
  return {
    ...known,
    ...permission,
    locationAccuracyM: lastAccuracyM,
    locationProvider: 'device',
    hasRecentFix: lastFixAt !== null && now() - lastFixAt < FRESH_FIX_MS,
    networkReachable,
    networkType: null,
    appVersion: null,
    deviceModel: 'android',
    batteryLevel: battery.level,
    batteryCharging: battery.charging,
    batteryOptimized: battery.optimized,
  }
}

/** Resolves to the server's verdict; rejects with its words, or with a network error. */
export async function reportPrecheck({
  accessToken,
  trackId,
  report,
}: {
  accessToken: string
  trackId: string
  report: PrecheckReport
}): Promise<PrecheckResult> {
  // Built once, outside the function given to sentAgain, so a repeated sending carries the same
  // checked_at.
  const request: ApiRequest = {
    method: 'POST',
    token: accessToken,
    timeoutMs: REPORT_TIMEOUT_MS,
    answerMayBeEmpty: true,
    body: {
      location_permission: report.locationPermission,
      location_accuracy_m: report.locationAccuracyM,
      location_provider: report.locationProvider,
      has_recent_fix: report.hasRecentFix,
      network_reachable: report.networkReachable,
      network_type: report.networkType,
      roadbook_cached: report.roadbookCached,
      pending_points: report.pendingPoints,
      pending_node_passes: report.pendingNodePasses,
      app_version: report.appVersion,
      device_model: report.deviceModel,
      battery_level: report.batteryLevel,
      battery_charging: report.batteryCharging,
      battery_optimized: report.batteryOptimized,
      checked_at: new Date(now()).toISOString(),
    },
  }
  const path = `/api/v1/mobile/tracks/${encodeURIComponent(trackId)}/precheck`
  const answer = await sentAgain(() => apiRequest(path, request))
  // The phone's own verdict counts.
  if (isUnjudged(answer)) throw new NetworkRequestError()
  // Comes after the unjudged answers, so what fails here is a refusal by the server, and its own
  // words are kept when it sent some.
  if (!answer.ok) throw new Error(answer.detail ?? '赛前检查上报失败。')
  // The body may be empty, so an accepted report without a result counts as 'ok' and gets the
  // phone's time.
  const { result, issues, checked_at } = fieldsOf(answer.json)
  return {
    result: textOrNull(result) ?? 'ok',
    issues: textsOf(issues),
    checkedAt: textOrNull(checked_at) ?? new Date(now()).toISOString(),
  }
}
