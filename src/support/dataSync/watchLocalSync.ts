/*
 * Gathers what the phone still holds of one user's data from five stores and the offline vault,
 * and tells a listener when that picture changes. watchLocalSync listens to the stores and to the
 * vault; a signal leads to readLocalSync, which builds the whole LocalSync anew from the current
 * state instead of patching the last one. The vault copy lives in the closure of watchLocalSync,
 * so the listener gets null until the vault file has been read and the stores belong to the user.
 */
import { useIngestionStore } from '@/capture/ingestionStore'
import { listUnsentTracks, type UnsentTrack } from '@/capture/parked/unsentTracks'
import { usePhotoStore } from '@/capture/photos/photoStore'
import type { OfflineVault } from '@/capture/vault/offlineVault'
import { loadOfflineVault, onVaultChange, withLeft } from '@/capture/vault/vaultFile'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { failedCount, type PendingCounts, pendingCounts, refusalWords } from '@/explore/journey/journeyCounts'
import { useExploreTripStore } from '@/explore/tripStore'
import {
  type ExploreSync,
  type LocalSync,
  refusedData,
  type SyncRoadbook,
  waitingPasses,
  waitingPhotos,
} from './localSync'

/** Points come every second; nobody reads faster than this. */
const GATHER_MS = 400

/** A run that is over, but whose end the server refused: its track is still the live one. */
function owedRun(userId: string): UnsentTrack | null {
  const { status, context, lastBlockReason } = useExecutionStore.getState().execution
  const isOver = status === 'syncing' || status === 'sync_failed'
  // Without a context the optional chain gives undefined, which differs from userId, so this also
  // covers a missing context and lets the lines below use it directly.
  if (!isOver || context?.userId !== userId) return null
  const { trackId, currentTrackTitle: title } = useIngestionStore.getState()
  // The title comes from the ingestion store, the run from the execution store. If the two are on
  // different tracks, the title would land on the wrong run.
  if (trackId !== context.trackId) return null
  const { eventId, stageId } = context
  return {
    trackId,
    title,
    eventId,
    stageId,
    points: 0,
    owesFinish: true,
    isRefused: false,
    lastError: lastBlockReason,
    startedAt: null,
  }
}

/** The tracks of which the server lacks something, also those that it has refused. */
export function unsentTracks(userId: string): UnsentTrack[] {
  const tracks = listUnsentTracks()
  const owed = owedRun(userId)
  // A track that listUnsentTracks already gives stays as it is there; adding the owed run again
  // would show the same track twice.
  return owed && !tracks.some(({ trackId }) => trackId === owed.trackId) ? [...tracks, owed] : tracks
}

/**
 * Code and name are joined by a space, and a missing one leaves no stray space: 'S1' and '' give
 * 'S1'. When both are empty the name is null rather than an empty text.
 */
const roadbookOf = ({ event, stage, currentVersion }: RoadbookDocument): SyncRoadbook => ({
  eventId: event.eventId,
  stageName: stage && ([stage.stageCode, stage.stageName].filter(Boolean).join(' ') || null),
  versionNo: currentVersion.versionNo,
  publishedAt: currentVersion.publishedAt,
})

/** The journey on the phone, and earlier ones of which the server refused something. */
function exploreSync(): ExploreSync {
  const { trip, journey, refused } = useExploreTripStore.getState()
  // The first entry is null when no journey is on the phone. It stays in the list, so whatever is
  // mapped over it has to cope with null.
  const journeys = [journey, ...refused.map((one) => one.journey)]
  const waiting = journeys.map(pendingCounts).reduce<PendingCounts>(
    (sum, one) => ({
      points: sum.points + one.points,
      photos: sum.photos + one.photos,
      records: sum.records + one.records,
      total: sum.total + one.total,
    }),
    { points: 0, photos: 0, records: 0, total: 0 },
  )
  // A set, because several journeys can be refused for the same reason. It keeps the order of
  // insertion, so the words of the current journey come first.
  const reasons = new Set(journeys.flatMap((one) => (one ? refusalWords(one) : [])))
  // The trip's name counts only while there is a journey; otherwise the first refused one lends
  // its name. The journey's own lastError goes before the collected reasons, and no reasons at all
  // become null, not an empty text.
  return {
    routeName: (journey && trip?.routeName) ?? refused[0]?.trip.routeName ?? null,
    status: journey?.status ?? null,
    lastError: journey?.lastError ?? ([...reasons].join('\n') || null),
    waiting,
    failed: journeys.reduce((sum, one) => sum + failedCount(one), 0),
  }
}

