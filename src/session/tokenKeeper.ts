import { now } from '@/platform/clock'
import { monotonicNow } from '@/platform/monotonicClock'
import { atMost } from '@/platform/patience'
import { NetworkRequestError, setTokenKeeper } from '@/server/apiRequest'
import { type AuthSession, type ConnectionStatus, hasAccessTokenEnded } from './authSession'

interface SessionHolder {
  getState(): { session: AuthSession | null; connectionStatus: ConnectionStatus; revalidate(): Promise<void> }
  subscribe(listener: (state: { session: AuthSession | null }) => void): void
}

/** A request doesn't wait longer for a new token; its own time limit has not begun yet. */
const LONGEST_WAIT_MS = 5000
/** A token that the server has confirmed after a 401 is not checked again so soon. */
const CONFIRMED_FOR_MS = 60_000
/** While the check itself fails, it doesn't come with every call. */
const CHECK_AGAIN_AFTER_MS = 5000

/**
 * Gives every request the latest token of its user, so that callers may go on with the one that they know. Renewals
 * are the store's; after one that was refused, the store alone decides when the next is due.
 */
export function keepTokens(store: SessionHolder, isChecking: () => boolean): void {
  /** The user's id for each token that this run has seen. */
  const owners = new Map<string, string>()
  store.subscribe(({ session }) => {
    if (session?.accessToken) owners.set(session.accessToken, session.user.id)
  })

  /** The session, when the token is one of its user's. */
  const sessionOf = (token: string) => {
    const { session } = store.getState()
    return session && owners.get(token) === session.user.id ? session : null
  }
  const status = () => store.getState().connectionStatus
  let checked = { token: '', at: Number.NEGATIVE_INFINITY }

  /** A 401 says that the server is reached, so it is asked also when the last check has failed. */
  function isWorthAsking(refused: string): boolean {
    if (isChecking()) return true
    const rest = status() === 'online' ? CONFIRMED_FOR_MS : CHECK_AGAIN_AFTER_MS
    const isRecent = checked.token === refused && monotonicNow() - checked.at < rest
    return status() !== 'reauth_required' && !isRecent
  }

  setTokenKeeper({
    async latest(token) {
      const session = sessionOf(token)
      if (session && hasAccessTokenEnded(session, now()) && (isChecking() || status() === 'online')) {
        await atMost(LONGEST_WAIT_MS, store.getState().revalidate())
      }
      return sessionOf(token)?.accessToken ?? token
    },

    async renewed(refused) {
      if (sessionOf(refused)?.accessToken === refused && isWorthAsking(refused)) {
        await store.getState().revalidate()
        checked = { token: refused, at: monotonicNow() }
      }
      const token = sessionOf(refused)?.accessToken
      if (token && token !== refused) return token
      // Nobody was there to renew it: the session may well go on.
      if (token && status() === 'offline') throw new NetworkRequestError()
      return null
    },
  })
}
