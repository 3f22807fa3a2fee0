import { appConfig } from './appConfig'
import { fieldsOf, parseJson, textOrNull } from './readers'

/** The time limit of a call that doesn't name its own. */
export const REQUEST_TIMEOUT_MS = 20_000

export interface ApiRequest {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Bearer token; left out without one. */
  token?: string | null
  /** Sent as JSON. */
  body?: unknown
  timeoutMs?: number
  base?: string
}

export interface ApiAnswer {
  ok: boolean
  status: number
  statusText: string
  text: string
  /** The body as JSON; null when it isn't any. */
  json: unknown
  /** The server's own words for a failure. */
  detail: string | null
}

/** Thrown when the time limit ran out. */
export class RequestTimeoutError extends Error {
  override name = 'AbortError'
}

/**
 * Sends one request and reads the whole answer, refusals included. Rejects only when no answer came; what it
 * rejects with, `isNetworkRequestError` recognises. The time limit covers the body as well.
 */
export async function apiRequest(path: string, request: ApiRequest = {}): Promise<ApiAnswer> {
  const { method = 'GET', token, body, timeoutMs = REQUEST_TIMEOUT_MS, base = appConfig.apiBaseUrl } = request
  const headers: Record<string, string> = {}
  if (token) headers.authorization = `Bearer ${token}`
  if (body !== undefined) headers['content-type'] = 'application/json'

  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), timeoutMs)
  try {
    const response = await fetch(`${base}${path.startsWith('/') ? '' : '/'}${path}`, {
      method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
      signal: abort.signal,
    })
    const text = await response.text()
    const json = parseJson(text)
    return {
      ok: response.ok,
      status: response.status,
      statusText: response.statusText,
      text,
      json,
      detail: textOrNull(fieldsOf(json).detail),
    }
  } catch (error) {
    throw abort.signal.aborted ? new RequestTimeoutError('请求超时，请稍后再试。') : error
  } finally {
    clearTimeout(timer)
  }
}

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
  if (record === null) throw new Error(answer.detail ?? request.fallback)
  return record
}

/** The words of a failure, for those that are fit to show. */
export const errorText = (error: unknown, fallback: string): string =>
  (error instanceof Error && error.message) || fallback

const NETWORK_FAILURE = /network request failed|failed to fetch|load failed|network error/i

/** Whether a failure means that the server was not reached; a refusal is none. */
export function isNetworkRequestError(error: unknown): boolean {
  if (error instanceof TypeError || (error instanceof Error && error.name === 'AbortError')) return true
  return NETWORK_FAILURE.test(error instanceof Error ? error.message : String(error))
}
