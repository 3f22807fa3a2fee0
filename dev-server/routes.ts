import type { Account } from './accounts/accounts'
import type { Rule } from './rules'
import type { DevState } from './state'

/** One request, checked: what an endpoint works with. */
export interface Call<B = unknown> {
  state: DevState
  params: Record<string, string>
  query: URLSearchParams
  body: B
  /** The address that the client used, for links in answers. */
  origin: string
}

export interface SignedInCall<B = unknown> extends Call<B> {
  user: Account
}

export interface Route {
  method: string
  path: RegExp
  needsUser: boolean
  /** The media type that the request must carry; none when it may have no body. */
  contentType: 'application/json' | 'multipart/form-data' | null
  /** The parameters that may stand in the address. */
  query: string[]
  body?: Rule<unknown>
  bodyOptional?: boolean
  answer: (call: SignedInCall) => unknown
}

interface Wants<B> {
  body?: Rule<B>
  bodyOptional?: boolean
  multipart?: boolean
  query?: string[]
}

/** "POST /api/v1/things/{id}": each name in braces is one part of the path, given decoded in `params`. */
function route(line: string, wants: Wants<never>, needsUser: boolean, answer: Route['answer']): Route {
  const [method = '', path = ''] = line.split(' ')
  const pattern = path.replace(/[.]/g, '\\.').replace(/\{(\w+)\}/g, '(?<$1>[^/]+)')
  return {
    method,
    path: new RegExp(`^${pattern}$`),
    needsUser,
    contentType: wants.multipart ? 'multipart/form-data' : wants.body ? 'application/json' : null,
    query: wants.query ?? [],
    body: wants.body,
    bodyOptional: wants.bodyOptional,
    answer,
  }
}

/** An endpoint that anybody may call. */
export const open = <B = null>(line: string, wants: Wants<B>, answer: (call: Call<B>) => unknown): Route =>
  route(line, wants as Wants<never>, false, answer as Route['answer'])

/** An endpoint for signed-in users: without a valid bearer token it answers 401. */
export const signedIn = <B = null>(line: string, wants: Wants<B>, answer: (call: SignedInCall<B>) => unknown): Route =>
  route(line, wants as Wants<never>, true, answer as Route['answer'])
