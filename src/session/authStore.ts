import { now } from '@/platform/clock'
import { onNetworkReturn } from '@/platform/network'
import { readPatiently, TRY_AGAIN_AFTER_MS } from '@/platform/patience'
import { create } from '@/platform/store'
import { oneAfterAnother, onlyLatest } from '@/platform/turns'
import { withoutReload } from '@/platform/withoutReload'
import { askAgain, forgetAnswers } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { AuthRequestError, fetchCurrentUser, loginWithIdentity, loginWithSmsCode, refreshAuthSession } from './authApi'
import { type AuthSession, type ConnectionStatus, isAccessTokenFresh, nextCheckIn } from './authSession'
import { reportThisDevice } from './deviceReports'
import { clearStoredSession, loadStoredSession, saveStoredSession } from './sessionStorage'
import { keepTokens } from './tokenKeeper'

// A session lives until the user signs out. Whatever else happens (no network, a refused renewal, a secure store
// that fails for a moment), its user and tokens stay, because a stage may be running on them.

export interface AuthState {
  session: AuthSession | null
  connectionStatus: ConnectionStatus
  /** Whether the stored session was read; until then nobody knows if somebody is signed in. */
  isHydrated: boolean
  isSubmitting: boolean
  /** Fit to show. */
  lastError: string | null
  /** Never fails. */
  hydrate(): Promise<void>
  /** Confirms or renews the session with the server. Never fails. */
  revalidate(): Promise<void>
  login(login: { identity: string; password: string }): Promise<void>
  loginWithSms(login: { phone: string; code: string }): Promise<void>
  /** Forgets the session on this phone; the server isn't told. */
  logout(): Promise<void>
}

export const offlineMessage = (): string => '当前网络不可用，已进入离线模式；本地路书、GPS 与比赛记录可继续使用。'

const CANCELLED = '登录已取消。'

const REAUTH_MESSAGE = '登录已过期，本地比赛仍可继续；恢复网络上传前请重新登录。'

const settled = { isHydrated: true, isSubmitting: false }
const offline = { ...settled, connectionStatus: 'offline', lastError: offlineMessage() } as const

let revalidation: Promise<void> | null = null

type ChangeOfUser = (change: () => Promise<void>) => Promise<boolean>

let changeUser: ChangeOfUser = async () => false

/**
 * Says what happens when another user signs in while the one before still has a session. `change` brings them in; false
 * means that the one before stays, as they do while nobody has said anything.
 */
export function changeUserBy(change: ChangeOfUser): void {
  changeUser = change
}