/** Null until every store has read what it keeps of this user: before that nobody can say that all is sent. */
export function readLocalSync(userId: string, vault: OfflineVault | null): LocalSync | null {
  const { nodePassQueue, nodePassQueueUserId } = useExecutionStore.getState()
  const photos = usePhotoStore.getState()
  const explore = useExploreTripStore.getState()
  // After a change of account a store can still hold the former user's data, so being hydrated
  // isn't enough: the user ids have to match too.
  const isRead =
    vault !== null &&
    useIngestionStore.getState().activeUserId === userId &&
    nodePassQueueUserId === userId &&
    photos.userId === userId &&
    photos.hydrated &&
    explore.userId === userId &&
    explore.hydrated
  if (!isRead) return null

  const tracks = unsentTracks(userId)
  // The workbench isn't among the conditions above. While it belongs to another user, events and
  // roadbooks are simply empty, and the rest is still told.
  const { activeUserId, events, roadbookCache, stageRoadbookCache } = useWorkbenchStore.getState()
  const roadbooks = [...Object.values(roadbookCache), ...Object.values(stageRoadbookCache)]
  return {
    journeys: tracks.filter(({ isRefused }) => !isRefused),
    passes: waitingPasses(nodePassQueue),
    photos: waitingPhotos(photos.records),
    refused: refusedData({ tracks, passes: nodePassQueue, photos: photos.records, vault: withLeft(vault), userId }),
    events: activeUserId === userId ? events : [],
    roadbooks: activeUserId === userId ? roadbooks.map(roadbookOf) : [],
    explore: exploreSync(),
  }
}

/** Tells what is left on the phone, now and whenever it changes. Gives the function that ends it. */
export function watchLocalSync(userId: string, tell: (sync: LocalSync | null) => void): () => void {
  let vault: OfflineVault | null = null
  // No JSON text is empty, so the first look is told in any case, even when it finds null.
  let told = ''
  let timer: ReturnType<typeof setTimeout> | null = null
  let isOver = false

  function look() {
    // Cleared first, so that a signal after this look can start a new timer.
    timer = null
    const sync = readLocalSync(userId, vault)
    // readLocalSync gives a new object each time, so only the text can show whether something
    // changed.
    const text = JSON.stringify(sync)
    if (text !== told) tell(sync)
    told = text
  }
  const lookSoon = () => {
    // A running timer is kept, not restarted: signals at 0, 100 and 300 ms give one look at 400
    // ms. Restarting it would put the look off for as long as signals keep coming.
    timer ??= setTimeout(look, GATHER_MS)
  }
  async function readVault() {
    const read = await loadOfflineVault()
    // The watch may have ended while the file was read; the listener must not hear from it any
    // more.
    if (isOver) return
    vault = read
    lookNow()
  }
  function lookNow() {
    // The look that follows covers what the waiting timer was for.
    if (timer) clearTimeout(timer)
    look()
  }

  const stores = [useIngestionStore, useExecutionStore, usePhotoStore, useWorkbenchStore, useExploreTripStore]
  const stops = [...stores.map((store) => store.subscribe(lookSoon)), onVaultChange(() => void readVault())]
  void readVault()
  return () => {
    isOver = true
    if (timer) clearTimeout(timer)
    for (const stop of stops) stop()
  }
}
