/*
 * Joins what the phone still holds with what the server lists into one group per event, and adds
 * up what waits and what was refused. buildSyncOverview fills a map of drafts from the events,
 * then the server's tracks, the unsent tracks, and last the passes, photos and refusals. That
 * order counts, because whoever creates a group fixes its name. The drafts are then sorted newest
 * first, turned into their final form and dropped if they hold nothing. syncHeadline and
 * leftoverNote put the counts into words.
 */
import type { UnsentTrack } from '@/capture/parked/unsentTracks'
import type { ServerTrack } from '@/capture/serverTracks'
import { compactSpan } from '@/events/eventFormats'
import { formatCount } from '@/ui/texts/counts'
import { timeOf, twoDigits } from '@/ui/texts/localTime'
import type { LocalSync, RefusedData, SyncEvent, SyncRoadbook } from './localSync'

// Per event: what the server has, and what is still on the phone.

const DAY_MS = 86_400_000
/** Older events are left out, unless something of theirs is still on the phone. @public */
export const RECENT_DAYS = 90

export interface SyncTrackRow {
  key: string
  label: string
  /** MM-DD */
  date: string | null
  /**
   * Something unsent makes a track pending whatever the server says; "incomplete" is a completed
   * track of which a part was refused.
   */
  state: 'pending' | 'synced' | 'running' | 'incomplete'
  note: string
}

/** @public */
export interface SyncRoadbookLine {
  label: string
  note: string
}

export interface SyncGroup {
  /** The event's id, "other" without one. */
  key: string
  name: string
  span: string | null
  /**
   * "missing" is kept for an event that isn't over yet; an empty list means that no roadbook is
   * expected.
   */
  roadbooks: SyncRoadbookLine[] | 'missing'
  tracks: SyncTrackRow[]
  refused: RefusedData[]
  passes: number
  photos: number
}

function monthAndDay(time: number | null): string | null {
  if (time === null) return null
  const date = new Date(time)
  return `${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`
}

const FINISH_OWED = '结束确认待补传'

const withReason = (note: string, { lastError }: UnsentTrack) => (lastError ? `${note} · ${lastError}` : note)

interface Sources extends Omit<LocalSync, 'explore'> {
  now: number
  /** Null while they aren't known. */
  serverTracks: readonly ServerTrack[] | null
}

/**
 * A group while it is being filled: the event and the times serve sorting and the roadbook check,
 * and finished() takes them out again.
 */
type Draft = SyncGroup & { event: SyncEvent | undefined; sortTime: number; rows: (SyncTrackRow & { time: number })[] }

export function buildSyncOverview(sources: Sources) {
  const { now, serverTracks, events, passes, photos, refused, roadbooks } = sources
  // Refused tracks are left to the refused list, so that they don't count as waiting too.
  const unsent = sources.journeys.filter(
    ({ isRefused, points, owesFinish }) => !isRefused && (points > 0 || owesFinish),
  )
  const groups = new Map<string, Draft>()

  // Finds the group or makes it. The fallback name is used only when the group is new and its
  // event isn't among the known ones.
  function groupOf(eventId: string | null, fallbackName: string | null = null): Draft {
    const key = eventId ?? 'other'
    const known = groups.get(key)
    if (known) return known
    const event = events.find((one) => one.eventId === eventId)
    const group: Draft = {
      key,
      event,
      name: event?.name ?? fallbackName ?? (eventId ? '活动' : '其他旅程'),
      span: event ? compactSpan(event.startTime, event.endTime) : null,
      sortTime: timeOf(event?.startTime) ?? 0,
      roadbooks: [],
      tracks: [],
      rows: [],
      refused: [],
      passes: 0,
      photos: 0,
    }
    groups.set(key, group)
    return group
  }

  // The sort time and the shown date can differ: a server track without a start sorts as 0 but may
  // show the start that the phone knows.
  function addRow(group: Draft, row: Omit<SyncTrackRow, 'date'>, time: number | null, shownTime = time) {
    group.sortTime = Math.max(group.sortTime, time ?? 0)
    group.rows.push({ ...row, date: monthAndDay(shownTime), time: time ?? 0 })
  }

  for (const { eventId, name, startTime, endTime } of events) {
    // An event without an end is judged by its start, and one with neither is listed.
    const last = timeOf(endTime) ?? timeOf(startTime)
    if (last === null || last >= now - RECENT_DAYS * DAY_MS) groupOf(eventId, name)
  }

  // "closed:t1" and "vault:t1" both become "t1", to be compared with the server's track keys.
  const refusedTracks = new Set(refused.map(({ key }) => key.replace(/^(closed|vault):/, '')))
  for (const track of serverTracks ?? []) {
    const started = timeOf(track.startedAt)
    const journey = unsent.find(({ trackId }) => trackId === track.trackKey)
    const row = { key: track.trackKey, label: `${track.stageName ?? track.title} 轨迹` }
    const shownTime = started ?? journey?.startedAt ?? null
    addRow(
      groupOf(track.eventId, track.eventName),
      { ...row, ...serverState(track, journey, refusedTracks) },
      started,
      shownTime,
    )
  }

  // With server tracks unknown this set is empty, so each unsent track gets a row of its own
  // below.
  const onServer = new Set(serverTracks?.map(({ trackKey }) => trackKey))
  for (const journey of unsent) {
    if (onServer.has(journey.trackId)) continue
    const note = journey.points > 0 ? `手机里还有 ${formatCount(journey.points)} 条没传` : FINISH_OWED
    const row = { key: journey.trackId, label: `${journey.title ?? '旅程'} 轨迹`, state: 'pending' as const }
    addRow(groupOf(journey.eventId), { ...row, note: withReason(note, journey) }, journey.startedAt)
  }

  // These create a group where there is none yet, which is how an event older than RECENT_DAYS
  // comes back into the list.
  for (const { eventId } of passes) groupOf(eventId).passes += 1
  for (const { eventId } of photos) groupOf(eventId).photos += 1
  for (const one of refused) groupOf(one.eventId).refused.push(one)

  const pendingPoints = unsent.reduce((sum, { points }) => sum + points, 0)
  // No points left means that the finish is owed, since the filter above let nothing else through.
  // A track with points and a finish counts by its points alone.
  const pendingFinishes = unsent.filter(({ points }) => points === 0).length
  return {
    pendingPoints,
    pendingPasses: passes.length,
    pendingPhotos: photos.length,
    /** Tracks of which the server lacks nothing but their end. */
    pendingFinishes,
    /** What was refused for good. */
    refused: refused.reduce((sum, { count }) => sum + count, 0),
    hasPending: pendingPoints + passes.length + photos.length + pendingFinishes > 0,
    groups: [...groups.values()]
      .sort((a, b) => b.sortTime - a.sortTime)
      .map((group) => finished(group, roadbooks, now))
      .filter(holdsAnything),
  }
}
export type SyncOverview = ReturnType<typeof buildSyncOverview>

