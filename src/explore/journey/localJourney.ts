import type { FilePlace } from '@/platform/storage/byteFiles'
import { withDefaults } from '@/server/storedRecords'
import { arrivalOf } from '../location/tripFix'
import type { Position } from '../trip/exploreTrip'
import type { UploadScope } from '../trip/uploadScope'

// The run of a route as the phone keeps it: what the server has not confirmed yet, beside the run's own state. Records
// never change; every operation gives a new one, or the same one when there is nothing to do. Times are ms since the
// epoch.

export interface LocalJourney {
  clientJourneyId: string
  uploadScope: UploadScope
  /** The server's id, once the journey was created there. */
  serverId: string | null
  routeId: string
  startedAt: number
  /** By how much the phone's clock was set since the start that the server has. */
  clockMovedMs: number
  pausedAt: number | null
  /** All ended pauses. */
  pausedMs: number
  status: 'running' | 'paused' | 'finished'
  events: JourneyEvent[]
  /** Not sent yet, in the order of their numbers. */
  points: TrackPoint[]
  /** Those that the server will not take. */
  refusedPoints: TrackPoint[]
  nextSequenceNo: number
  walkedM: number
  /** The last good fix, from which the next step is measured; while somebody stands still, from `standsAt`. */
  lastFix: (Position & { at: number; arrivedAt?: number; standsAt?: Position }) | null
  /** Tells where on the way the user is, where the way comes by a place more than once. */
  reached: ReachedPlace | null
  checkins: LocalCheckin[]
  tasks: LocalTaskResult[]
  media: LocalMedia[]
  finish: JourneyFinish | null
  /** Why the server won't have the journey at all. */
  refusal: string | null
  /** The last failure of an upload, fit to show. */
  lastError: string | null
  syncIssue: 'server' | 'offline' | null
  /** Names the track of a journey that was taken over; its numbers begin anew. */
  trackSegment?: string
  /** The server doesn't know yet that the track stays on the phone from now on. */
  scopeChangePending?: boolean
  /** What of the journey keeps failing while the server does all else, by the id of each part. */
  troubles?: Record<string, Trouble>
}

export interface Trouble {
  /** How long it has failed for, without the time in which nothing was tried. */
  lastedMs: number
  /** When it failed last. */
  at: number
}

/** The farthest place on its way that a journey has come to. */
export interface ReachedPlace {
  alongM: number
  /** When it was looked at last, by the phone's clock. */
  at: number
}

/** What every part that is sent has. `failed`: the server has refused it for good, in these words. */
export interface Sent {
  synced: boolean
  failed?: string
}

export interface JourneyEvent extends Sent {
  clientId: string
  kind: 'pause' | 'resume'
  at: number
}

export interface TrackPoint extends Position {
  sequenceNo: number
  deviceTime: number
  accuracyM: number | null
  speedMps: number | null
  isMock: boolean
}

export interface LocalCheckin extends Sent {
  clientId: string
  pointKey: string
  at: number
  lat: number | null
  lng: number | null
  accuracyM: number | null
  isMock: boolean
  source: 'auto' | 'manual'
  mediaClientIds: string[]
  /** The server's verdict: "valid", "pending" or "invalid". */
  status: string | null
  note: string | null
}

export interface LocalTaskResult extends Sent {
  clientId: string
  pointKey: string
  answerText: string | null
  mediaClientIds: string[]
  at: number
}

export interface LocalMedia extends Sent {
  clientId: string
  kind: 'free' | 'checkin' | 'task'
  pointKey: string | null
  localUri: FilePlace
  at: number
  lat: number | null
  lng: number | null
}

interface JourneyFinish extends Sent {
  at: number
  /** Ended away from the finish. */
  early: boolean
  reason: string | null
  /** Another phone ended it. */
  isFromElsewhere?: true
}

/** Journeys, pauses and resumes, check-ins, tasks, media, parts of a track; and photos on the phone. */
type IdPrefix = 'ej' | 'ev' | 'ck' | 'tk' | 'em' | 'seg' | 'e'

const randomCharacter = () => Math.floor(Math.random() * 36).toString(36)

export const newClientId = (prefix: IdPrefix, now: number): string =>
  prefix + now.toString(36) + Array.from({ length: 8 }, randomCharacter).join('')