export const useAuthStore = create<AuthState>()((set, get) => {
  let hydration: Promise<void> | null = null

  // The stored session and the store's change together, one step after another: a sign-out waits for a write that
  // is under way, and a write that comes after it finds nobody signed in.
  const inTurn = oneAfterAnother()

  const holds = (accessToken: string) => get().session?.accessToken === accessToken

  // The next check that nobody has to ask for, see `nextCheckIn`.
  let nextCheck: ReturnType<typeof setTimeout> | undefined
  let failures = 0

  function planCheck() {
    clearTimeout(nextCheck)
    const { session, connectionStatus: status } = get()
    failures = session && status === 'offline' ? failures + 1 : 0
    if (!session) return
    nextCheck = setTimeout(() => void get().revalidate(), nextCheckIn(session, { status, failures, now: now() }))
  }

  onNetworkReturn(() => {
    failures = 0
    void get().revalidate()
  })

  /** Sign-ins and sign-outs: an answer to one counts only while no other was begun. */
  const begin = onlyLatest()

  /** Rejects when the session isn't wanted any more, or can't be stored; a renewed one counts all the same. */
  const persistOnlineSession = (session: AuthSession, isWanted: () => boolean, { renewed = false } = {}) =>
    inTurn(async () => {
      if (!isWanted()) throw new Error(CANCELLED)
      try {
        await saveStoredSession(session)
      } catch (error) {
        if (!renewed) throw error
        // The server may have retired the old tokens, so the new ones count from now on.
        set({ ...offline, session })
        return saveLater(session)
      }
      set({ ...settled, session, connectionStatus: 'online', lastError: null })
      void reportThisDevice(session.accessToken)
    })

  /** False while the stored session can't be read. */
  const restore = () =>
    inTurn(async () => {
      let session = get().session
      if (!session) {
        try {
          session = await loadStoredSession()
        } catch (error) {
          if (!(error instanceof SyntaxError)) return false
          await clearStoredSession().catch(() => {})
        }
        set({ ...settled, session, connectionStatus: 'offline', lastError: null })
        if (session) void get().revalidate()
      }
      set({ isHydrated: true })
      return true
    })

  const hydrateSession = () => readPatiently(restore, () => set({ isHydrated: true }))

  /** The session with the user as the server knows them; null when only new tokens help. */
  async function confirm(session: AuthSession): Promise<AuthSession | null> {
    if (!isAccessTokenFresh(session, now())) return null
    try {
      return { ...session, user: await fetchCurrentUser(session.accessToken) }
    } catch (error) {
      if (isRefusal(error)) return null
      throw error
    }
  }

  async function revalidateSession() {
    const { session } = get()
    if (!session) return
    const keep = (checked: AuthSession) =>
      persistOnlineSession(checked, () => holds(session.accessToken), { renewed: true })
    try {
      const confirmed = await confirm(session)
      if (confirmed) await keep(confirmed)
      // The token that renews the session works once, and the answer holds the next one.
      else await withoutReload(async () => keep(await refreshAuthSession(session.refreshToken)))
    } catch (error) {
      if (!holds(session.accessToken)) return
      set(isRefusal(error) ? { ...settled, connectionStatus: 'reauth_required', lastError: REAUTH_MESSAGE } : offline)
    }
  }

  function saveLater(session: AuthSession) {
    setTimeout(async () => {
      try {
        await inTurn(async () => {
          if (get().session === session) await saveStoredSession(session)
        })
        if (get().session === session) await get().revalidate()
      } catch {
        saveLater(session)
      }
    }, TRY_AGAIN_AFTER_MS)
  }

  async function signIn(request: () => Promise<AuthSession>) {
    const isWanted = begin()
    set({ isSubmitting: true, lastError: null })
    try {
      const session = await request()
      const enter = () => persistOnlineSession(session, isWanted)
      const { session: current } = get()
      const isChange = current !== null && current.user.id !== session.user.id
      if (!isChange) await enter()
      else if (!(await changeUser(enter))) throw new Error(CANCELLED)
      planCheck()
    } catch (error) {
      if (isWanted()) set({ isSubmitting: false, lastError: errorText(error, '登录失败') })
      throw error
    }
  }

  return {
    session: null,
    connectionStatus: 'offline',
    isHydrated: false,
    isSubmitting: false,
    lastError: null,

    hydrate() {
      hydration ??= hydrateSession().finally(() => {
        hydration = null
      })
      return hydration
    },

    revalidate() {
      revalidation ??= revalidateSession().finally(() => {
        revalidation = null
        planCheck()
      })
      return revalidation
    },

    login: (login) => signIn(() => loginWithIdentity({ ...login, clientType: 'mobile' })),
    loginWithSms: (login) => signIn(() => loginWithSmsCode(login)),

    logout() {
      begin()
      return inTurn(async () => {
        await clearStoredSession()
        set({ ...settled, session: null, connectionStatus: 'offline', lastError: null })
        planCheck()
      })
    },
  }
})

keepTokens(useAuthStore, () => revalidation !== null)

useAuthStore.subscribe(({ session, connectionStatus }, before) => {
  // The server may now give what it refused to the session that had ended.
  if (connectionStatus === 'online' && before.connectionStatus === 'reauth_required') void askAgain()
  const userId = before.session?.user?.id
  if (userId !== undefined && userId !== session?.user.id) forgetAnswers(userId)
})

const isRefusal = (error: unknown): boolean => error instanceof AuthRequestError && error.kind === 'unauthorized'
