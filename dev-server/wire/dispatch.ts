/*
 * Takes a request from its raw bytes to an answer. The caller reads the body with readBody and
 * hands it to dispatch, which finds the route, then checks user, query and body in that order, and
 * calls the endpoint. Checks and endpoints refuse by throwing a Refusal, which dispatch turns into
 * an Answer with its status; other errors become a 500. The result goes out through send.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { DevState } from '../state'
import { Answer, Refusal } from './answers'
import { readForm } from './forms'
import type { Route } from './routes'

const LARGEST_BODY = 12 * 1024 * 1024

export async function readBody(request: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request) {
    size += part.length
    // Read on, so that the client gets its refusal, but keep no more than shows that it is too large.
    if (size - part.length <= LARGEST_BODY) parts.push(part)
  }
  // At most the part that crossed the limit is kept beyond it. That leaves the result longer than
  // LARGEST_BODY, which checkedBody needs to see for its 413.
  return Buffer.concat(parts)
}

interface Exchange {
  request: IncomingMessage
  url: URL
  bytes: Buffer
}

/** Finds the endpoint, checks the request against what it wants, and gives its answer or the refusal. */
export async function dispatch(routes: Route[], state: DevState, { request, url, bytes }: Exchange): Promise<Answer> {
  // Tells whose mistake a later refusal is: a 404 from findRoute comes while this is false and is
  // noted, a 404 that the endpoint throws comes after it turned true and isn't.
  let isWellFormed = false
  try {
    const { route, params } = findRoute(routes, request.method ?? 'GET', url.pathname)
    const asksWho = route.needsUser === 'maybe' ? request.headers.authorization !== undefined : route.needsUser
    // Comes before query and body, so a bad token gives 401 whatever is wrong with those.
    const user = asksWho ? bearer(request, state) : undefined
    const stray = [...url.searchParams.keys()].find((key) => !route.query.includes(key))
    if (stray) throw new Refusal(422, `query: unknown parameter ${stray}`)
    const body = await checkedBody(route, request.headers['content-type'] ?? '', bytes)
    const origin = `http://${request.headers.host}`
    isWellFormed = true
    // Awaited inside the try, so that a Refusal from an async endpoint reaches the catch too.
    const answer = await route.answer({ state, params, query: url.searchParams, body, origin, user: user as never })
    return answer instanceof Answer ? answer : new Answer(200, answer)
  } catch (error) {
    if (error instanceof Refusal) {
      const { status, detail } = error
      // The app's mistake, not its user's: whoever works on the app has to learn the reason.
      if (status === 422 || !(isWellFormed || status === 401)) {
        const mistake = `${request.method} ${url.pathname} ${status}: ${detail}`
        state.mistakes.push(mistake)
        console.warn(mistake)
      }
      return new Answer(status, { detail })
    }
    console.error(error)
    return new Answer(500, { detail: 'the local server failed, see its output' })
  }
}

export function send(response: ServerResponse, { status, body, headers }: Answer): void {
  if (Buffer.isBuffer(body)) response.writeHead(status, headers).end(body)
  else {
    // Defaults: the answer's own headers are spread after them and win.
    const type = { 'content-type': 'application/json; charset=utf-8', 'cache-control': 'no-store' }
    response.writeHead(status, { ...type, ...headers }).end(JSON.stringify(body))
  }
}

function findRoute(routes: Route[], method: string, path: string): { route: Route; params: Record<string, string> } {
  const there = routes.filter((route) => route.path.test(path))
  if (there.length === 0) throw new Refusal(404, `no such address: ${path}`)
  const route = there.find((one) => one.method === method)
  if (!route) throw new Refusal(405, `${path} takes ${there.map((one) => one.method).join(', ')}, not ${method}`)
  const groups = Object.entries(route.path.exec(path)?.groups ?? {})
  // Decoded after the match, so an encoded slash doesn't split a part: a%2Fb fits one name in
  // braces and arrives as a/b.
  return { route, params: Object.fromEntries(groups.map(([key, part]) => [key, decode(part)])) }
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    throw new Refusal(400, `not a percent-encoded text: ${part}`)
  }
}

function bearer(request: IncomingMessage, state: DevState) {
  const header = request.headers.authorization
  if (!header) throw new Refusal(401, 'authorization: it is missing')
  const token = /^Bearer (\S+)$/.exec(header)?.[1]
  const user = token && state.accounts.userOf(token)
  // A token that belongs to nobody gets a text for the app's user, a malformed header one about
  // the header.
  if (!user) throw new Refusal(401, token ? '登录已过期，请重新登录。' : 'authorization: expected "Bearer" and a token')
  return user
}

async function checkedBody(route: Route, contentType: string, bytes: Buffer): Promise<unknown> {
  const { body, form } = route
  if (bytes.length === 0) {
    if (contentType) throw new Refusal(422, `content-type: ${contentType} without a body`)
    if ((body && !route.bodyOptional) || form) throw new Refusal(422, 'body: it is missing')
    // An endpoint gets null both when it takes no body and when its optional one was left out.
    return null
  }
  if (bytes.length > LARGEST_BODY) throw new Refusal(413, 'body: too large')
  if (!body && !form) throw new Refusal(422, 'body: this request has none')
  const [type = ''] = contentType.split(';')
  // The type was compared without its parameters, so "application/json; charset=utf-8" passes as
  // well. readForm needs the whole header, because the boundary between the parts stands in it.
  if (form && type === 'multipart/form-data') return form(await readForm(bytes, contentType), 'form')
  if (body && type === 'application/json') return body(parsed(bytes), 'body')
  const wanted = form ? 'multipart/form-data' : 'application/json'
  throw new Refusal(415, `content-type: expected ${wanted}, got ${contentType || 'none'}`)
}

function parsed(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString('utf8'))
  } catch {
    throw new Refusal(400, 'body: not JSON')
  }
}
