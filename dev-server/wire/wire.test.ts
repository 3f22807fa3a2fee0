/*
 * Checks over HTTP what the dev server accepts, what it refuses and with which words. Each test
 * starts from a reset state, signs in or signs up through the API where it needs a token, and
 * compares the answers with what the server holds in its state. The refusals come mostly as a
 * table in which a request is wrong in one way. Beyond status and detail, the tests look at
 * whether a refusal is noted as a mistake of the app.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { devServer, takeMistakes } from '../../test/devServer'

const server = devServer()

// All tests share one server, so a track, a used token or a mood left by one would otherwise reach
// the next.
beforeEach(() => {
  server.state.reset()
  server.moods.calm()
})

interface Sent {
  method?: string
  token?: string
  type?: string | null
  body?: unknown
}

/**
 * A string body goes out untouched, which lets a test send broken JSON; anything else is
 * serialized. With type null or without a body no content type is set by hand.
 */
async function send(path: string, { method = 'POST', token, type = 'application/json', body }: Sent) {
  const response = await fetch(server.url + path, {
    method,
    headers: {
      ...(token && { authorization: `Bearer ${token}` }),
      ...(type && body !== undefined && { 'content-type': type }),
    },
    body: body === undefined ? undefined : typeof body === 'string' ? body : JSON.stringify(body),
  })
  return { status: response.status, json: await response.json() }
}

const signIn = async (identity = '13800000001') =>
  (await send('/api/v1/auth/login', { body: { identity, password: 'ranvik-demo', client_type: 'mobile' } })).json

const TRACK = 'track-20260314T081502Z-k3x9q2'
const POINTS = `/api/v1/tracks/${TRACK}/points`

const points = (first: number, count: number) =>
  Array.from({ length: count }, (_, index) => ({
    sequence_no: first + index,
    device_time: Date.UTC(2026, 2, 14, 8) + (first + index) * 1000,
    lat: 40.1,
    lng: 94.6 + (first + index) / 1e4,
    provider: 'gps',
    source: 'system_location',
  }))

const batch = (list: unknown[]) => ({
  device_id: 'device-1',
  event_id: 'event-1',
  user_id: null,
  client_sent_at: Date.now(),
  points: list,
})

/**
 * Kept apart from createTrack so that a row of the table below can spread it and add a field.
 */
const creation = { device_id: 'device-1', track_id: TRACK, source_mode: 'gps_connector_mock', title: null }
const createTrack = (token: string) => send('/api/v1/mobile/events/event-1/tracks', { token, body: creation })

test('a batch whose answer was lost counts as delivered when it comes again', async () => {
  const { access_token: token } = await signIn()
  await createTrack(token)
  // Loses one answer, so the first send fails at the client although its three points are stored,
  // and the second send gets its answer.
  server.moods.loseAnswer({ path: '/points', times: 1 })
  await expect(send(POINTS, { token, body: batch(points(1, 3)) })).rejects.toThrow()
  const again = await send(POINTS, { token, body: batch(points(1, 5)) })
  // Of the five numbers sent now, 1 to 3 are held already: 5 - 2 new ones = 3 duplicates.
  expect(again).toEqual({ status: 200, json: { accepted: 2, duplicates: 3 } })
  const track = server.state.tracks.get(TRACK)
  expect(track?.points.map((point) => point.sequence_no)).toEqual([1, 2, 3, 4, 5])
  expect(track?.received).toEqual({ 1: 2, 2: 2, 3: 2, 4: 1, 5: 1 })
  expect(track?.conflicts).toEqual([])
})

test('a track belongs to one user', async () => {
  await createTrack((await signIn()).access_token)
  const { access_token: other } = await signIn('13800000002')
  // The id is the same but the user differs, which Tracks.create refuses instead of handing out
  // the existing track.
  expect((await createTrack(other)).json.detail).toMatch(/^track already bound to a different/)
  // To the other user the track doesn't exist, hence 404 and not 403.
  expect((await send(POINTS, { token: other, body: batch(points(1, 1)) })).status).toBe(404)
})

test('a refresh token works once, and revoked tokens not at all', async () => {
  const first = await signIn()
  const refresh = (token: string) => send('/api/v1/auth/refresh', { body: { refresh_token: token } })
  const second = await refresh(first.refresh_token)
  expect(second.status).toBe(200)
  expect((await refresh(first.refresh_token)).status).toBe(401)
  // Ends the access tokens but leaves the refresh tokens, so the next two lines expect 401 for the
  // one and 200 for the other.
  server.state.accounts.revokeTokens({ keepRefresh: true })
  expect((await send('/api/v1/users/me', { method: 'GET', token: second.json.access_token })).status).toBe(401)
  expect((await refresh(second.json.refresh_token)).status).toBe(200)
})

