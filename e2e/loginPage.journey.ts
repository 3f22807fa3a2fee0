import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, openTab, press, server } from './app'
import { type Fix, missingFixes, only, openCapture, openDesk, startRecording } from './drive'

/**
 * The guest takes this long to answer the hotel's page, once for each of its two kinds. It is long enough for several
 * tries of everything that waits, and for more points than one upload takes.
 */
const BEHIND_EACH_PAGE_MS = 15_000

test('a drive past a hotel whose login page answers for the server loses nothing', async () => {
  const delivered: Fix[] = []
  const { page, app } = await openDesk(await newDesk(), delivered)
  await beginSignedIn(app)
  await openCapture(page, app)
  await startRecording(app)

  const cutOffAt = Date.now()
  server.moods.loginPage()
  await openTab(app, '我的')
  await press(app, '编辑')
  await app.getByRole('textbox', { name: '签名' }).fill('在酒店里也不丢一个点')
  await press(app, '保存')
  await app.getByText('网络不通，联网后再试。').waitFor()
  await page.waitForTimeout(BEHIND_EACH_PAGE_MS)
  server.moods.calm()
  server.moods.loginPage({ redirect: true })
  await page.waitForTimeout(BEHIND_EACH_PAGE_MS)
  // The waits between the tries have grown by now.
  await expect.poll(() => server.state.requestsTo('/points').map(({ status }) => status)).toContain(302)
  expect(only(server.state.tracks.list()).points.filter((point) => point.device_time > cutOffAt)).toEqual([])
  expect(await app.getByRole('textbox', { name: '签名' }).inputValue()).toBe('在酒店里也不丢一个点')

  server.moods.calm()
  await press(app, '保存')
  await app.getByText('在酒店里也不丢一个点').waitFor()
  expect(server.state.profiles.of('user-linyuan').bio).toBe('在酒店里也不丢一个点')

  // The recording goes on; what was driven until now has to arrive.
  const until = Date.now()
  const missing = () => missingFixes(only(server.state.tracks.list()), delivered, until)
  await expect.poll(missing).toEqual([])
  const { received } = only(server.state.tracks.list())
  expect(Object.values(received).filter((times) => times !== 1)).toEqual([])
})
