import { now } from '@/platform/clock'
import { waitAfter } from '@/platform/growingWaits'
import { type Fields, fieldsOf, isFields, numberOrNull, textOrNull } from '@/server/readers'

/** The signed-in user, as requests need them. */
export interface SignedInUser {
  userId: string
  accessToken: string
}

/**
 * "online": the server confirmed the session in this run. "offline": it didn't yet, or wasn't reached.
 * "reauth_required": it refuses to renew the session, which stays, so that everything local goes on.
 */
export type ConnectionStatus = 'offline' | 'online' | 'reauth_required'

/** A token with less time left than this is renewed rather than used. */
const ACCESS_TOKEN_MARGIN_MS = 300_000

export const isAccessTokenFresh = (session: AuthSession, now: number): boolean =>
  session.accessTokenExpiresAt > now + ACCESS_TOKEN_MARGIN_MS

/** Time for a request to reach the server before its token ends. */
const ON_THE_WAY_MS = 10_000

/** Whether a request would carry a token that has run out. Without a lifetime only the server can tell. */
export const hasAccessTokenEnded = (session: AuthSession, now: number): boolean =>
  session.accessTokenExpiresIn > 0 &&
  session.accessTokenExpiresAt <= now + Math.min(ON_THE_WAY_MS, session.accessTokenExpiresIn * 100)

const SHORTEST_WAIT_MS = 1000
/** A clock that was set meanwhile does no harm for longer than this. */
const LONGEST_WAIT_MS = 3_600_000
const FIRST_RETRY_MS = 2000
const LONGEST_RETRY_MS = 30_000
/** A refused renewal is mostly final, so that only the user can help. */
const REFUSED_RETRY_MS = 600_000

/** How long the session is left alone before it is confirmed or renewed without anybody asking. */
export function nextCheckIn(
  { accessTokenExpiresAt, accessTokenExpiresIn }: AuthSession,
  { status, failures, now }: { status: ConnectionStatus; failures: number; now: number },
): number {
  if (status === 'reauth_required') return REFUSED_RETRY_MS
  if (status === 'offline') return waitAfter(failures, FIRST_RETRY_MS, LONGEST_RETRY_MS)
  if (accessTokenExpiresIn <= 0) return LONGEST_WAIT_MS
  const left = accessTokenExpiresAt - now
  // A short life is used by half.
  const wait = Math.max(left - ACCESS_TOKEN_MARGIN_MS, left / 2)
  return Math.min(LONGEST_WAIT_MS, Math.max(SHORTEST_WAIT_MS, wait))
}

/** The user as the server writes it; null without an id. */
export function toSessionUser(answer: unknown) {
  const fields = fieldsOf(answer)
  const id = textOrNull(fields.id)
  if (id === null) return null
  return {
    /** Every per-user file and queue of the app is keyed by it. */
    id,
    displayName: textOrNull(fields.display_name) ?? '',
    platformRole: textOrNull(fields.platform_role) ?? '',
    status: textOrNull(fields.status) ?? '',
    identityType: textOrNull(fields.identity_type),
    identityValue: textOrNull(fields.identity_value),
    createdAt: textOrNull(fields.created_at),
  }
}
export type SessionUser = NonNullable<ReturnType<typeof toSessionUser>>

/** The session of a token answer that has just come; null when tokens or user are missing. */
export function toAuthSession(answer: unknown, issuedAt: number = now()) {
  const fields = fieldsOf(answer)
  const accessToken = textOrNull(fields.access_token)
  const refreshToken = textOrNull(fields.refresh_token)
  const user = toSessionUser(fields.user)
  if (accessToken === null || refreshToken === null || user === null) return null
  const accessTokenExpiresIn = numberOrNull(fields.access_token_expires_in) ?? 0
  const refreshTokenExpiresIn = numberOrNull(fields.refresh_token_expires_in) ?? 0
  return {
    accessToken,
    refreshToken,
    tokenType: textOrNull(fields.token_type) ?? 'bearer',
    accessTokenExpiresIn,
    refreshTokenExpiresIn,
    issuedAt,
    accessTokenExpiresAt: issuedAt + accessTokenExpiresIn * 1000,
    refreshTokenExpiresAt: issuedAt + refreshTokenExpiresIn * 1000,
    user,
  }
}
/** Times in ms since the epoch by the phone's clock, lifetimes in seconds. Stored as it is. */
export type AuthSession = NonNullable<ReturnType<typeof toAuthSession>>

const isStoredSession = (value: Fields): boolean =>
  typeof value.accessToken === 'string' &&
  typeof value.refreshToken === 'string' &&
  typeof value.accessTokenExpiresIn === 'number' &&
  typeof value.refreshTokenExpiresIn === 'number' &&
  typeof fieldsOf(value.user).id === 'string'

/** Reads a stored session. Missing times become 0, so that the first check with the server renews the tokens. */
export function normalizeSession(value: unknown): AuthSession | null {
  if (!isFields(value) || !isStoredSession(value)) return null
  return {
    ...(value as unknown as AuthSession),
    tokenType: textOrNull(value.tokenType) ?? 'bearer',
    issuedAt: numberOrNull(value.issuedAt) ?? 0,
    accessTokenExpiresAt: numberOrNull(value.accessTokenExpiresAt) ?? 0,
    refreshTokenExpiresAt: numberOrNull(value.refreshTokenExpiresAt) ?? 0,
  }
}
