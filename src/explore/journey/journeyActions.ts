import { shallow } from 'zustand/shallow'
import type { FilePlace } from '@/platform/storage/byteFiles'
import { CLOCKS_AGREE_MS, isTripFixFresh, type TripFix } from '../location/tripFix'
import type { ServerJourney } from '../trip/serverJourney'
import { isUnsent, retryRefused } from './journeyCounts'
import {
  createLocalJourney,
  finishJourney,
  type JourneyEvent,
  type LocalCheckin,
  type LocalJourney,
  type LocalMedia,
  type LocalTaskResult,
  NO_CHECKIN,
  NO_TASK,
  newClientId,
} from './localJourney'

export interface NewCheckin {
  pointKey: string
  source: LocalCheckin['source']
  mediaClientIds?: string[]
}

/** The journey with a check-in, which has the position of this moment if there is one. */
export function withCheckin(
  journey: LocalJourney,
  { pointKey, source, mediaClientIds = [] }: NewCheckin,
  here: TripFix | null,
  now: number,
): LocalJourney {
  const fix = isTripFixFresh(here, now) ? here : null
  const checkin: LocalCheckin = {
    ...NO_CHECKIN,
    ...(fix && { lat: fix.lat, lng: fix.lng, accuracyM: fix.accuracyM, isMock: fix.isMock }),
    clientId: newClientId('ck', now),
    pointKey,
    at: now,
    source,
    mediaClientIds,
  }
  return { ...journey, checkins: [...journey.checkins, checkin] }
}

export interface NewTaskResult {
  pointKey: string
  answerText?: string | null
  mediaClientIds?: string[]
}

export function withTaskResult(
  journey: LocalJourney,
  { pointKey, answerText = null, mediaClientIds = [] }: NewTaskResult,
  now: number,
): LocalJourney {
  const result = { clientId: newClientId('tk', now), pointKey, answerText, mediaClientIds, at: now, synced: false }
  return { ...journey, tasks: [...journey.tasks, result] }
}

export interface NewMedia {
  kind: LocalMedia['kind']
  pointKey: string | null
  localUri: FilePlace
  lat: number | null
  lng: number | null
}

export const withMedia = (journey: LocalJourney, media: NewMedia, clientId: string, now: number): LocalJourney => ({
  ...journey,
  media: [...journey.media, { ...media, clientId, at: now, synced: false }],
})

const timeOr = <T>(text: string | null, fallback: T): number | T => {
  const time = Date.parse(text ?? '')
  return Number.isNaN(time) ? fallback : time
}

const isKept = ({ synced, failed }: { synced: boolean; failed?: string }) => !synced || failed !== undefined

/** The journey with pauses that the server doesn't know of yet. */
function withPauses(journey: LocalJourney, events: JourneyEvent[]): LocalJourney {
  let { pausedMs, pausedAt } = journey
  for (const { kind, at } of events) {
    if (kind === 'pause') pausedAt ??= at
    else if (pausedAt !== null) {
      pausedMs += Math.max(0, at - pausedAt)
      pausedAt = null
    }
  }
  return { ...journey, events, pausedMs, pausedAt, status: pausedAt === null ? 'running' : 'paused' }
}

/** An adopted journey of which the phone has an earlier part, with what the server lacks of that. Its track goes on. */
export const withEarlierPart = (journey: LocalJourney, refused: LocalJourney): LocalJourney => {
  // Where the server refused the whole journey, nothing of it was given up for good.
  const earlier = refused.refusal === null ? refused : retryRefused(refused)
  const { trackSegment: _, ...adopted } = withPauses(journey, earlier.events.filter(isUnsent))
  const { trackSegment, nextSequenceNo, points, refusedPoints, media, uploadScope, scopeChangePending } = earlier
  return {
    ...adopted,
    ...(trackSegment !== undefined && { trackSegment }),
    ...(scopeChangePending !== undefined && { scopeChangePending }),
    uploadScope,
    nextSequenceNo,
    points,
    refusedPoints,
    media,
    walkedM: Math.max(adopted.walkedM, earlier.walkedM),
    checkins: [...adopted.checkins, ...earlier.checkins.filter(isKept)],
    tasks: [...adopted.tasks, ...earlier.tasks.filter(isKept)],
  }
}

type Records = Pick<LocalJourney, 'checkins' | 'tasks'>

