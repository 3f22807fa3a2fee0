import type { PendingJourney } from '@/capture/parked/pendingJourney'
import { journeysJson } from '@/capture/parked/pendingJourneysFile'
import { asciiJson } from '@/capture/pointsJson'
import {
  archiveIntoVault,
  collectNodePassGroups,
  EMPTY_OFFLINE_VAULT,
  type OfflineVault,
  type VaultOwner,
} from '@/capture/vault/offlineVault'
import type { NodePassQueue } from '@/execution/passes/nodePassQueue'
import { now as currentTime } from '@/platform/clock'

// What a phone could not send, in one file for the server's management console.

const EXPORT_BUNDLE_FORMAT = 'ranvik-offline-export'
const EXPORT_BUNDLE_VERSION = 1

export interface OfflineExportBundle {
  format: typeof EXPORT_BUNDLE_FORMAT
  version: typeof EXPORT_BUNDLE_VERSION
  /** ISO 8601 */
  exportedAt: string
  deviceId: string
  assetNo: string | null
  appVersion: string
  exportedBy: { userId: string; displayName: string | null } | null
  owners: VaultOwner[]
}

/** What the signed-in user has outside the vault. */
export interface LiveData {
  userId: string
  journeys: PendingJourney[]
  passes: NodePassQueue
}

/** The vault with the user's live data in it. Only here: the stored one stays as it is. */
export function withLiveData(vault: OfflineVault, { userId, journeys, passes }: LiveData, now: number): OfflineVault {
  const parked = [...passes.parked, ...passes.refused]
  const nodePassGroups = collectNodePassGroups({ ...passes, blockedReason: passes.lastError, parked })
  return archiveIntoVault(vault, { userId, journeys, nodePassGroups, now })
}

/** A track that owes nothing but its finish has nothing to import. */
export const withDataOnly = (vault: OfflineVault): OfflineVault => ({
  ...vault,
  owners: vault.owners
    .map((owner) => ({ ...owner, journeys: owner.journeys.filter(({ points }) => points.length > 0) }))
    .filter(({ journeys, nodePassGroups }) => journeys.length + nodePassGroups.length > 0),
})

interface ExportSource extends Pick<OfflineExportBundle, 'deviceId' | 'assetNo' | 'appVersion' | 'exportedBy'> {
  vault?: OfflineVault
  /** Null when the stores hold nothing of the signed-in user. */
  currentUserId: string | null
  liveJourneys: PendingJourney[]
  liveNodePassQueue: NodePassQueue
  now?: number
}

export function buildExportBundle(from: ExportSource): OfflineExportBundle {
  const { vault = EMPTY_OFFLINE_VAULT, currentUserId: userId, liveJourneys: journeys, now = currentTime() } = from
  const live = userId && { userId, journeys, passes: from.liveNodePassQueue }
  return {
    format: EXPORT_BUNDLE_FORMAT,
    version: EXPORT_BUNDLE_VERSION,
    exportedAt: new Date(now).toISOString(),
    deviceId: from.deviceId,
    assetNo: from.assetNo,
    appVersion: from.appVersion,
    exportedBy: from.exportedBy,
    owners: withDataOnly(live ? withLiveData(vault, live, now) : vault).owners,
  }
}

/** In parts that follow one another: there may be a whole day of several drivers. */
export function bundleJson({ owners, ...rest }: OfflineExportBundle): string[] {
  const ownersJson = owners.flatMap(({ userId, archivedAt, journeys, nodePassGroups }, index) => [
    `${index === 0 ? '' : ','}${asciiJson({ userId, archivedAt }).slice(0, -1)},"journeys":`,
    ...journeysJson(journeys),
    `,"nodePassGroups":${asciiJson(nodePassGroups)}}`,
  ])
  return [`${asciiJson(rest).slice(0, -1)},"owners":[`, ...ownersJson, ']}']
}

export function summarizeBundle({ owners }: { owners: readonly VaultOwner[] }) {
  const journeys = owners.flatMap((owner) => owner.journeys)
  return {
    owners: owners.length,
    journeys: journeys.length,
    points: journeys.reduce((sum, { points }) => sum + points.length, 0),
    nodePasses: owners
      .flatMap(({ nodePassGroups }) => nodePassGroups)
      .reduce((sum, { pending }) => sum + pending.length, 0),
  }
}

export function buildExportFileName(deviceId: string, at: number = currentTime()): string {
  const device = deviceId.replace(/[^\w-]/g, '').slice(-12) || 'device'
  const time = new Date(at).toISOString().replace(/[-:]|\.\d+/g, '')
  return `ranvik-offline-${device}-${time}.json`
}

const KEPT_MS = 86_400_000

/** By its name: nobody needs the positions of other people on the phone for longer than a day. */
export function isOutdatedExport(name: string, now: number): boolean {
  const [, year, month, day, hour, minute, second] =
    name.match(/^ranvik-offline-.*-(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)Z\.json$/)?.map(Number) ?? []
  if (year === undefined || month === undefined) return false
  return now - Date.UTC(year, month - 1, day, hour, minute, second) > KEPT_MS
}
