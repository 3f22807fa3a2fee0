import type { Account } from '../accounts/accounts'
import type { DevState } from '../state'
import type { Rule } from './rules'

/** A checked request, as an endpoint works with it. */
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

interface Wants<B> {
  /** What the JSON body has to be; a request without this has none. */
  body?: Rule<B>
  bodyOptional?: boolean
  /** What the parts have to be, for a request that sends a form (multipart/form-data) in place of JSON; see forms.ts. */
  form?: Rule<B>
  /** The parameters that may stand in the address. */
  query?: string[]
}

export interface Route {
  method: string
  path: RegExp
  /** With 'maybe' a request without a token is fine, one with a wrong token isn't. */
  needsUser: boolean | 'maybe'
  query: string[]
  body?: Rule<unknown>
  bodyOptional?: boolean
  form?: Rule<unknown>
  answer: (call: SignedInCall) => unknown
}

/** "POST /api/v1/things/{id}": each name in braces is one part of the path, given decoded in `params`. */
function route(line: string, wants: Wants<never>, needsUser: Route['needsUser'], answer: Route['answer']): Route {
  const [method = '', path = ''] = line.split(' ')
  const pattern = path.replace(/\./g, '\\.').replace(/\{(\w+)\}/g, '(?<$1>[^/]+)')
  return { query: [], ...wants, method, path: new RegExp(`^${pattern}$`), needsUser, answer }
}

/** An endpoint that anybody may call. */
export const open = <B = null>(line: string, wants: Wants<B>, answer: (call: Call<B>) => unknown): Route =>
  route(line, wants as Wants<never>, false, answer as Route['answer'])

/** An endpoint for signed-in users: without a valid bearer token it answers 401. */
export const signedIn = <B = null>(line: string, wants: Wants<B>, answer: (call: SignedInCall<B>) => unknown): Route =>
  route(line, wants as Wants<never>, true, answer as Route['answer'])

/** An endpoint that anybody may call, and that tells signed-in users more. */
export const openOrSignedIn = (
  line: string,
  wants: Wants<null>,
  answer: (call: Call<null> & { user?: Account }) => unknown,
): Route => route(line, wants as Wants<never>, 'maybe', answer as Route['answer'])
