import { isOnline } from '@/platform/network'
import { appConfig } from './appConfig'
import { fieldsOf, parseJson, textOrNull } from './readers'

/** The time limit of a call that doesn't name its own. */
const REQUEST_TIMEOUT_MS = 20_000

export interface ApiRequest {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Bearer token; left out without one. An older token of the signed-in user counts as the user's latest. */
  token?: string | null
  /** Guests may ask as well: who has a token that the server takes no more gets what they get. */
  isForGuests?: boolean
  /** Sent as JSON, a form with its parts. */
  body?: unknown
  timeoutMs?: number
  /** Ends the request before its time. */
  signal?: AbortSignal
  base?: string
  /**
   * Nothing of a success is read, so that an empty one counts as well. Where the phone gives up its only copy on it, the
   * server has to say that it is one without content (204): what is simply empty may come from somebody on the way.
   */
  answerMayBeEmpty?: boolean | 'with 204'
  /** For what isn't JSON: whether a text is what was asked for. */
  isAnswer?: (text: string) => boolean
}

export interface ApiAnswer {
  /** Also false for a success without the answer that was awaited. */
  ok: boolean
  status: number
  statusText: string
  text: string
  /** The body as JSON; null when it isn't any. */
  json: unknown
  /** The server's own words for a failure. */
  detail: string | null
}

/** The server was not reached. The message is fit to show. */
export class NetworkRequestError extends Error {
  override name = 'NetworkRequestError'

  constructor(message = '网络不通，联网后再试。') {
    super(message)
  }
}

/** The request may have arrived all the same, and been carried out. */
class LostAnswerError extends NetworkRequestError {}

/** Thrown when the time limit ran out. */
export class RequestTimeoutError extends NetworkRequestError {
  override name = 'AbortError'
}

/** The server has answered, but not with what was asked for. */
export class AnswerError extends Error {
  override name = 'AnswerError'

  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message)
  }
}

/** Knows the user's tokens. The session is one, and gives itself to this room, which may not use those above it. */
export interface TokenKeeper {
  /** The token to send for the one that a caller holds. */
  latest(token: string): Promise<string>
  /** After a 401: another token of the same user; null when there is none. Rejects when nobody could be asked for one. */
  renewed(refusedToken: string): Promise<string | null>
}

let tokens: TokenKeeper | null = null

export function setTokenKeeper(keeper: TokenKeeper): void {
  tokens = keeper
}

const UNAUTHORIZED = 401
const NO_CONTENT = 204

/**
 * Sends one request and reads the whole answer, refusals included; `meaningOf` tells what it means. Rejects with a
 * `NetworkRequestError` when the server wasn't reached, or somebody on the way answered for it. The time limit covers the
 * body as well. A token that has ended is renewed, and the request sent once more; without network for that nobody has
 * refused anything.
 */
export async function apiRequest(path: string, request: ApiRequest = {}): Promise<ApiAnswer> {
  const { token: held, isForGuests } = request
  const asGuest = () => send(path, { ...request, token: null })
  if (!held) return asGuest()
  return withLatestToken(held, (token) => send(path, { ...request, token }), isForGuests ? asGuest : undefined)
}

/** Asks with the user's latest token, and once more after a 401 that a renewal can mend. Also for downloads. */
export async function withLatestToken<T extends { status: number }>(
  held: string,
  ask: (token: string) => Promise<T>,
  asGuest?: () => Promise<T>,
): Promise<T> {
  const token = await latestToken(held)
  const answer = await ask(token)
  if (answer.status !== UNAUTHORIZED) return answer
  const renewal = tokens?.renewed(token)
  const renewed = await (asGuest ? renewal?.catch(() => null) : renewal)
  const again = renewed ? await ask(renewed) : answer
  return again.status === UNAUTHORIZED && asGuest ? asGuest() : again
}

/** The user's token of now for the one that a caller holds, renewed if it has ended. */
export const latestToken = async (held: string): Promise<string> => (await tokens?.latest(held)) ?? held