/** The check-ins and tasks that the server has, as if they had been sent from here. */
function recordsOf(server: ServerJourney, startedAt: number, now: number): Records {
  return {
    checkins: server.checkins.map(({ pointKey, checkinAt, source, status, verdictNote }) => ({
      ...NO_CHECKIN,
      clientId: newClientId('ck', now),
      pointKey,
      at: timeOr(checkinAt, startedAt),
      source: source === 'manual' ? 'manual' : 'auto',
      synced: true,
      status,
      note: verdictNote,
    })),
    tasks: server.taskResults
      .filter(({ status }) => status === 'done')
      .map(({ pointKey }) => ({
        ...NO_TASK,
        clientId: newClientId('tk', now),
        pointKey,
        at: startedAt,
        synced: true,
      })),
  }
}

/** A journey that the server still holds open goes on here, with a track of its own. */
export function adoptedJourney(routeId: string, server: ServerJourney, now: number): LocalJourney {
  const startedAt = timeOr(server.startedAt, now)
  const pausedAt = timeOr(server.pausedAt, null)
  return {
    ...createLocalJourney(routeId, startedAt, server.clientJourneyId || undefined, server.uploadScope),
    ...recordsOf(server, startedAt, now),
    serverId: server.id,
    pausedMs: server.pausedSeconds * 1000,
    walkedM: server.distanceM,
    trackSegment: newClientId('seg', now),
    pausedAt,
    status: pausedAt === null ? 'running' : 'paused',
  }
}

type Verdict = Pick<LocalCheckin, 'status' | 'note'>

/** What the server says of a point: valid if any of its check-ins is, else the verdict on the latest one. */
export function verdictOn(pointKey: string, { checkins }: Pick<ServerJourney, 'checkins'>): Verdict {
  const own = checkins.filter((checkin) => checkin.pointKey === pointKey)
  if (own.some(({ status }) => status === 'valid')) return { status: 'valid', note: null }
  const last = own.at(-1)
  return { status: last?.status ?? 'pending', note: last?.verdictNote ?? null }
}

/**
 * The operator may decide on a check-in long after it was sent, and differently than before; others may have been made on
 * another phone.
 */
function withRecords(journey: LocalJourney, server: ServerJourney, now: number): LocalJourney {
  const theirs = recordsOf(server, journey.startedAt, now)
  const judged = new Set(theirs.checkins.map(({ pointKey }) => pointKey))
  const counting = new Set(journey.checkins.filter(({ status }) => status === 'valid').map(({ pointKey }) => pointKey))
  const update = (checkin: LocalCheckin): LocalCheckin => {
    const { pointKey, status, note } = checkin
    if (isKept(checkin) || !judged.has(pointKey)) return checkin
    const verdict = verdictOn(pointKey, server)
    // Of several at one place only some may have counted: they tell when one was there.
    const isKnown = verdict.status === 'valid' && counting.has(pointKey)
    return isKnown || (verdict.status === status && verdict.note === note) ? checkin : { ...checkin, ...verdict }
  }
  const checkins = withMissing(journey.checkins.map(update), theirs.checkins)
  const tasks = withMissing(journey.tasks, theirs.tasks)
  const isSame = shallow(checkins, journey.checkins) && shallow(tasks, journey.tasks)
  return isSame ? journey : { ...journey, checkins, tasks }
}

/** With those for places of which there is none yet. */
function withMissing<T extends LocalCheckin | LocalTaskResult>(own: T[], theirs: readonly T[]): T[] {
  const known = new Set(own.filter(({ failed }) => failed === undefined).map(({ pointKey }) => pointKey))
  return [...own, ...theirs.filter(({ pointKey }) => !known.has(pointKey))]
}

/** The journey after a record of it that the server has given, whatever it was asked for. */
export const afterRecord = (journey: LocalJourney, server: ServerJourney, now: number): LocalJourney =>
  endedElsewhere(withRecords(journey, server, now), server, now)

/** Another phone has ended the journey. What this one still has of it is sent; its pauses change nothing any more. */
function endedElsewhere(journey: LocalJourney, server: ServerJourney, now: number): LocalJourney {
  const { finish, clockMovedMs } = journey
  if (server.status !== 'finished' || (finish && !isUnsent(finish))) return journey
  // The server has all times by the clock of the start.
  const endedAt = timeOr(server.endedAt, (finish?.at ?? now) - clockMovedMs) + clockMovedMs
  // The end was sent from here, and only the answer was lost.
  const isOwn = finish !== null && Math.abs(endedAt - finish.at) < CLOCKS_AGREE_MS
  if (isOwn) return { ...journey, finish: { ...finish, synced: true } }
  const how = { early: server.endedEarly === true, reason: null }
  const ended = finishJourney(journey, endedAt, how)
  return {
    ...ended,
    finish: { ...how, at: endedAt, synced: true, isFromElsewhere: true },
    events: ended.events.map((event) => ({ ...event, synced: true })),
  }
}
