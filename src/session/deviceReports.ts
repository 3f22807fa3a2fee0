import { buildSettings, systemVersion } from '@/platform/buildSettings'
import { apiRequest } from '@/server/apiRequest'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, listOf, textOrNull } from '@/server/readers'
import { getOrCreateDeviceId, readAssetNo } from './deviceIdentity'

// What the server learns about this phone. Reports are sent without anybody waiting for them; a lost one is made
// good by the next.

/** Rejects while the asset number can't be read: a report without it would end the binding on the server. @public */
export const collectDeviceReport = async () => ({
  deviceId: await getOrCreateDeviceId(),
  platform: 'android' as const,
  appVersion: buildSettings.versionName || null,
  /** On Android the API level. */
  osVersion: systemVersion || null,
  // Neither is collected.
  model: null,
  deviceName: null,
  assetNo: await readAssetNo(),
})
/** @public */
export type DeviceReport = Awaited<ReturnType<typeof collectDeviceReport>>

const post = (path: string, token: string, body: unknown): Promise<boolean> =>
  apiRequest(path, { method: 'POST', token, body, answerMayBeEmpty: true }).then(
    (answer) => answer.ok,
    () => false,
  )

/** @public */
export const reportDevice = (accessToken: string, report: DeviceReport): Promise<boolean> =>
  post('/api/v1/mobile/devices/current', accessToken, {
    device_id: report.deviceId,
    device_name: report.deviceName,
    platform: report.platform,
    app_version: report.appVersion,
    os_version: report.osVersion,
    model: report.model,
    asset_no: report.assetNo,
    status: 'online',
  })

/** Never fails. */
export async function reportThisDevice(accessToken: string): Promise<void> {
  const report = await collectDeviceReport().catch(() => null)
  if (report) await reportDevice(accessToken, report)
}

export interface RoadbookDownloadReport {
  deviceId: string
  eventId: string
  stageId: string
  roadbookId: string
  roadbookVersionId: string
}

/** @public */
export const reportRoadbookDownload = (accessToken: string, download: RoadbookDownloadReport): Promise<boolean> =>
  post('/api/v1/mobile/downloads/roadbooks', accessToken, {
    device_id: download.deviceId,
    event_id: download.eventId,
    stage_id: download.stageId,
    roadbook_id: download.roadbookId,
    roadbook_version_id: download.roadbookVersionId,
    size_bytes: null,
    status: 'downloaded',
  })

export async function reportThisRoadbookDownload(
  accessToken: string,
  download: Omit<RoadbookDownloadReport, 'deviceId'>,
): Promise<void> {
  await reportRoadbookDownload(accessToken, { ...download, deviceId: await getOrCreateDeviceId() })
}

function toAssetOption(value: unknown) {
  const fields = fieldsOf(value)
  return {
    assetNo: textOrNull(fields.asset_no) ?? '',
    deviceType: textOrNull(fields.device_type) ?? '',
    model: textOrNull(fields.model),
    status: textOrNull(fields.status) ?? '',
    /** Bound to any installation of the app. */
    bound: fields.bound === true,
    boundToThisDevice: fields.bound_to_this_device === true,
  }
}
/** A device of the platform's inventory. */
export type DeviceAssetOption = ReturnType<typeof toAssetOption>

export const fetchDeviceAssetOptions = (from: {
  accessToken: string
  deviceId: string
}): Promise<DeviceAssetOption[]> =>
  fetchMobile(`/device-assets?device_id=${encodeURIComponent(from.deviceId)}`, {
    token: from.accessToken,
    fallback: '读取资产编号清单失败。',
    read: (json) => listOf(fieldsOf(json).assets).map(toAssetOption),
  })
