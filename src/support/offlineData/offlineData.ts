import { useIngestionStore } from '@/capture/ingestionStore'
import { collectRefusedJourneys } from '@/capture/parked/unsentTracks'
import type { OfflineVault } from '@/capture/vault/offlineVault'
import { loadOfflineVault } from '@/capture/vault/vaultFile'
import { useExecutionStore } from '@/execution/executionStore'
import { buildSettings } from '@/platform/buildSettings'
import { now } from '@/platform/clock'
import { canShareFiles, shareFile } from '@/platform/otherApps/sharing'
import { cachePlace } from '@/platform/storage/byteFiles'
import { deleteFile, listFiles, writeText } from '@/platform/storage/files'
import { getAssetNo } from '@/session/deviceIdentity'
import { withReasons } from '../dataSync/localSync'
import {
  buildExportBundle,
  buildExportFileName,
  bundleJson,
  isOutdatedExport,
  summarizeBundle,
  withDataOnly,
  withLiveData,
} from './exportBundle'

const FOLDER = 'exports'

/** Everything that this phone could not send, of all its users, with the reasons; the vault's file stays as it is. */
export async function readOfflineData(userId: string): Promise<OfflineVault> {
  const vault = withReasons(await loadOfflineVault())
  const { currentUserId, liveJourneys: journeys, liveNodePassQueue: passes } = liveData(userId)
  return withDataOnly(currentUserId ? withLiveData(vault, { userId: currentUserId, journeys, passes }, now()) : vault)
}

function liveData(userId: string) {
  const { activeUserId, collectUnsentJourneys } = useIngestionStore.getState()
  const { nodePassQueue: liveNodePassQueue, nodePassQueueUserId } = useExecutionStore.getState()
  // While the stores still hold another user's data, it is no part of this user's.
  const isOwn = activeUserId === userId && nodePassQueueUserId === userId
  return {
    currentUserId: isOwn ? userId : null,
    liveJourneys: [...collectUnsentJourneys(), ...collectRefusedJourneys()],
    liveNodePassQueue,
  }
}

/** Writes one file and hands it to the user. Gives the words that tell how it went; rejects when it couldn't be made. */
export async function exportOfflineData(by: { userId: string; displayName: string | null }): Promise<string> {
  const [vault, assetNo] = await Promise.all([loadOfflineVault(), getAssetNo()])
  const { deviceId } = useIngestionStore.getState()
  const time = now()
  const bundle = buildExportBundle({
    vault,
    ...liveData(by.userId),
    deviceId,
    assetNo,
    appVersion: buildSettings.versionName || '未知',
    exportedBy: by,
    now: time,
  })
  const fileName = buildExportFileName(deviceId, time)
  const place = cachePlace(`${FOLDER}/${fileName}`)
  await writeText(place, bundleJson(bundle))
  if (!(await canShareFiles())) return `这台设备不支持系统分享，文件已存到 ${fileName}`
  await shareFile(place, { type: 'application/json', title: '导出未上传数据' })
  const { journeys, points, nodePasses } = summarizeBundle(bundle)
  return `已导出 ${journeys} 条旅程 / ${points} 个点 / ${nodePasses} 条过点`
}

/** What was handed on yesterday isn't needed here any more. */
export async function deleteOldExports(): Promise<void> {
  const names = await listFiles(cachePlace(FOLDER))
  const old = names.filter((name) => isOutdatedExport(name, now()))
  await Promise.all(old.map((name) => deleteFile(cachePlace(`${FOLDER}/${name}`))))
}
