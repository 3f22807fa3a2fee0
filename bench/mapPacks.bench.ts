/*
 * Compares how fast the trip map opens with a small and a large pack of offline tiles, and
 * measures the longest task while the start page counts the large one. The tiles are written
 * straight into the browser's IndexedDB, using the token overheard from the page's own tile
 * requests. So the app must have run signed in before store is called, and the small pack has to
 * be measured before the large one is added to it.
 */
import { chromium, type Page } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { offlineTiles } from '../src/explore/packs/offlineTiles'
import { measure } from './figure'
import { addRouteWithPack } from './mapRoute'
import { workDuring } from './pageWork'

const TIMES_A_SMALL_ONE = 1.2
const LONGEST_TASK_MS = 50
const SMALL_PACK = 300
const LARGE_PACK = 3000
const ROUNDS = 7

/**
 * Runs on loading, before the server starts in this same process, so the route is already in the
 * catalogue.
 */
const route = addRouteWithPack()
const tiles = offlineTiles(route.line.map(([lat, lng]) => ({ lat, lng }))) ?? []
const [lat = 0, lng = 0] = route.line[0] ?? []

/** Puts tiles into the browser's document folder, those of the start first. */
async function store(page: Page, token: string, count: number): Promise<void> {
  // x / 2^z is the place from west to east as a share of the world, which makes zooms comparable:
  // x 3 at zoom 2 and x 6 at zoom 3 both give 0.75. Reversed, the easternmost tiles come first.
  const nearStart = [...tiles].sort((a, b) => a.x / 2 ** a.z - b.x / 2 ** b.z).reverse()
  // Each tile is stored in two layers, so a count of 300 writes 600 files.
  const places = nearStart
    .slice(0, count)
    .flatMap(({ z, x, y }) => ['vec', 'cva'].map((layer) => `${layer}/${z}/${x}/${y}`))
  await page.evaluate(
    async ({ places, token }) => {
      // One real tile is fetched and its bytes serve for every place, which spares thousands of
      // requests.
      const answer = await fetch(`/api/explore/v1/map-tiles/${places[0]}`, { headers: { authorization: token } })
      const tile = { type: 'image/png', bytes: await answer.arrayBuffer() }
      // There is no upgrade handler here: the database and its files store must already exist in
      // this version.
      const open = indexedDB.open('ranvik', 1)
      await new Promise((done) => {
        open.onsuccess = done
      })
      const transaction = open.result.transaction('files', 'readwrite')
      // put replaces what has the same key, so the large pack takes in the small one instead of
      // doubling it.
      for (const place of places) transaction.objectStore('files').put(tile, `explore-tiles/${place}.png`)
      // Without waiting for the commit, the next page load could come before the tiles are there.
      await new Promise((done) => {
        transaction.oncomplete = done
      })
      open.result.close()
    },
    { places, token },
  )
}

/** From the press until the map shows its tiles, in ms: the middle one of several fresh starts. */
async function openingMs(page: Page, url: string): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    await page.goto(`${url}/explore-start?routeId=${route.id}`)
    await page.getByText(/^下了 |^已下载 /).waitFor()
    await press(page, '开始这段旅程')
    await page.waitForTimeout(500)
    // The clock runs inside the page, so messages between the test and the browser don't count.
    times.push(
      await page.evaluate(
        () =>
          new Promise<number>((done) => {
            const button = [...document.querySelectorAll<HTMLElement>('[role="button"], button')].find(
              ({ textContent }) => textContent === '继续',
            )
            const began = performance.now()
            button?.click()
            const look = () => {
              const isMap = document.body.textContent?.includes('© 天地图')
              const shown = [...document.images].filter(({ style }) => style.visibility === 'visible')
              // Looks again on each frame until the map's credit line and at least 12 visible
              // images are there.
              if (isMap && shown.length >= 12) done(performance.now() - began)
              else requestAnimationFrame(look)
            }
            look()
          }),
      ),
    )
  }
  // With seven rounds this is index 3 of the sorted times, so a single slow start doesn't decide.
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? 0
}

/** The longest task while a large pack is counted, beside the page that is drawn at the same time. */
async function countingTaskMs(page: Page, url: string): Promise<number> {
  await page.goto(`${url}/explore-route?routeId=${route.id}`)
  await page.getByRole('heading', { name: route.name }).waitFor()
  await press(page, '出发')
  await page.getByText('出发前检查').waitFor()
  // Tracing starts once the heading of the checks is there, and ends when the line about the pack
  // appears.
  const { longestTaskMs } = await workDuring(page, async () => {
    await page.getByText(/^下了 |^已下载 /).waitFor()
  })
  return longestTaskMs
}

measure('map packs', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const phone = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'zh-CN' })
  await phone.grantPermissions(['geolocation'])
  // 0.002° of latitude puts the phone some 220 m north of the route's start.
  await phone.setGeolocation({ latitude: lat + 0.002, longitude: lng })
  const page = await phone.newPage()
  let token = ''
  // Stays on for the whole run; a request without the header leaves the last token in place.
  page.on('request', (request) => {
    if (request.url().includes('/map-tiles/')) token = request.headers().authorization ?? token
  })
  await page.goto(server.url)
  await beginSignedIn(page)
  await page.goto(`${server.url}/explore-start?routeId=${route.id}`)
  await page.getByText(/^没下载 /).waitFor()
  await page.waitForTimeout(500)

  await store(page, token, SMALL_PACK)
  const small = await openingMs(page, server.url)
  await store(page, token, LARGE_PACK)
  const large = await openingMs(page, server.url)
  const counting = await countingTaskMs(page, server.url)
  await browser.close()
  await server.close()
  const times = large / small
  return [
    {
      name: `Trip map, opening with a pack of ${LARGE_PACK} tiles beside one of ${SMALL_PACK}`,
      value: `${times.toFixed(2)} times (${Math.round(large)} and ${Math.round(small)} ms)`,
      limit: `${TIMES_A_SMALL_ONE} times`,
      ok: times <= TIMES_A_SMALL_ONE,
    },
    {
      name: `Start page, longest task while it counts a pack of ${tiles.length} tiles`,
      value: `${Math.round(counting)} ms`,
      limit: `${LONGEST_TASK_MS} ms`,
      ok: counting < LONGEST_TASK_MS,
    },
  ]
})
