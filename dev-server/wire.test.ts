/*
 * Runs requests over HTTP against a dev server that is reset before each test, and checks what
 * happens when the same thing arrives twice: a batch of points or a refresh token. The batch test
 * also looks into the server's state, because the answer holds counts and not the points
 * themselves.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../test/devServer'

const server = devServer()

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
 * The content type goes out only together with a body, because dispatch refuses a type without one
 * with 422.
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

/**
 * Time and place follow from the number alone, so points(1, 3) and points(1, 5) agree on 1 to 3
 * and sending both makes no conflict.
 */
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

const createTrack = (token: string, fields = {}) =>
  send('/api/v1/mobile/events/event-1/tracks', {
    token,
    body: { device_id: 'device-1', track_id: TRACK, source_mode: 'gps_connector_mock', title: null, ...fields },
  })

test('a batch whose answer was lost counts as delivered when it comes again', async () => {
  const { access_token: token } = await signIn()
  await createTrack(token)
  // The server stores this batch, but the client sees its fetch fail, as on a broken connection.
  server.moods.loseAnswer({ path: '/points', times: 1 })
  const path = `/api/v1/tracks/${TRACK}/points`
  await expect(send(path, { token, body: batch(points(1, 3)) })).rejects.toThrow()
  const again = await send(path, { token, body: batch(points(1, 5)) })
  expect(again).toEqual({ status: 200, json: { accepted: 2, duplicates: 3 } })
  const track = server.state.tracks.get(TRACK)
  expect(track?.points.map((point) => point.sequence_no)).toEqual([1, 2, 3, 4, 5])
  // Numbers 1 to 3 came in both batches, 4 and 5 in the second alone.
  expect(track?.received).toEqual({ 1: 2, 2: 2, 3: 2, 4: 1, 5: 1 })
  expect(track?.conflicts).toEqual([])
})

test('a refresh token works once', async () => {
  const first = await signIn()
  const refresh = (token: string) => send('/api/v1/auth/refresh', { body: { refresh_token: token } })
  const second = await refresh(first.refresh_token)
  expect(second.status).toBe(200)
  // The first exchange used this token up. Trying it again doesn't harm its successor, as the next
  // line shows.
  expect((await refresh(first.refresh_token)).status).toBe(401)
  expect((await refresh(second.json.refresh_token)).status).toBe(200)
})