export const createLocalJourney = (
  routeId: string,
  startedAt: number,
  clientJourneyId = newClientId('ej', startedAt),
  uploadScope: UploadScope = 'full',
): LocalJourney => ({
  clientJourneyId,
  uploadScope,
  serverId: null,
  routeId,
  startedAt,
  clockMovedMs: 0,
  pausedAt: null,
  pausedMs: 0,
  status: 'running',
  events: [],
  points: [],
  refusedPoints: [],
  nextSequenceNo: 1,
  walkedM: 0,
  lastFix: null,
  reached: null,
  checkins: [],
  tasks: [],
  media: [],
  finish: null,
  refusal: null,
  lastError: null,
  syncIssue: null,
})

const NOWHERE = { lat: null, lng: null }
const NOT_SENT = { clientId: '', at: 0, synced: false }
export const NO_CHECKIN: LocalCheckin = {
  ...NOT_SENT,
  ...NOWHERE,
  pointKey: '',
  accuracyM: null,
  isMock: false,
  source: 'manual',
  mediaClientIds: [],
  status: null,
  note: null,
}
export const NO_TASK: LocalTaskResult = { ...NOT_SENT, pointKey: '', answerText: null, mediaClientIds: [] }
const NO_MEDIA: LocalMedia = { ...NOT_SENT, ...NOWHERE, kind: 'free', pointKey: null, localUri: '' }

/** As an earlier version of the app may have stored it, with its points as they are. */
export function storedLocalJourney(stored: unknown): LocalJourney {
  const journey: LocalJourney = withDefaults(stored, {
    ...createLocalJourney('', 0, ''),
    events: [{ ...NOT_SENT, kind: 'pause' }],
    checkins: [NO_CHECKIN],
    tasks: [NO_TASK],
    media: [NO_MEDIA],
  })
  // Earlier versions gave up an end that was refused once.
  return { ...journey, finish: journey.finish && { ...journey.finish, failed: undefined } }
}

const eventOf = (kind: JourneyEvent['kind'], at: number): JourneyEvent => ({
  clientId: newClientId('ev', at),
  kind,
  at,
  synced: false,
})

export function pauseJourney(journey: LocalJourney, at: number): LocalJourney {
  if (journey.status !== 'running') return journey
  return { ...journey, status: 'paused', pausedAt: at, events: [...journey.events, eventOf('pause', at)] }
}

const pausedMsUntil = ({ pausedMs, pausedAt }: LocalJourney, at: number) =>
  pausedMs + (pausedAt === null ? 0 : Math.max(0, at - pausedAt))

export function resumeJourney(journey: LocalJourney, at: number): LocalJourney {
  if (journey.status !== 'paused' || journey.pausedAt === null) return journey
  return {
    ...journey,
    status: 'running',
    pausedMs: pausedMsUntil(journey, at),
    pausedAt: null,
    lastFix: null,
    events: [...journey.events, eventOf('resume', at)],
  }
}

/** The right time has turned out to be another one by `ms`: what was recorded after `since` moves with it. */
export function moveClock(journey: LocalJourney, ms: number, since: number): LocalJourney {
  if (journey.status === 'finished') return journey
  const moved = (at: number) => (at > since ? at + ms : at)
  const allMoved = <T extends { at: number }>(items: readonly T[]): T[] =>
    items.map((item) => ({ ...item, at: moved(item.at) }))
  const { startedAt, pausedAt, lastFix, clockMovedMs } = journey
  return {
    ...journey,
    startedAt: moved(startedAt),
    clockMovedMs: clockMovedMs + moved(startedAt) - startedAt,
    pausedAt: pausedAt && moved(pausedAt),
    lastFix: lastFix && { ...lastFix, arrivedAt: moved(arrivalOf(lastFix)) },
    events: allMoved(journey.events),
    checkins: allMoved(journey.checkins),
    tasks: allMoved(journey.tasks),
  }
}

export type FinishReason = Pick<JourneyFinish, 'early' | 'reason'>

export function finishJourney(journey: LocalJourney, at: number, { early, reason }: FinishReason): LocalJourney {
  if (journey.status === 'finished') return journey
  return {
    ...journey,
    status: 'finished',
    pausedMs: pausedMsUntil(journey, at),
    pausedAt: null,
    finish: { at, early, reason, synced: false },
  }
}

/** From now on the track stays on the phone; what was sent of it is the server's. */
export const keepTrackPrivate = (journey: LocalJourney): LocalJourney =>
  journey.uploadScope !== 'full' || journey.status === 'finished'
    ? journey
    : { ...journey, uploadScope: 'checkins', scopeChangePending: true, points: [], refusedPoints: [] }
