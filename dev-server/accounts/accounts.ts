/*
 * Keeps the development server's accounts, sign-in codes and tokens in memory. A password or a
 * code leads to an account, which must be active; tokens are then issued for it in a separate
 * step. An access token leads back to its account until it runs out, and a refresh token is
 * exchanged for a new pair. Failures are thrown as refusals that carry an HTTP status.
 */
import { randomBytes } from 'node:crypto'
import { Refusal } from '../wire/answers'
import { SmsCodes } from './smsCodes'

export interface Account {
  id: string
  phone: string
  /**
   * Null for those who signed up with a code; a password sign-in then fails as if the password
   * were wrong.
   */
  password: string | null
  displayName: string
  role: string
  status: string
  createdAt: string
}

export const DEMO_ACCOUNTS: readonly Account[] = [
  {
    id: 'user-linyuan',
    phone: '13800000001',
    password: 'ranvik-demo',
    displayName: '林远',
    role: 'user',
    status: 'active',
    createdAt: '2024-03-18T02:20:00Z',
  },
  {
    id: 'user-suhe',
    phone: '13800000002',
    password: 'ranvik-demo',
    displayName: '苏禾',
    role: 'user',
    status: 'active',
    createdAt: '2025-06-02T09:05:00Z',
  },
  {
    id: 'user-admin',
    phone: '13800000009',
    password: 'ranvik-demo',
    displayName: '赛事管理员',
    role: 'platform_admin',
    status: 'active',
    createdAt: '2023-11-01T00:00:00Z',
  },
]

const FAILED_LOGINS_ALLOWED = 5

/** The accounts, with the codes and the tokens by which their owners sign in. */
export class Accounts {
  /**
   * Each account is copied, so that changes to it don't reach the shared demo list.
   */
  private byPhone = new Map(DEMO_ACCOUNTS.map((account) => [account.phone, { ...account }]))
  private failedLogins = new Map<string, number>()
  /**
   * `endsAt` is in milliseconds since the epoch, whereas the lifetimes are in seconds.
   */
  private accessTokens = new Map<string, { userId: string; endsAt: number }>()
  private refreshTokens = new Map<string, { userId: string; endsAt: number }>()

  /** The lifetimes of tokens given from now on, in seconds. */
  lifetimes = { access: 3600, refresh: 30 * 86_400 }

  readonly codes: SmsCodes

  constructor(print: (line: string) => void) {
    this.codes = new SmsCodes('Sign-in', print)
  }

  /**
   * The array is new, but the accounts in it are the stored ones: a change to one takes effect
   * here.
   */
  list(): Account[] {
    return [...this.byPhone.values()]
  }

  find(phone: string): Account | undefined {
    return this.byPhone.get(phone)
  }

  byId(id: string): Account | undefined {
    return this.list().find((account) => account.id === id)
  }

  /**
   * Five failures in a row are let through as 401; the next attempt gets 429 before the password
   * is even looked at. A right password before that clears the count.
   */
  logIn(identity: string, password: string): Account {
    const failed = this.failedLogins.get(identity) ?? 0
    if (failed >= FAILED_LOGINS_ALLOWED) throw new Refusal(429, 'too many failed login attempts')
    // Drops 86 or +86 only if an eleven-digit number beginning with 1 follows: +8613800000001
    // becomes 13800000001. Anything else is looked up as it stands.
    const account = this.byPhone.get(identity.replace(/^\+?86(?=1\d{10}$)/, ''))
    // An unknown phone, an account without a password and a wrong password all give the same
    // answer.
    if (!account?.password || account.password !== password) {
      this.failedLogins.set(identity, failed + 1)
      throw new Refusal(401, 'invalid credentials')
    }
    this.failedLogins.delete(identity)
    // The status is checked after the password, so a disabled account shows as 403 only to someone
    // who knows it.
    return this.admitted(account)
  }