/**
 * The order of the checks decides: unsent data first, then a run still under way, and refusals
 * only for a completed track.
 */
function serverState(
  { trackKey, status, pointCount }: ServerTrack,
  journey: UnsentTrack | undefined,
  refusedTracks: ReadonlySet<string>,
): Pick<SyncTrackRow, 'state' | 'note'> {
  const sent = formatCount(pointCount)
  if (journey) {
    const left = journey.points > 0 ? `手机里还有 ${formatCount(journey.points)} 条` : FINISH_OWED
    return { state: 'pending', note: withReason(`已传 ${sent} 条，${left}`, journey) }
  }
  if (status !== 'completed') return { state: 'running', note: `进行中 · 已传 ${sent} 条` }
  return { state: refusedTracks.has(trackKey) ? 'incomplete' : 'synced', note: `服务器已收 ${sent} 条` }
}

function finished({ event, sortTime, rows, ...group }: Draft, roadbooks: SyncRoadbook[], now: number): SyncGroup {
  const own = roadbooks.filter(({ eventId }) => eventId === group.key).map(roadbookLine)
  const end = timeOf(event?.endTime)
  // An event without an end time counts as not over, so its lack of a roadbook is reported.
  const isMissing = own.length === 0 && event !== undefined && (end === null || end >= now)
  // Oldest first within a group, while the groups themselves run newest first.
  const tracks = rows.sort((a, b) => a.time - b.time).map(({ time, ...row }) => row)
  return { ...group, roadbooks: isMissing ? 'missing' : own, tracks }
}

function roadbookLine({ stageName, versionNo, publishedAt }: SyncRoadbook): SyncRoadbookLine {
  const published = monthAndDay(timeOf(publishedAt))
  return {
    label: stageName ? `离线路书 · ${stageName}` : '离线路书',
    note: published ? `V${versionNo} · ${published} 发布` : `V${versionNo}`,
  }
}

/**
 * The word "missing" has a length too, so a coming event stays listed with nothing but that
 * notice. This has to run after finished(), which sets it.
 */
const holdsAnything = ({ roadbooks, tracks, refused, passes, photos }: SyncGroup) =>
  roadbooks.length + tracks.length + refused.length + passes + photos > 0

type Waiting = Pick<SyncOverview, 'pendingPoints' | 'pendingPasses' | 'pendingPhotos'> & { pendingFinishes?: number }

/**
 * A zero count yields false and is filtered out, so the separator stands only between two real
 * parts.
 */
const passesAndPhotos = (passes: number, photos: number) =>
  [passes > 0 && `${passes} 条过点`, photos > 0 && `${photos} 张照片`].filter(Boolean).join('、')

/**
 * Names the weightiest thing alone: 12,345 points hide 3 passes, and 3 passes with 2 photos hide
 * an owed finish.
 */
export function syncHeadline({ pendingPoints, pendingPasses, pendingPhotos, pendingFinishes = 0 }: Waiting): string {
  if (pendingPoints > 0) return `${formatCount(pendingPoints)} 条待补传`
  const rest = passesAndPhotos(pendingPasses, pendingPhotos)
  if (rest) return `${rest}待传`
  return pendingFinishes > 0 ? FINISH_OWED : '已同步'
}

export function leftoverNote({ passes, photos }: Pick<SyncGroup, 'passes' | 'photos'>): string | null {
  const rest = passesAndPhotos(passes, photos)
  return rest ? `${rest}还在手机里` : null
}
