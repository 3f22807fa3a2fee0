import { ARCHIVED_REJECTION_MESSAGE, type PendingJourney } from '@/capture/parked/pendingJourney'
import type { UnsentTrack } from '@/capture/parked/unsentTracks'
import type { JourneyPhoto } from '@/capture/photos/journeyPhoto'
import type { OfflineVault } from '@/capture/vault/offlineVault'
import { saysRefused } from '@/capture/vault/rejectedBatch'
import type { NodePassQueue } from '@/execution/passes/nodePassQueue'
import type { PendingCounts } from '@/explore/journey/journeyCounts'
import { formatCount } from '@/ui/texts/counts'

// What the phone holds of its user that the server doesn't have.

/** What waits, with the run that it belongs to. */
interface OfRun {
  trackId: string
  eventId: string | null
  stageId: string | null
}

/** What the server will not take. It stays on the phone and is not sent again. */
export interface RefusedData {
  key: string
  eventId: string | null
  label: string
  /** How many things to see to this is: a track is one, whatever its number of points. */
  count: number
  reason: string
  /** What the driver can do about it; null where nobody can. */
  help: string | null
}

export interface SyncEvent {
  eventId: string
  name: string
  startTime: string | null
  endTime: string | null
}

export interface SyncRoadbook {
  eventId: string
  stageName: string | null
  versionNo: number
  publishedAt: string | null
}

export interface ExploreSync {
  routeName: string | null
  status: 'running' | 'paused' | 'finished' | null
  /** Why something waits, or was refused. */
  lastError: string | null
  waiting: PendingCounts
  failed: number
}

export interface LocalSync {
  journeys: UnsentTrack[]
  passes: OfRun[]
  photos: OfRun[]
  refused: RefusedData[]
  events: SyncEvent[]
  roadbooks: SyncRoadbook[]
  explore: ExploreSync
}

export function waitingPasses(queue: NodePassQueue): OfRun[] {
  const { trackId, eventId = null, stageId = null, pending, parked } = queue
  return [{ trackId: trackId ?? '', eventId, stageId, pending }, ...parked].flatMap((group) =>
    group.pending.map(() => ({ trackId: group.trackId, eventId: group.eventId, stageId: group.stageId })),
  )
}

/** A photo that the user keeps on the phone owes the server nothing. */
export const waitingPhotos = (records: readonly JourneyPhoto[]): OfRun[] =>
  records
    .filter(({ status, consentAt, cloudDeleted }) => isOnPhone(status) && consentAt !== null && !cloudDeleted)
    .map(({ trackId, eventId, stageId }) => ({ trackId, eventId, stageId }))

const isOnPhone = (status: JourneyPhoto['status']) => status === 'captured' || status === 'ready'

const UNEXPLAINED = '服务器没有收下，数据保留在本机。'
const LEFT_BEHIND = '这台手机换过账号，没传完的部分保留在本机，不会再自动上传。'
const HAND_OVER = '把手机交给赛会工作人员导出。'
/** For a track that lacks nothing but its end: an export would be empty. */
const TELL_STAFF = '轨迹点都传完了，只差结束：告诉赛会工作人员。'

/** A track that was unsent when another user came has a last error that promises a next try, which never comes. */
const whyInVault = ({ rejectedArchived, lastError }: PendingJourney): string =>
  rejectedArchived || saysRefused(lastError) ? (lastError ?? UNEXPLAINED) : LEFT_BEHIND

/** The vault with the reasons that are fit to show. */
export const withReasons = (vault: OfflineVault): OfflineVault => ({
  ...vault,
  owners: vault.owners.map((owner) => ({
    ...owner,
    journeys: owner.journeys.map((journey) => ({ ...journey, lastError: whyInVault(journey) })),
    nodePassGroups: owner.nodePassGroups.map((group) => ({
      ...group,
      blockedReason: group.blockedReason ?? LEFT_BEHIND,
    })),
  })),
})

interface Refusals {
  tracks: readonly UnsentTrack[]
  passes: Pick<NodePassQueue, 'refused'>
  photos: readonly JourneyPhoto[]
  vault: OfflineVault
  userId: string
}

/** Everything of this user that waits for a person, not for the network. */
export function refusedData({ tracks, passes, photos, vault, userId }: Refusals): RefusedData[] {
  const own = withReasons(vault).owners.find((owner) => owner.userId === userId)
  const ofPasses = [...passes.refused, ...(own?.nodePassGroups ?? [])]
  return [
    ...tracks
      .filter(({ isRefused }) => isRefused)
      .map((track) => refusedTrack(`closed:${track.trackId}`, track, ARCHIVED_REJECTION_MESSAGE)),
    ...(own?.journeys ?? []).map((journey) =>
      refusedTrack(
        `vault:${journey.trackId}`,
        { ...journey, points: journey.points.length },
        journey.lastError ?? UNEXPLAINED,
      ),
    ),
    ...ofPasses.map(({ trackId, roadbookVersionId, eventId, blockedReason, pending }, index) => ({
      key: `passes:${index}:${trackId}:${roadbookVersionId}`,
      eventId,
      label: `过点记录 · ${pending.length} 条`,
      count: pending.length,
      reason: blockedReason ?? UNEXPLAINED,
      help: HAND_OVER,
    })),
    ...refusedPhotos(photos),
  ]
}

const refusedTrack = (
  key: string,
  track: { title: string | null; eventId: string | null; points: number },
  reason: string,
): RefusedData => ({
  key,
  eventId: track.eventId,
  label: `${track.title ?? '旅程'} 轨迹 · ${track.points > 0 ? `${formatCount(track.points)} 个点` : '结束确认'}`,
  count: 1,
  reason,
  help: track.points > 0 ? HAND_OVER : TELL_STAFF,
})

function refusedPhotos(photos: readonly JourneyPhoto[]): RefusedData[] {
  const groups = new Map<string, RefusedData>()
  for (const { status, eventId, error } of photos) {
    if (status !== 'rejected') continue
    const reason = error ?? UNEXPLAINED
    const key = `photos:${eventId}:${reason}`
    const count = (groups.get(key)?.count ?? 0) + 1
    groups.set(key, { key, eventId, label: `照片 · ${count} 张`, count, reason, help: null })
  }
  return [...groups.values()]
}
