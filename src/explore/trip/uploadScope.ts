import { oneOf } from '@/server/readers'

/** What of a journey reaches the server, from everything to nothing but that it took place. */
export const UPLOAD_SCOPES = ['full', 'checkins', 'none'] as const

export type UploadScope = (typeof UPLOAD_SCOPES)[number]

export const uploadScopeOrNull = (value: unknown): UploadScope | null => oneOf(value, UPLOAD_SCOPES, null)

export const uploadScopeOf = (value: unknown, fallback: UploadScope): UploadScope =>
  oneOf(value, UPLOAD_SCOPES, fallback)

/** Whether a scope uploads at least as much as the minimum. */
export const scopeAllowed = (scope: UploadScope, minimum: UploadScope): boolean =>
  UPLOAD_SCOPES.indexOf(scope) <= UPLOAD_SCOPES.indexOf(minimum)

export function defaultScope(last: UploadScope | null, minimum: UploadScope): UploadScope {
  if (last && scopeAllowed(last, minimum)) return last
  return minimum === 'none' ? 'checkins' : minimum
}
