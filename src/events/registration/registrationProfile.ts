import { fieldsOf, plainText } from '@/server/readers'
import { fieldOf, PROFILE_FIELDS, type ProfileField } from './registrationFields'

// What the user has saved to be filled in by itself with each registration.

/** What isn't there is an empty text. `phone` is the account's number: the server tells it, and the app never sends it. */
export type RegistrationProfile = Record<ProfileField | 'phone', string>

const entries = PROFILE_FIELDS.map((field) => [field, fieldOf(field).key] as const)

export function parseRegistrationProfile(value: unknown): RegistrationProfile {
  const fields = fieldsOf(value)
  const read = Object.fromEntries(entries.map(([field, key]) => [field, plainText(fields[key])]))
  return { ...(read as Record<ProfileField, string>), phone: plainText(fields.phone) }
}

export const EMPTY_PROFILE = parseRegistrationProfile(null)

export const trimmedOrNull = (text: string): string | null => text.trim() || null

export const registrationProfileBody = (profile: RegistrationProfile): Record<string, string | null> =>
  Object.fromEntries(entries.map(([field, key]) => [key, trimmedOrNull(profile[field])]))

/** The server may give the ID number back with stars in it. */
export function isSameProfile(one: RegistrationProfile, other: RegistrationProfile): boolean {
  const texts = (profile: RegistrationProfile) =>
    JSON.stringify(registrationProfileBody({ ...profile, idNo: maskIdNo(profile.idNo) }))
  return texts(one) === texts(other)
}

/** The ID number as it stands on the screen while nobody edits it. What already holds a star was masked by the server. */
export function maskIdNo(text: string): string {
  const number = text.trim()
  if (number.includes('*')) return number
  if (number.length <= 8) return '*'.repeat(number.length)
  return `${number.slice(0, 4)}${'*'.repeat(number.length - 8)}${number.slice(-4)}`
}