  sendCode(phone: string) {
    // Eleven digits, the second from 3 to 9. The phone needs no account yet, since signing in with
    // the code creates one.
    if (!/^1[3-9]\d{9}$/.test(phone)) throw new Refusal(422, 'invalid phone number')
    return this.codes.send(phone)
  }

  /** The sign-in code that was last sent to a phone and not used yet. */
  codeFor(phone: string): string | null {
    return this.codes.waiting(phone)
  }

  /** A phone without an account gets one. */
  logInWithCode(phone: string, code: string): Account {
    // Comes first, so that a code which is refused with a throw leaves no new account behind.
    this.codes.use(phone, code)
    return this.admitted(this.find(phone) ?? this.signUp(phone))
  }

  /**
   * Stores the account under its phone and would replace one that is already there; the sign-in by
   * code therefore looks for one first. The display name ends in the last four digits.
   */
  signUp(phone: string): Account {
    const account: Account = {
      id: `user-${randomBytes(5).toString('hex')}`,
      phone,
      password: null,
      displayName: `车手${phone.slice(-4)}`,
      role: 'user',
      status: 'active',
      createdAt: new Date().toISOString(),
    }
    this.byPhone.set(phone, account)
    return account
  }

  /**
   * Adds a new pair and leaves earlier ones valid, so one user can be signed in on several
   * devices. Later changes to the lifetimes don't touch tokens already given, as their end is
   * fixed here.
   */
  issueTokens(account: Account) {
    const { access, refresh } = this.lifetimes
    const accessToken = `access-${randomBytes(12).toString('hex')}`
    const refreshToken = `refresh-${randomBytes(12).toString('hex')}`
    this.accessTokens.set(accessToken, { userId: account.id, endsAt: Date.now() + access * 1000 })
    this.refreshTokens.set(refreshToken, { userId: account.id, endsAt: Date.now() + refresh * 1000 })
    return {
      access_token: accessToken,
      refresh_token: refreshToken,
      token_type: 'bearer',
      access_token_expires_in: access,
      refresh_token_expires_in: refresh,
      user: userRecord(account),
    }
  }

  /** A refresh token works once: its answer holds the next one. */
  refresh(token: string) {
    const held = this.refreshTokens.get(token)
    // Removed before anything is checked, so a token that has run out or whose account is refused
    // is used up too.
    this.refreshTokens.delete(token)
    const account = held && held.endsAt > Date.now() ? this.byId(held.userId) : undefined
    if (!account) throw new Refusal(401, 'invalid refresh token')
    return this.issueTokens(this.admitted(account))
  }

  /** The user of an access token; undefined for one that is unknown or has run out. */
  userOf(accessToken: string): Account | undefined {
    const held = this.accessTokens.get(accessToken)
    return held && held.endsAt > Date.now() ? this.byId(held.userId) : undefined
  }

  /** Ends access tokens, and refresh tokens too unless they are to be kept: for one user, or for all. */
  revokeTokens({ userId, keepRefresh = false }: { userId?: string; keepRefresh?: boolean } = {}): void {
    // Without a user id the condition below holds for every token, so both maps are emptied, or
    // just the access tokens if refresh tokens are kept. A map may lose entries while it is being
    // walked through.
    for (const tokens of keepRefresh ? [this.accessTokens] : [this.accessTokens, this.refreshTokens]) {
      for (const [token, held] of tokens) if (!userId || held.userId === userId) tokens.delete(token)
    }
  }

  /**
   * Returns the account so that callers can pass it straight on. Any status other than active is
   * refused; disabled has a message of its own.
   */
  private admitted(account: Account): Account {
    if (account.status === 'disabled') throw new Refusal(403, 'account disabled')
    if (account.status !== 'active') throw new Refusal(403, 'account inactive')
    return account
  }
}

/**
 * The account in the form that clients get, with the password left out.
 */
export const userRecord = (account: Account) => ({
  id: account.id,
  display_name: account.displayName,
  platform_role: account.role,
  status: account.status,
  identity_type: 'phone',
  identity_value: account.phone,
  created_at: account.createdAt,
})
