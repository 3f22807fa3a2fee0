/*
 * Records a drive on the demo desk while access tokens last only seconds and are twice deleted on
 * the server, then checks that the driver saw nothing of it. An observer inside the app's page
 * collects the texts shown, and the server's request log counts the refreshes. At the end the
 * desk's log of positions is compared with the stored track, so a point lost during a renewal
 * shows up.
 */
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, openTab, press, server } from './app'

/** Anything that tells a driver about the session. */
const NOTICES = /登录已过期|重新登录|离线模式：|网络不通|网络不可用|上传失败|HTTP|\b401\b|unauthorized/i

/**
 * In seconds. The limit on refreshes below takes half of it in milliseconds: 6 * 500 allows one
 * renewal every 3000 ms, plus 4, so 30 seconds allow fewer than 14.
 */
const ACCESS_S = 6

const devTokens = (method: string, query = '', body?: object) =>
  fetch(`${server.url}/dev/tokens${query}`, {
    method,
    headers: body && { 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
  }).then((answer) => expect(answer.status).toBe(200))

test('the token ends again and again during a drive, and nobody notices', async () => {
  const page = await (await newDesk()).newPage()
  const app = page.frameLocator('#app')
  await page.goto(`${server.url}/desk`)
  await page.waitForFunction('window.ranvikDesk')
  await page.evaluate('ranvikDesk.setRate(10), ranvikDesk.start()')
  await beginSignedIn(app)
  await page.evaluate("document.getElementById('app').src = '/capture'")
  await press(app, '开始轨迹')
  await press(app, '好的，去授权')
  await expect.poll(() => server.state.tracks.list()[0]?.points.length ?? 0).toBeGreaterThan(0)

  // Every text that the app shows from now on.
  await page.evaluate(`(() => {
    const { document } = window.document.getElementById('app').contentWindow
    window.shown = new Set()
    const note = () => document.body.innerText.split('\\n').forEach((line) => window.shown.add(line))
    new MutationObserver(note).observe(document.body, { subtree: true, childList: true, characterData: true })
    note()
  })()`)
  const started = Date.now()
  const refreshes = () => server.state.requestsTo('/auth/refresh')
  // Counts from the moment of the call: with 5 refreshes logged it waits for 7.
  const renewTwice = () => {
    const before = refreshes().length
    return expect.poll(() => refreshes().length).toBeGreaterThanOrEqual(before + 2)
  }
  // Emptied before the short tokens are set, so that refreshes of the sign-in don't count towards
  // the limit.
  server.state.requests = []
  await devTokens('PUT', '', { access: ACCESS_S, refresh: 600 })
  await devTokens('DELETE', '?keep_refresh=1')
  await renewTwice()
  await openTab(app, '我的')
  await app.getByText('老林在路上').waitFor()
  await devTokens('DELETE', '?keep_refresh=1')
  await renewTwice()
  await openTab(app, '行程')
  await renewTwice()
  // Half of a token's life is used, and two were taken back.
  expect(refreshes().length).toBeLessThan((Date.now() - started) / (ACCESS_S * 500) + 4)
  expect(refreshes().every(({ status }) => status === 200)).toBe(true)

  // A stored point later than this moment shows that uploading has got past the stretch compared
  // below.
  const stopped = Date.now()
  await expect.poll(() => server.state.tracks.list()[0]?.points.at(-1)?.device_time ?? 0).toBeGreaterThan(stopped)

  const shown = await page.evaluate<string[]>('[...window.shown]')
  // Without texts collected, the search for notices would pass on an empty list.
  expect(shown.length).toBeGreaterThan(20)
  expect(shown.filter((line) => NOTICES.test(line))).toEqual([])

  const [track, ...others] = server.state.tracks.list()
  expect(others).toEqual([])
  expect(track?.conflicts).toEqual([])
  expect(Object.values(track?.received ?? {}).filter((times) => times !== 1)).toEqual([])
  const stored = new Set(track?.points.map((point) => point.device_time))
  const delivered = await page.evaluate<{ timestamp: number }[]>('ranvikDesk.log')
  const driven = delivered.filter(({ timestamp }) => timestamp >= started && timestamp <= stopped)
  expect(driven.length).toBeGreaterThan(0)
  expect(driven.filter(({ timestamp }) => !stored.has(timestamp))).toEqual([])
})