/** As `apiRequest`, with the very token that is given: for the calls that confirm or renew it. */
export async function send(path: string, request: ApiRequest): Promise<ApiAnswer> {
  const { timeoutMs = REQUEST_TIMEOUT_MS, signal, base = appConfig.apiBaseUrl } = request
  // A network that goes meanwhile may have taken the request along, and lost its answer alone.
  const mayLeave = isOnline()
  const abort = new AbortController()
  const end = () => abort.abort()
  const timer = setTimeout(end, timeoutMs)
  if (signal?.aborted) end()
  signal?.addEventListener('abort', end)
  try {
    const slash = path === '' || path.startsWith('/') ? '' : '/'
    const response = await fetch(`${base}${slash}${path}`, { ...contentOf(request), signal: abort.signal })
    return await read(response, request)
  } catch (error) {
    if (abort.signal.aborted) throw new RequestTimeoutError('请求超时，请稍后再试。')
    if (error instanceof NetworkRequestError) throw error
    throw mayLeave ? new LostAnswerError() : new NetworkRequestError()
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', end)
  }
}

function contentOf({ method = 'GET', token, body }: ApiRequest) {
  const isJson = body !== undefined && !(body instanceof FormData)
  const headers = {
    ...(token && { authorization: `Bearer ${token}` }),
    ...(isJson && { 'content-type': 'application/json' }),
  }
  return { method, headers, body: isJson ? JSON.stringify(body) : body }
}

async function read(response: Response, request: ApiRequest): Promise<ApiAnswer> {
  const { ok, status, statusText } = response
  const text = await response.text()
  // A page that wants a sign-in or a payment answers for the server.
  if (ok ? !isExpected(status, text, request) : isFromGateway(status, text)) throw new NetworkRequestError()
  const json = parseJson(text)
  return {
    ok: ok && (text.trim() !== '' || Boolean(request.answerMayBeEmpty) || request.isAnswer !== undefined),
    status,
    statusText,
    text,
    json,
    detail: textOrNull(fieldsOf(json).detail),
  }
}

/** The server refuses a user without a page; somebody on the way does it with one, which says nothing of what was asked. */
const isFromGateway = (status: number, text: string): boolean =>
  [UNAUTHORIZED, 403, 404].includes(status) && text.trimStart().startsWith('<')

/** JSON's own null is an answer, and so is nothing at all: both come from the server, where a page doesn't. */
function isExpected(status: number, text: string, { isAnswer, answerMayBeEmpty }: ApiRequest): boolean {
  if (isAnswer) return isAnswer(text)
  if (text.trim() === '') return answerMayBeEmpty !== 'with 204' || status === NO_CONTENT
  return text.trim() === 'null' || parseJson(text) !== null
}

/** A refusal in the server's own words, or in these. */
export const readError = ({ detail, status }: Pick<ApiAnswer, 'detail' | 'status'>, fallback: string): AnswerError =>
  new AnswerError(detail ?? fallback, status)

/**
 * For calls that need no more than a record or a text to show: the answer through `read`, or an error with the
 * server's own words, else `fallback`. An answer that `read` gives null for counts as a failure.
 */
export async function fetchRecord<T>(
  path: string,
  request: ApiRequest & { fallback: string; read: (json: unknown) => T | null },
): Promise<T> {
  const answer = await apiRequest(path, request)
  const record = answer.ok ? request.read(answer.json) : null
  if (record === null) throw readError(answer, request.fallback)
  return record
}

/** The phone's own services say what went wrong in words for developers, and give each failure a name. */
const isOfPhone = (error: Error): boolean => 'code' in error && typeof error.code === 'string'

/** The words of a failure, for those that are fit to show. */
export const errorText = (error: unknown, fallback: string): string =>
  (error instanceof Error && !isOfPhone(error) && error.message) || fallback

/** Whether a failure, or the one that caused it, means that the server was not reached; a refusal is none. */
export const isNetworkRequestError = (error: unknown): boolean =>
  error instanceof NetworkRequestError || (error instanceof Error && isNetworkRequestError(error.cause))

/** Whether what was asked for may have been done although nobody said so. */
export const mayHaveArrived = (error: unknown): boolean =>
  error instanceof LostAnswerError ||
  error instanceof RequestTimeoutError ||
  (error instanceof Error && mayHaveArrived(error.cause))
