/*
 * Checks how roadbooks and drawings are fetched, against the tests' own server and, for refusals
 * and malformed answers, against a stubbed `fetch`. An answer that can't be used has to end in an
 * error with words to show, not in a half-filled document. `moods` changes how the server behaves
 * until it is calmed again.
 */
import { expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { fetchCurrentRoadbook, fetchCurrentStageRoadbook, fetchDrawing } from './roadbookApi'
import { pictureUrl } from './roadbookDocument'

const { state, moods, url } = devServer()
const token = state.accounts.issueTokens(state.accounts.byId('user-linyuan') as never).access_token

test('a stage and an event have documents of their own', async () => {
  const stage = await fetchCurrentStageRoadbook(token, 'event-yadan', 'stage-yadan-2')
  expect(stage).toMatchObject({
    cacheSchemaVersion: 3,
    stage: { id: 'stage-yadan-2' },
    event: { eventId: 'event-yadan' },
  })
  // No box may get lost in reading: the version itself says how many there are.
  expect(stage.items).toHaveLength(stage.currentVersion.itemCount)
  const [box] = stage.items
  expect(box).toMatchObject({ seqNo: 1, distanceM: 0, controlPointType: null })
  expect(box?.tulipImageUrl).toMatch(`${url}/media/`)
  expect(box).not.toHaveProperty('metaJson')

  expect((await fetchCurrentRoadbook(token, 'event-yadan')).stage).toBeNull()
})

/**
 * The malformed rows below spoil one part of this and keep the rest. A part set to undefined is
 * left out of the JSON, so the answer lacks it.
 */
const whole = { event: {}, roadbook: { stage_id: 's1' }, current_version: {}, items: [{}], stage: null }

test.each([
  ['a refusal with a reason', 403, { detail: '路书尚未发布。' }, '路书尚未发布。'],
  ['a refusal without one', 500, {}, '路书下载失败。'],
  ['no roadbook', 200, { ...whole, roadbook: undefined }, '路书下载失败。'],
  ['no boxes', 200, { ...whole, items: undefined }, '路书下载失败。'],
  ['a box that is none', 200, { ...whole, items: [null] }, '路书下载失败。'],
])('%s fails the download', async (_, status, body, message) => {
  vi.stubGlobal('fetch', async () => Response.json(body, { status }))
  await expect(fetchCurrentRoadbook(token, 'e1')).rejects.toThrow(message)
})

test('a drawing comes as its text, and a login page is none', async () => {
  const { items } = await fetchCurrentStageRoadbook(token, 'event-yadan', 'stage-yadan-2')
  const drawing = items.map(({ tulipImageUrl }) => tulipImageUrl).find((address) => address?.endsWith('.svg'))
  expect(await fetchDrawing(drawing ?? '')).toMatch(/^<svg/)
  // The page comes as an ordinary answer, but `isPicture` turns it down, and the user reads about
  // the network instead of getting the page as a drawing.
  moods.loginPage()
  await expect(fetchDrawing(drawing ?? '')).rejects.toThrow('网络不通，联网后再试。')
  moods.calm()
})

test('pictures are named by full addresses or by paths on the server', () => {
  const onServer = `${url}/media/a.png`
  // The scheme counts in capitals too, and such an address stays as written. A path means the same
  // with or without its first slash.
  const addresses = ['/media/a.png', 'media/a.png', 'HTTPS://pictures.test/a.png', '', null]
  expect(addresses.map(pictureUrl)).toEqual([onServer, onServer, 'HTTPS://pictures.test/a.png', null, null])
})
