/*
 * Loads the registrations that await a decision, races from one API and explore activities from
 * another, and brings them into one shape. What differs between the two stands in LISTS, so the
 * loader and `normalize` need no branch by kind. `mergePending` then puts both lists into one
 * order.
 */
import { type Fields, fieldsOf, isFields, plainText, textOrNull } from '@/server/readers'
import { timeOf } from '@/ui/texts/localTime'
import type { RegistrationKind } from './registration'
import { registrationRequest } from './registrationRequest'

/**
 * A new kind needs an entry here, as both functions below index by it.
 */
const LISTS = {
  race: { path: '/mobile/registrations', api: 'main', id: 'event_id', place: 'location', cover: 'cover_image_url' },
  explore: { path: '/me/registrations', api: 'explore', id: 'activity_id', place: 'city', cover: 'cover_url' },
} as const

const FAILED = '报名列表加载失败。'

const normalize = (kind: RegistrationKind, entry: Fields) => ({
  kind,
  id: plainText(entry[LISTS[kind].id]),
  name: plainText(entry.name),
  place: textOrNull(entry[LISTS[kind].place]),
  coverUrl: textOrNull(entry[LISTS[kind].cover]),
  startTime: textOrNull(entry.start_time),
  endTime: textOrNull(entry.end_time),
  submittedAt: textOrNull(entry.submitted_at),
})

/** A registration that waits for the organiser's decision. */
export type PendingRegistration = ReturnType<typeof normalize>

/** Rejects when the list didn't come: that is no empty one. */
export async function loadPendingRegistrations(token: string, kind: RegistrationKind): Promise<PendingRegistration[]> {
  const { path, api } = LISTS[kind]
  const { registrations } = fieldsOf(await registrationRequest(path, { api, token, fallback: FAILED }))
  if (!Array.isArray(registrations)) throw new Error(FAILED)
  // One malformed entry, or one without an id, is dropped and doesn't fail the whole list.
  return registrations
    .filter(isFields)
    .map((entry) => normalize(kind, entry))
    .filter(({ id }) => id !== '')
}

/** None after a failure. */
export const fetchPendingRegistrations = (token: string, kind: RegistrationKind): Promise<PendingRegistration[]> =>
  loadPendingRegistrations(token, kind).catch(() => [])

/** By start; entries without one come last. */
export const mergePending = (race: PendingRegistration[], explore: PendingRegistration[]): PendingRegistration[] => {
  // Not Infinity: two entries without a start would give Infinity - Infinity, which is NaN, while
  // equal finite keys give 0 and keep their order.
  const key = ({ startTime }: PendingRegistration) => timeOf(startTime) ?? Number.MAX_VALUE
  return [...race, ...explore].sort((a, b) => key(a) - key(b))
}