test('any phone signs up with the code that it was sent', async () => {
  const phone = '13912345678'
  expect((await send('/api/v1/auth/sms/send-code', { body: { phone } })).json.resend_after_seconds).toBe(60)
  // Read from the server's state, in place of the message that a real phone would get.
  const code = server.state.accounts.codeFor(phone)
  const logIn = () => send('/api/v1/auth/sms/login', { body: { phone, code, client_type: 'mobile' } })
  expect((await logIn()).json.user.identity_value).toBe(phone)
  // The same code again: the first login used it up.
  expect((await logIn()).json.detail).toBe('invalid verification code')
})

/**
 * One valid point, which the rows below spread and then spoil in a single field.
 */
const first = points(1, 1)[0]

// A field set to undefined vanishes in JSON.stringify, so that row really sends a body without
// event_id. The time 1773475200 is 14 March 2026, 08:00 UTC, in seconds; read as ms it falls in
// January 1970, before the earliest time that the rule takes.
test.each<[mistake: string, path: string, sent: Sent, status: number, detail: string]>([
  ['an address that is none', '/api/v1/mobile/trakcs', {}, 404, 'no such address'],
  ['the wrong method', '/api/v1/mobile/profile', { method: 'PATCH' }, 405, 'takes GET, PUT'],
  ['no content type', POINTS, { type: 'text/plain', body: batch([first]) }, 415, 'expected application/json'],
  ['broken JSON', POINTS, { body: '{' }, 400, 'not JSON'],
  ['a body where none belongs', '/api/v1/mobile/account/deletion/send-code', { body: {} }, 422, 'has none'],
  ['a missing field', POINTS, { body: { ...batch([first]), event_id: undefined } }, 422, 'event_id: expected a text'],
  ['an unknown field', POINTS, { body: { ...batch([first]), eventId: 'event-1' } }, 422, 'unknown field eventId'],
  ['no points', POINTS, { body: batch([]) }, 422, 'expected 1 to 200 entries, got 0'],
  ['too many points', POINTS, { body: batch(points(1, 201)) }, 422, 'got 201'],
  ['numbers out of order', POINTS, { body: batch([...points(2, 1), ...points(1, 1)]) }, 422, '1 follows 2'],
  ['seconds for ms', POINTS, { body: batch([{ ...first, device_time: 1_773_475_200 }]) }, 422, 'ms since the epoch'],
  ['null for left out', POINTS, { body: batch([{ ...first, bearing: null }]) }, 422, 'bearing: expected a number'],
  [
    'another user',
    POINTS,
    { body: { ...batch([first]), user_id: 'user-suhe' } },
    422,
    'the token belongs to user-linyuan',
  ],
  [
    'a stage without its roadbook',
    '/api/v1/mobile/events/event-1/tracks',
    { body: { ...creation, stage_id: 'stage-1' } },
    422,
    'come together',
  ],
  ['a stray parameter', '/api/v1/mobile/level?user=1', { method: 'GET' }, 422, 'unknown parameter user'],
])('refuses %s', async (_, path, sent, status, detail) => {
  const { access_token: token } = await signIn()
  // The track has to exist, or the check of its points below would find undefined in place of an
  // empty list.
  await createTrack(token)
  // The row is spread last, so its method, type and body win over the defaults.
  const answer = await send(path, { token, ...sent })
  expect(answer).toEqual({ status, json: { detail: expect.stringContaining(detail) } })
  // A batch is refused as a whole: with 201 points, or with 2 before 1, not even the valid ones
  // are stored.
  expect(server.state.tracks.get(TRACK)?.points).toEqual([])
  // Exactly one entry, so signing in and creating the track left none.
  expect(takeMistakes()).toEqual([expect.stringContaining(detail)])
})

test('what the app got wrong is told to whoever works on it, what its user got wrong is not', async () => {
  // Replaces console.warn, which keeps the expected warnings out of the test output and records
  // them for the checks below.
  const said = vi.spyOn(console, 'warn').mockImplementation(() => {})
  await send('/api/v1/auth/login', { body: { identity: '13800000001', password: 'wrong', client_type: 'mobile' } })
  await send('/api/v1/mobile/profile', { method: 'GET' })
  // A wrong password comes in a well-formed request, and a missing token gives 401; dispatch notes
  // neither.
  expect(said).not.toHaveBeenCalled()
  // Now two mistakes of the app: a number where the rule wants a text, and a misspelled address,
  // which is refused before its body is looked at.
  await send('/api/v1/auth/login', { body: { identity: 7, password: 'ranvik-demo', client_type: 'mobile' } })
  await send('/api/v1/auth/logins', { body: {} })
  expect(() => server.state.checkMistakes()).toThrow('/api/v1/auth/logins 404')
  // Each warning is one argument, so flat() gives the messages in the order of the requests.
  expect(said.mock.calls.flat()).toEqual([
    'POST /api/v1/auth/login 422: body.identity: expected a text, got 7',
    'POST /api/v1/auth/logins 404: no such address: /api/v1/auth/logins',
  ])
})
