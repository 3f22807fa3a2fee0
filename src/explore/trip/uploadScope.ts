/** How much of a journey reaches the server, from everything to the mere fact that it took place. */
export const UPLOAD_SCOPES = ['full', 'checkins', 'none'] as const

export type UploadScope = (typeof UPLOAD_SCOPES)[number]

/** Whether a scope uploads at least as much as the minimum. */
export const scopeAllowed = (scope: UploadScope, minimum: UploadScope): boolean =>
  UPLOAD_SCOPES.indexOf(scope) <= UPLOAD_SCOPES.indexOf(minimum)

export function defaultScope(last: UploadScope | null, minimum: UploadScope): UploadScope {
  if (last && scopeAllowed(last, minimum)) return last
  return minimum === 'none' ? 'checkins' : minimum
}
