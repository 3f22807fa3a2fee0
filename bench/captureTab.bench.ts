/*
 * Records a track in the capture tab of the built web app for a minute at ten fixes a second and
 * reports the longest single task of the page. The desk page holds the app in a frame and plays
 * the moving phone. A second figure counts the points that reached the server, since a page that
 * recorded nothing would pass the first one easily.
 */
import { chromium } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'
import { longestOf, tasksDuring } from './pageWork'

const FIXES_PER_SECOND = 10
const WATCHED_MS = 60_000
const LIMIT_MS = 50

/** The longest that the capture tab keeps the page busy at a stretch while fixes pour in. */
measure('capture tab', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } })
  await page.goto(`${server.url}/desk`)
  const app = page.frameLocator('#app')
  await beginSignedIn(app)
  await page.evaluate("document.getElementById('app').src = '/capture'")
  await press(app, '开始轨迹')
  await press(app, '好的，去授权')
  await page.evaluate(`ranvikDesk.setRate(${FIXES_PER_SECOND}), ranvikDesk.start()`)
  await page.waitForTimeout(2000)

  const { tasks } = await tasksDuring(page, () => page.waitForTimeout(WATCHED_MS))
  const longest = longestOf(tasks)
  const received = server.state.tracks.list()[0]?.points.length ?? 0
  await browser.close()
  await server.close()
  // 60 s at 10 fixes make 600 points, of which nine tenths, 540, must have arrived; the rest may
  // still be waiting for upload.
  const expected = ((WATCHED_MS / 1000) * FIXES_PER_SECOND * 9) / 10
  return [
    {
      name: 'Capture tab, longest task at 10 fixes a second',
      value: `${Math.round(longest)} ms`,
      limit: `${LIMIT_MS} ms`,
      ok: longest <= LIMIT_MS,
    },
    { name: 'Points that arrived meanwhile', value: String(received), limit: `${expected}`, ok: received >= expected },
  ]
})
