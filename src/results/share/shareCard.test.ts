/*
 * Checks how share cards are made against the dev server: reading the address, one file for each
 * run, the failures, and who gets to see the token. Each test starts from a reset state with a
 * signed-in user and a final result, then changes just the part it is about.
 */
import { createServer, type IncomingHttpHeaders, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { fileSize } from '@/platform/storage/byteFiles'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { makeShareCard, parseShareCard } from './shareCard'

const { state, moods, url } = devServer()
const EVENT = 'event-yadan'
const wishes = { stageId: 'stage-yadan-1', size: 'portrait', showName: true } as const
const make = (change = {}) => makeShareCard(currentAccessToken() ?? '', EVENT, { ...wishes, ...change })

let stranger: Server | undefined
const heard: IncomingHttpHeaders[] = []

beforeEach(async () => {
  state.reset()
  moods.calm()
  await signIn(LINYUAN)
  state.results.release('stage-yadan-1', 'final')
})
afterEach(() => stranger?.close())

// A relative address is joined to the server's own and a full one is kept. An empty address or an
// empty body makes the parser return null, hence `undefined` here.
test.each([
  [{ url: 'a.png' }, `${url}/a.png`],
  [{ url: '/a.png' }, `${url}/a.png`],
  [{ url: 'https://pictures.example/a.png' }, 'https://pictures.example/a.png'],
  [{ url: '' }, undefined],
  [null, undefined],
])('the address of %j', (body, address) => {
  expect(parseShareCard(body)?.url).toBe(address)
})

test('the picture arrives whole; a new one has a file of its own, and the old one goes', async () => {
  const first = await make()
  expect(await fileSize(first)).toBeGreaterThan(50_000)
  const second = await make()
  expect(second).not.toBe(first)
  expect(await fileSize(first)).toBeNull()
  expect(await fileSize(second)).toBeGreaterThan(50_000)
})

// The first run is held at its download while the second finishes and records the higher run
// number. Once let go, the first finds that it is late, drops its own file and answers with the
// second one's place.
test('a run that was given up leaves the newer picture alone', async () => {
  const picture = moods.hold({ path: 'card.png' })
  const late = make()
  await picture.arrived
  const shown = await make()
  picture.letGo()
  expect(await late).toBe(shown)
  expect(await fileSize(shown)).toBeGreaterThan(50_000)
})

test.each([
  ['not published', () => state.results.release('stage-yadan-1', 'waiting'), '成绩公布后才能生成分享图。'],
  ['a refused download', () => moods.refuse(500, { path: 'card.png' }), '分享图下载失败，请稍后再试。'],
  [
    'a page in place of the picture',
    () => moods.add({ kind: 'login-page', path: 'card.png' }),
    '分享图下载失败，请稍后再试。',
  ],
])('%s is a failure', async (_, spoil, text) => {
  spoil()
  await expect(make()).rejects.toThrow(text)
})

test('a foreign server never gets the token', async () => {
  stranger = createServer((request, response) => {
    heard.push(request.headers)
    response.writeHead(200).end(Buffer.from('89504e470d0a1a0a0000000d49484452', 'hex'))
  }).listen(0, '127.0.0.1')
  // Port 0 lets the system pick a free port, which can be read only once the server listens.
  await new Promise((done) => stranger?.once('listening', done))
  const { port } = stranger.address() as AddressInfo
  // The answer asks for the token on purpose: `makeShareCard` then passes it on, and the download
  // has to hold it back from the other host.
  const answer = { url: `http://127.0.0.1:${port}/card.png`, requires_auth: true }
  const real = globalThis.fetch
  globalThis.fetch = async (input, init) =>
    String(input).endsWith('/share-cards') ? new Response(JSON.stringify(answer)) : real(input, init)
  try {
    await make()
  } finally {
    globalThis.fetch = real
  }
  // This count comes first because with nothing heard the check below would pass as well.
  expect(heard).toHaveLength(1)
  expect(heard[0]?.authorization).toBeUndefined()
})
