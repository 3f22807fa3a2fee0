import type { UploadScope } from '../trip/uploadScope'
import type { LocalCheckin, LocalJourney, LocalTaskResult, Sent } from './localJourney'

// What a journey has reached, and what of it still has to reach the server.

type Journey = LocalJourney | null | undefined

export const isUnsent = ({ synced, failed }: Sent): boolean => !synced && failed === undefined
const isRefused = ({ failed }: Sent) => failed !== undefined

/** Points that count as checked in, also while the server hasn't judged them yet. */
export const checkedKeys = (journey: Journey): Set<string> =>
  new Set(
    (journey?.checkins ?? [])
      .filter((checkin) => !isRefused(checkin) && (checkin.status === null || checkin.status === 'valid'))
      .map(({ pointKey }) => pointKey),
  )

export const doneTaskKeys = (journey: Journey): Set<string> =>
  new Set((journey?.tasks ?? []).filter((task) => !isRefused(task)).map(({ pointKey }) => pointKey))

export const scopeOf = (journey: Journey): UploadScope => journey?.uploadScope ?? 'full'

type Parts = Pick<LocalJourney, 'points' | 'media' | 'checkins' | 'tasks'>

const NONE: Parts = { points: [], media: [], checkins: [], tasks: [] }

/** What the server is to have of a journey, beside its times: nothing where the user wants none of it uploaded. */
export const sentPartsOf = (journey: LocalJourney): Parts => (scopeOf(journey) === 'none' ? NONE : journey)

/** Whether a photo that belongs to a check-in or a task is still to be sent. */
export const waitingOnMedia = (
  { media }: Pick<LocalJourney, 'media'>,
  { mediaClientIds }: Pick<LocalCheckin | LocalTaskResult, 'mediaClientIds'>,
): boolean => media.some((photo) => mediaClientIds.includes(photo.clientId) && isUnsent(photo))

/** Whether the finish may be sent: everything else has arrived but the photos, which may follow. */
export function readyToFinish(journey: LocalJourney): boolean {
  const { finish, serverId, events, scopeChangePending } = journey
  if (!finish || !isUnsent(finish) || !serverId || scopeChangePending || events.some(isUnsent)) return false
  const { points, checkins, tasks } = sentPartsOf(journey)
  const isToCome = (item: LocalCheckin | LocalTaskResult) => isUnsent(item) && !waitingOnMedia(journey, item)
  return points.length === 0 && ![...checkins, ...tasks].some(isToCome)
}

export function pendingCounts(journey: Journey) {
  if (!journey) return { points: 0, photos: 0, records: 0, total: 0 }
  const { events, finish, serverId, scopeChangePending } = journey
  const { points, media, checkins, tasks } = sentPartsOf(journey)
  const photos = media.filter(isUnsent).length
  const records =
    [...events, ...checkins, ...tasks].filter(isUnsent).length +
    Number(finish !== null && isUnsent(finish)) +
    Number(!serverId) +
    Number(scopeChangePending === true)
  return { points: points.length, photos, records, total: points.length + photos + records }
}
export type PendingCounts = ReturnType<typeof pendingCounts>

/** Whether the server won't begin the journey, be it for now. */
export const isKeptOut = ({ refusal, serverId }: Pick<LocalJourney, 'refusal' | 'serverId'>): boolean =>
  refusal !== null && serverId === null

/** What is sent one by one, and can be refused by itself. */
function recordsOf(journey: LocalJourney): Sent[] {
  const { media, checkins, tasks } = sentPartsOf(journey)
  return [...media, ...checkins, ...tasks]
}

/** What the server refused for good. Refused points came together and count once. */
export function failedCount(journey: Journey): number {
  if (!journey) return 0
  const { refusal, refusedPoints } = journey
  return recordsOf(journey).filter(isRefused).length + Number(refusal !== null) + Number(refusedPoints.length > 0)
}

/** Why the server refused something of a journey, in its own words. */
export const refusalWords = (journey: LocalJourney): string[] =>
  [journey.refusal, ...recordsOf(journey).map(({ failed }) => failed)].filter((words) => typeof words === 'string')

/** Whether nothing waits any more. What was refused, be it the whole journey, is kept, but holds nobody up. */
export const fullySynced = (journey: Journey): boolean =>
  !journey || journey.refusal !== null || pendingCounts(journey).total === 0

const again = <T extends Sent>(item: T): T => {
  if (!isRefused(item)) return item
  const { failed, ...rest } = item
  return { ...rest, synced: false } as T
}

/**
 * Has everything that was refused sent once more. A journey that the server won't have at all is offered again with each
 * pass, and until it is taken it keeps no other from beginning.
 */
export function retryRefused(journey: LocalJourney): LocalJourney {
  if (failedCount(journey) === 0 && journey.lastError === null) return journey
  const points = [...journey.refusedPoints, ...journey.points]
  return {
    ...journey,
    lastError: null,
    refusedPoints: [],
    points: points.sort((a, b) => a.sequenceNo - b.sequenceNo),
    media: journey.media.map(again),
    checkins: journey.checkins.map(again),
    tasks: journey.tasks.map(again),
  }
}
