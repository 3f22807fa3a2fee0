/*
 * Signs a user in by password or SMS code, renews the session and fetches the current user, all
 * through `authRequest`. That sends the call, turns a lost connection or a refusal into an
 * `AuthRequestError` with a text to show, and lets the caller's reader decide whether a good
 * answer is usable. Two things outlast a call: the last SMS code whose answer was lost, which
 * changes the words of a later refusal, and the renewals under way, which callers with the same
 * token share.
 */
import { isOnline } from '@/platform/network'
import { type ApiAnswer, type ApiRequest, NetworkRequestError, RequestTimeoutError, send } from '@/server/apiRequest'
import { appConfig } from '@/server/appConfig'
import { fieldsOf, numberOrNull, ofTable } from '@/server/readers'
import { type AuthSession, type SessionUser, toAuthSession, toSessionUser } from './authSession'

/**
 * 'unauthorized' is 401 and 403, 'server' is 500 and above, 'network' is no answer at all.
 * 'request' takes the rest, even a 200 that the reader couldn't use.
 */
export type AuthErrorKind = 'network' | 'unauthorized' | 'server' | 'request'

/** A sign-in request that didn't succeed; the message is fit to show. */
export class AuthRequestError extends Error {
  override name = 'AuthRequestError'

  constructor(
    message: string,
    readonly kind: AuthErrorKind,
    /** None when no answer came. */
    readonly status: number | null,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

export interface SmsCodeResult {
  expiresInSeconds: number
  resendAfterSeconds: number
}

/** @public */
export const SMS_LOGIN_ERROR_MESSAGES: Readonly<Record<string, string>> = {
  'invalid credentials': '账号或密码错误。',
  'too many failed login attempts': '登录失败次数过多，已暂时锁定，请 15 分钟后再试或改用验证码登录。',
  'invalid phone number': '请输入正确的手机号。',
  'phone not registered': '该手机号还没有账号，请联系活动组织者。',
  'account disabled': '该账号已被停用，请联系活动组织者。',
  'account inactive': '账号状态异常，请联系活动组织者。',
  'verification recently sent': '验证码刚刚发送过，请稍后再试。',
  'daily verification limit reached': '今天获取验证码的次数已达上限，请明天再试。',
  'too many verification requests': '请求过于频繁，请稍后再试。',
  'verification delivery unavailable': '短信服务暂未开通，请先使用密码登录。',
  'verification delivery failed': '短信发送失败，请稍后重试。',
  'invalid verification code': '验证码不正确，请重新输入。',
  'verification code expired': '验证码已失效，请重新获取。',
}

/** @public */
export const smsLoginErrorMessage = (detail: string | null, fallback: string): string =>
  detail ? (ofTable(SMS_LOGIN_ERROR_MESSAGES, detail) ?? detail) : fallback

function responseError(answer: ApiAnswer, message: string): AuthRequestError {
  const { status } = answer
  const kind = status === 401 || status === 403 ? 'unauthorized' : status >= 500 ? 'server' : 'request'
  return new AuthRequestError(message, kind, status)
}

/** For who runs a server of their own, and has a phone that doesn't find it. @public */
export const formatNetworkError = (what: string): string =>
  `${what}请求未连接到服务：${appConfig.apiBaseUrl}。本地开发时请先启动后端；Android 模拟器使用 10.0.2.2，iOS 模拟器使用 127.0.0.1，真机请改成你电脑的局域网 IP。`

/** Users of a release have no server to start. */
const isServerOwn = () => process.env.EXPO_PUBLIC_DEVELOPMENT === '1' && isOnline()

interface AuthCall<T> {
  /** As the words for a missing server name it. */
  what: string
  /**
   * Null turns even a successful answer into a failure.
   */
  read: (json: unknown) => T | null
  explain: (detail: string | null) => string
}

async function authRequest<T>(path: string, request: ApiRequest, { what, read, explain }: AuthCall<T>): Promise<T> {
  const answer = await send(path, request).catch((error) => {
    // Anything but a network failure goes on unchanged, without a text made for the user.
    if (!(error instanceof NetworkRequestError)) throw error
    const isLate = error instanceof RequestTimeoutError
    // A time-out keeps its own words: the server may well be there, so advice on starting it would
    // mislead.
    const message = isServerOwn() && !isLate ? formatNetworkError(what) : error.message
    // The cause keeps the failure recognisable as one of the network.
    throw new AuthRequestError(message, 'network', null, { cause: error })
  })
  const result = answer.ok ? read(answer.json) : null
  if (result === null) throw responseError(answer, explain(answer.detail))
  return result
}

export const loginWithIdentity = (login: {
  identity: string
  password: string
  clientType: string
}): Promise<AuthSession> =>
  authRequest(
    appConfig.authLoginPath,
    {
      method: 'POST',
      body: { identity: login.identity, password: login.password, client_type: login.clientType },
    },
    {
      what: '登录',
      read: toAuthSession,
      explain: (detail) => smsLoginErrorMessage(detail, '登录失败，请检查账号和密码。'),
    },
  )

export const requestSmsLoginCode = (phone: string): Promise<SmsCodeResult> =>
  authRequest(
    appConfig.authSmsSendCodePath,
    { method: 'POST', body: { phone } },
    {
      what: '发送验证码',
      // The waiting time is required, since without it nobody knows when to ask again; a missing
      // lifetime counts as 300 seconds.
      read: (json) => {
        const fields = fieldsOf(json)
        const resendAfterSeconds = numberOrNull(fields.resend_after_seconds)
        return resendAfterSeconds === null
          ? null
          : { expiresInSeconds: numberOrNull(fields.expires_in_seconds) ?? 300, resendAfterSeconds }
      },
      explain: (detail) => smsLoginErrorMessage(detail, '验证码发送失败，请稍后重试。'),
    },
  )

/**
 * `null` in the type lets `includes` take a detail that may be absent. It isn't in the list, so an
 * absent reason leads to the usual fallback.
 */
const REFUSED_CODES: (string | null)[] = ['invalid verification code', 'verification code expired']

/** The last code that was sent without hearing what became of it. Each works once, and it may have worked. */
let unheardCode = ''

export async function loginWithSmsCode({ phone, code }: { phone: string; code: string }): Promise<AuthSession> {
  // Phone and code together, so the same digits sent for another phone don't match.
  const own = `${phone} ${code}`
  // Read before sending, so it speaks of an earlier try. If the answer to code 123456 is lost and
  // the second try is refused as invalid, the text says that the code may have been used, not that
  // it was mistyped.
  const wasUnheard = unheardCode === own
  try {
    return await authRequest(
      appConfig.authSmsLoginPath,
      { method: 'POST', body: { phone, code, client_type: 'mobile' } },
      {
        what: '登录',
        read: toAuthSession,
        explain: (detail) =>
          wasUnheard && REFUSED_CODES.includes(detail)
            ? '这个验证码可能已经用过，请重新获取。'
            : smsLoginErrorMessage(detail, '登录失败，请检查验证码。'),
      },
    )
  } catch (error) {
    // Only a try that got no answer, a time-out among them, is remembered.
    if (error instanceof AuthRequestError && error.kind === 'network') unheardCode = own
    throw error
  }
}

/** Long, since a late answer holds the only token that still renews the session. */
const REFRESH_TIMEOUT_MS = 60_000

/**
 * By refresh token. An entry stays until its request settles, so after a failure the next call
 * sends anew.
 */
const refreshes = new Map<string, Promise<AuthSession>>()

/** One request for each refresh token: the server may retire a token with its first use. */
export function refreshAuthSession(refreshToken: string): Promise<AuthSession> {
  // No await lies between this look-up and the `set` below, so two calls in a row can't both send.
  const running = refreshes.get(refreshToken)
  if (running) return running
  const refresh = authRequest(
    appConfig.authRefreshPath,
    { method: 'POST', body: { refresh_token: refreshToken }, timeoutMs: REFRESH_TIMEOUT_MS },
    {
      what: '登录续期',
      read: toAuthSession,
      explain: (detail) => detail ?? '登录已过期，请重新登录后恢复联网功能。',
    },
  ).finally(() => refreshes.delete(refreshToken))
  // The `finally` above can't delete the entry before it is stored here, as promise callbacks wait
  // for the running code to end.
  refreshes.set(refreshToken, refresh)
  return refresh
}

export const fetchCurrentUser = (accessToken: string): Promise<SessionUser> =>
  authRequest(
    appConfig.authMePath,
    { token: accessToken },
    { what: '登录态校验', read: toSessionUser, explain: (detail) => detail ?? '登录态已失效，请重新登录。' },
  )
