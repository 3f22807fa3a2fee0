/*
 * Measures how much script time the trip screen takes while a phone moves along a long route with
 * one position a second. A route is added to the catalogue as the module loads, before the server
 * starts. The page is then led through sign-in and the start of the trip, and left to rest. Only
 * the minute of movement after that is measured.
 */
import { chromium, type Page } from 'playwright-core'
import { openCountry } from '../dev-server/events/stageRoute'
import { type DemoRoute, ROUTES } from '../dev-server/explore/catalogue'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { type Figure, measure } from './figure'
import { workDuring } from './pageWork'

const SECONDS = 60
const BUSY_AT_MOST = 0.05
const LONGEST_TASK_MS = 50

/** 2,000 vertices and 60 check-ins across open country. */
function addRoute(): DemoRoute {
  // The first route and its first place serve as patterns: the new ones keep whatever fields
  // aren't set here.
  const [known] = ROUTES
  const [model] = known?.places ?? []
  if (!known || !model) throw new Error('The local server has no routes')
  const line = openCountry({ lat: 40.1, lng: 94.2 }, 68, 3)
  const places = Array.from({ length: 60 }, (_, index) => {
    // Check-ins stand on every 33rd vertex, from 0 to 59 * 33 = 1947, so the line must have more
    // vertices than that.
    const [lat, lng] = line[index * 33] ?? [0, 0]
    const name = `第 ${index + 1} 站`
    return { ...model, key: `day-${index}`, name, lat, lng, alongM: index * 800, checkin: 'checkin' as const }
  })
  const route = { ...known, id: 'route-day', name: '一整天', line, lengthM: 50_000, places }
  ROUTES.push(route)
  return route
}

const route = addRoute()

/** Between two places, so that no check-in opens over the screen. */
const FROM = 905

/** Sets off along the route; gives the page once it has come to rest. */
async function setOff(page: Page, url: string, goTo: (vertex: number) => Promise<void>): Promise<void> {
  await page.goto(url)
  await beginSignedIn(page)
  await page.goto(`${url}/explore-start?routeId=${route.id}`)
  await press(page, '开始这段旅程')
  await press(page, '继续')
  await goTo(FROM)
  await press(page, '从这里直接开始')
  await press(page, '开始')
  await page.getByText('已打 0 / 60').waitFor()
  await page.waitForTimeout(5000)
}

measure('trip screen', async (): Promise<Figure[]> => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const phone = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'zh-CN' })
  await phone.grantPermissions(['geolocation'])
  const page = await phone.newPage()
  // Sets the position between two vertices: 905.25 lies a quarter of the way from vertex 905 to
  // 906. The next vertex is needed even for a whole number, so the last one of the line throws.
  const goTo = async (vertex: number) => {
    const [from, to] = [route.line[Math.floor(vertex)], route.line[Math.floor(vertex) + 1]]
    if (!from || !to) throw new Error(`No vertex ${vertex}`)
    const part = vertex % 1
    const [latitude, longitude] = [from[0] + part * (to[0] - from[0]), from[1] + part * (to[1] - from[1])]
    await phone.setGeolocation({ latitude, longitude })
  }
  await setOff(page, server.url, goTo)

  const { scriptMs, longestTaskMs } = await workDuring(page, async () => {
    const began = Date.now()
    for (let second = 1; second <= SECONDS; second += 1) {
      // A quarter of a vertex a second leads from 905.25 to 920. The nearest places are on
      // vertices 891 and 924, so the walk stays between them.
      await goTo(FROM + second / 4)
      // Waits for a point in time counted from the beginning, not for a fixed second, so that
      // delays don't add up. If the second fix is set 1,040 ms after the start, 960 ms are left to
      // wait.
      await page.waitForTimeout(Math.max(0, began + second * 1000 - Date.now()))
    }
  })
  // In processor time, so that other programs on the machine don't decide. Drawing is another thread's part on a phone.
  const share = scriptMs / 1000 / SECONDS
  const walked = await page.getByText(/^已走 /).textContent()
  await browser.close()
  await server.close()
  return [
    {
      name: 'Trip screen with 60 points and a fix a second, script time',
      value: `${(100 * share).toFixed(1)} % of the time (${walked})`,
      limit: `${100 * BUSY_AT_MOST} %`,
      ok: share <= BUSY_AT_MOST && !walked?.startsWith('已走 0.0'),
    },
    {
      name: 'Trip screen, longest task meanwhile',
      value: `${Math.round(longestTaskMs)} ms`,
      limit: `${LONGEST_TASK_MS} ms`,
      ok: longestTaskMs < LONGEST_TASK_MS,
    },
  ]
})
