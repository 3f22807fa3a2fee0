/*
 * Gathers the routes of the API and answers requests to them, with whatever troubles the current
 * moods add. A request passes through the moods in a fixed order: cut off, delayed, caught by a
 * login page, refused, and only then dispatched to a route. After that the answer can still be
 * lost, emptied or spoilt on its way out. Requests are noted in the state, with status 0 where the
 * app gets no answer.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { deletionRoutes } from './accounts/deletionRoutes'
import { signInRoutes } from './accounts/signIn'
import { contributionRoutes } from './contributions/contributionRoutes'
import { deviceRoutes } from './devices/deviceRoutes'
import { eventRoutes } from './events/eventRoutes'
import { nodePassRoutes } from './execution/nodePassRoutes'
import { exploreRoutes } from './explore/exploreRoutes'
import { growthRoutes } from './growth/growthRoutes'
import { answerLoginPage } from './loginPage'
import { messagingRoutes } from './messaging/messagingRoutes'
import type { Mood, Moods } from './moods'
import { photoRoutes } from './photos/photoRoutes'
import { pictureRoutes } from './pictures/pictureRoutes'
import { profileRoutes } from './profile/profileRoutes'
import { registrationRoutes } from './registration/registrationRoutes'
import { resultRoutes } from './results/resultRoutes'
import { spoilt } from './spoilt'
import { stageRoutes } from './stage/stageRoutes'
import type { DevState } from './state'
import { siteSubmissionRoutes } from './stories/siteSubmissionRoutes'
import { storyRoutes } from './stories/storyRoutes'
import { contactRoutes } from './support/contactRoutes'
import { lessonRoutes } from './support/lessonRoutes'
import { updateRoutes } from './support/updateRoutes'
import { trackListRoutes } from './tracks/trackList'
import { trackRoutes } from './tracks/trackRoutes'
import { Answer } from './wire/answers'
import { dispatch, readBody, send } from './wire/dispatch'
import { readForm, summaryOf } from './wire/forms'
import { open, type Route } from './wire/routes'

const routes: Route[] = [
  open('GET /healthz', {}, () => ({ status: 'ok' })),
  ...signInRoutes,
  ...deletionRoutes,
  ...deviceRoutes,
  ...profileRoutes,
  ...growthRoutes,
  ...eventRoutes,
  ...registrationRoutes,
  ...exploreRoutes,
  ...trackRoutes,
  ...trackListRoutes,
  ...contactRoutes,
  ...updateRoutes,
  ...lessonRoutes,
  ...nodePassRoutes,
  ...photoRoutes,
  ...resultRoutes,
  ...stageRoutes,
  ...messagingRoutes,
  ...storyRoutes,
  ...siteSubmissionRoutes,
  ...contributionRoutes,
  ...pictureRoutes,
]

/** What is kept of a body: JSON, or a form's parts. */
async function noted(bytes: Buffer, contentType = ''): Promise<unknown> {
  try {
    // The await inside the try matters: it lets a form that can't be read end in the catch, as
    // broken JSON does.
    return contentType.startsWith('multipart/')
      ? summaryOf(await readForm(bytes, contentType))
      : JSON.parse(bytes.toString('utf8'))
  } catch {
    // An empty body ends here too, since JSON.parse throws on an empty string.
    return undefined
  }
}

const spoiltBy = (answer: Answer, { seed }: Mood): Answer =>
  seed === undefined || Buffer.isBuffer(answer.body)
    ? answer
    : new Answer(answer.status, spoilt(answer.body, seed), answer.headers)

/** Answers one request to the product's API, in the mood that the server is in. */
export async function answerApi(
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  { state, moods }: { state: DevState; moods: Moods },
): Promise<void> {
  const { method = 'GET' } = request
  const met = moods.meet(method, url.pathname)
  const find = (kind: (typeof met)[number]['kind']) => met.find((mood) => mood.kind === kind)
  const asked = { method, path: url.pathname + url.search }
  // Comes before the body is read, so no route runs and the note has no body.
  if (find('unreachable')) {
    state.note({ ...asked, status: 0 })
    request.socket.destroy()
    return
  }

  const bytes = await readBody(request)
  // Delays don't add up: moods of 300 and 1000 ms make the request wait 1000. The 0 keeps the
  // result finite when no mood is met.
  const delay = Math.max(0, ...met.map((mood) => mood.ms ?? 0))
  if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay))
  const hotel = find('login-page')
  if (hotel) {
    state.note({ ...asked, status: hotel.redirect ? 302 : (hotel.status ?? 200) })
    return answerLoginPage(response, hotel)
  }
  const refusal = find('refuse')
  const empty = find('empty')
  // A refusal, or an empty answer with status 200, stands in for the route, which doesn't run and
  // so changes nothing. With another empty status the route does its work first, and only its
  // answer is replaced further down.
  const answer = refusal
    ? new Answer(refusal.status ?? 503, { detail: refusal.detail })
    : empty?.status === 200
      ? new Answer(200, undefined)
      : await dispatch(routes, state, { request, url, bytes })

  const lost = find('lose-answer')
  const body = await noted(bytes, request.headers['content-type'])
  // A lost answer comes after the route has run: the server has made the change, but the app can't
  // know it.
  state.note({ ...asked, body, status: lost ? 0 : answer.status })
  // Moods may hold the answer back; by now the request has been noted.
  await Promise.all(met.map((mood) => mood.held?.()))
  if (lost) request.socket.destroy()
  else if (empty && answer.status === 200) send(response, new Answer(empty.status ?? 204, undefined))
  else send(response, met.reduce(spoiltBy, answer))
}
