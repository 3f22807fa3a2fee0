import type { IncomingMessage, ServerResponse } from 'node:http'
import { deletionRoutes } from './accounts/deletion'
import { signInRoutes } from './accounts/signIn'
import { Answer, Refusal } from './answers'
import { deviceRoutes } from './devices/devices'
import { eventRoutes } from './events/events'
import { growthRoutes } from './growth/growthRoutes'
import type { Moods } from './moods'
import { pictureRoutes } from './pictures/pictureRoutes'
import { profileRoutes } from './profile/profileRoutes'
import type { Route } from './routes'
import { open } from './routes'
import type { DevState } from './state'
import { trackRoutes } from './tracks/trackRoutes'

const routes: Route[] = [
  open('GET /healthz', {}, () => ({ status: 'ok' })),
  ...signInRoutes,
  ...deletionRoutes,
  ...deviceRoutes,
  ...profileRoutes,
  ...growthRoutes,
  ...eventRoutes,
  ...trackRoutes,
  ...pictureRoutes,
]

const LARGEST_BODY = 12 * 1024 * 1024

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request) {
    size += part.length
    if (size > LARGEST_BODY) throw new Refusal(413, 'request body too large')
    parts.push(part)
  }
  return Buffer.concat(parts)
}

function findRoute(method: string, path: string): { route: Route; params: Record<string, string> } {
  const there = routes.filter((route) => route.path.test(path))
  if (there.length === 0) throw new Refusal(404, `no such address: ${path}`)
  const route = there.find((one) => one.method === method)
  if (!route) throw new Refusal(405, `${path} takes ${there.map((one) => one.method).join(', ')}, not ${method}`)
  const groups = route.path.exec(path)?.groups ?? {}
  return { route, params: Object.fromEntries(Object.entries(groups).map(([key, part]) => [key, decode(part)])) }
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    throw new Refusal(400, `not a percent-encoded text: ${part}`)
  }
}

function checkedBody(route: Route, contentType: string, bytes: Buffer): unknown {
  if (bytes.length === 0) {
    if (contentType) throw new Refusal(422, `content-type ${contentType} without a body`)
    if (route.contentType && !route.bodyOptional) throw new Refusal(422, 'body: it is missing')
    return null
  }
  if (!route.contentType) throw new Refusal(422, 'this request has no body')
  if (contentType.split(';')[0]?.trim() !== route.contentType) {
    throw new Refusal(415, `content-type: expected ${route.contentType}, got ${contentType || 'none'}`)
  }
  return bytes
}

function parsed(bytes: Buffer): unknown {
  try {
    return JSON.parse(bytes.toString('utf8'))
  } catch {
    throw new Refusal(400, 'body: not JSON')
  }
}

/** Answers one request to the product's API: its moods first, then its checks, then the endpoint itself. */
export async function answerApi(
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  { state, moods }: { state: DevState; moods: Moods },
): Promise<void> {
  const method = request.method ?? 'GET'
  const met = moods.meet(method, url.pathname)
  const noted = { method, path: url.pathname + url.search, body: undefined as unknown }
  const breakOff = () => {
    state.note({ ...noted, status: 0 })
    request.socket.destroy()
  }
  if (met.some((mood) => mood.kind === 'unreachable')) return breakOff()

  const answer = await (async () => {
    const bytes = await readBody(request)
    const wait = Math.max(0, ...met.map((mood) => mood.ms ?? 0))
    if (wait > 0) await new Promise((resolve) => setTimeout(resolve, wait))
    const refusal = met.find((mood) => mood.kind === 'refuse')
    if (refusal) throw new Refusal(refusal.status ?? 503, refusal.detail ?? 'temporarily out of order')

    const { route, params } = findRoute(method, url.pathname)
    const user = route.needsUser ? bearer(request, state) : undefined
    const stray = [...url.searchParams.keys()].find((key) => !route.query.includes(key))
    if (stray) throw new Refusal(422, `query: unknown parameter ${stray}`)
    let body = checkedBody(route, request.headers['content-type'] ?? '', bytes)
    if (route.contentType === 'application/json' && body !== null) {
      body = noted.body = parsed(bytes)
      body = route.body?.(body, 'body')
    }
    const origin = `http://${request.headers.host}`
    return route.answer({ state, params, query: url.searchParams, body, origin, user: user as never })
  })().catch((error: unknown) => {
    if (error instanceof Refusal) return new Answer(error.status, { detail: error.detail, ...error.extra })
    console.error(error)
    return new Answer(500, { detail: 'the local server failed, see its output' })
  })

  if (met.some((mood) => mood.kind === 'lose-answer')) return breakOff()
  const { status, body, headers } = answer instanceof Answer ? answer : new Answer(200, answer)
  state.note({ ...noted, status })
  if (Buffer.isBuffer(body)) response.writeHead(status, headers).end(body)
  else
    response
      .writeHead(status, { 'content-type': 'application/json; charset=utf-8', ...headers })
      .end(JSON.stringify(body))
}

function bearer(request: IncomingMessage, state: DevState) {
  const header = request.headers.authorization
  if (!header) throw new Refusal(401, 'authorization: it is missing')
  const token = /^Bearer (\S+)$/.exec(header)?.[1]
  const user = token && state.accounts.userOf(token)
  if (!user) throw new Refusal(401, token ? 'invalid or expired token' : 'authorization: expected "Bearer" and a token')
  return user
}
