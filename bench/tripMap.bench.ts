/*
 * Sets the script time of the app's trip map against that of a leaflet map, both put through the
 * same scripted drags and zooms. The app's map goes first, because the other one needs the
 * authorization header and the zoom level that are read from its tile requests. After that the two
 * take turns on one server and one browser, with a fresh page for each run. The smallest value of
 * each figure is then held against its limit.
 */
import { readFileSync } from 'node:fs'
import { type Browser, chromium, type Page } from 'playwright-core'
import { symbolRecord } from '../dev-server/explore/symbols'
import { type DevServer, startDevServer } from '../dev-server/server'
import { beginSignedIn } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'
import { addLongRoute } from './mapRoute'
import { type PageWork, workDuring } from './pageWork'

const TIMES_THE_OTHER = 1.5
const LONGEST_TASK_MS = 50
const VIEW = { width: 390, height: 844 }

/**
 * Runs as the module loads, so the route is there before the server starts; both maps draw this
 * same line and these places.
 */
const route = addLongRoute()
const [lat = 0, lng = 0] = route.line[0] ?? []
/** Less than two kilometres from the start: the map shows both, with a good part of the route. */
const here = { latitude: lat + 0.015, longitude: lng }

/** About ten seconds; the same for both maps, however busy the machine is. */
const ROUNDS = 15

/** What people do with a map: long and short drags to all sides, and zooms between them. */
async function play(page: Page, zoomIn: [number, number], zoomOut: [number, number]): Promise<void> {
  for (let round = 0; round < ROUNDS; round += 1) {
    // 2.4 radians are about 137 degrees, so successive drags point to quite different sides and
    // don't retrace each other.
    const angle = round * 2.4
    // Rounds 0, 3, 6, 9 and 12 drag 220 pixels, the others 120.
    const reach = round % 3 === 0 ? 220 : 120
    // Runs from half the reach before the point (180, 240) to half the reach beyond it. At angle 0
    // and reach 220 that is x from 70 to 290, which stays inside the 390 pixels of the view.
    const at = (part: number): [number, number] => [
      180 + (part - 0.5) * reach * Math.cos(angle),
      240 + (part - 0.5) * reach * Math.sin(angle),
    ]
    await page.mouse.move(...at(0))
    await page.mouse.down()
    // Thirty small moves with pauses between them make a drag of at least 240 ms, not one jump
    // that a map could handle in a single event.
    for (let step = 1; step <= 30; step += 1) {
      await page.mouse.move(...at(step / 30))
      await page.waitForTimeout(8)
    }
    await page.mouse.up()
    // Clicks follow rounds 2, 5, 8, 11 and 14: out, in, out, in, out. The zoom thus swings around
    // its beginning and doesn't run towards a limit.
    if (round % 3 === 2) await page.mouse.click(...(round % 6 === 2 ? zoomOut : zoomIn))
    await page.waitForTimeout(200)
  }
}

/**
 * Gives page coordinates for raw mouse clicks. Looked up before the measuring starts, so that the
 * search for the button costs nothing there. A button that isn't visible has no box and ends the
 * run.
 */
const middleOf = async (page: Page, name: string): Promise<[number, number]> => {
  const box = await page.getByRole('button', { name, exact: true }).boundingBox()
  if (!box) throw new Error(`No button ${name}`)
  return [box.x + box.width / 2, box.y + box.height / 2]
}

/**
 * Saves the route to the phone, opens the approach page near its start and measures the play
 * there. Also gives the authorization header and zoom level with which the map began, for the
 * other map to begin alike.
 */
async function ownMap(browser: Browser, server: DevServer): Promise<{ effort: PageWork; token: string; zoom: number }> {
  // A context of its own has empty storage, so each call signs in and saves the route anew.
  const phone = await browser.newContext({ viewport: VIEW, locale: 'zh-CN' })
  const page = await phone.newPage()
  await page.goto(server.url)
  await beginSignedIn(page)
  await page.goto(`${server.url}/explore-start?routeId=${route.id}`)
  await page.getByText('已存到手机').waitFor()
  await phone.grantPermissions(['geolocation'])
  await phone.setGeolocation(here)
  let token = ''
  let zoom = 0
  page.on('request', (request) => {
    // A path with `map-tiles/cva/13` gives level '13'. Other requests don't match, leave `level`
    // undefined and are passed over.
    const [, level] = /map-tiles\/cva\/(\d+)/.exec(request.url()) ?? []
    if (!level) return
    token = request.headers().authorization ?? ''
    zoom = Number(level)
  })
  await page.goto(`${server.url}/explore-approach?routeId=${route.id}`)
  await page.getByText('© 天地图').waitFor()
  await page.waitForTimeout(2500)
  // Copied before the play: the listener stays on, and zooming would overwrite both values with
  // those of later tiles.
  const begins = { token, zoom }
  const [zoomIn, zoomOut] = [await middleOf(page, '放大'), await middleOf(page, '缩小')]
  const effort = await workDuring(page, () => play(page, zoomIn, zoomOut))
  await phone.close()
  return { effort, ...begins }
}

/** The map that everybody knows, with the same tiles, line and symbols in a view of the same size. */
async function otherMap(
  browser: Browser,
  server: DevServer,
  { token, zoom }: { token: string; zoom: number },
): Promise<PageWork> {
  const page = await browser.newPage({ viewport: VIEW })
  // Any page of the server will do: it gives the document the server's origin, so that the
  // relative tile addresses below lead there.
  await page.goto(`${server.url}/healthz`)
  await page.setContent('<body style="margin:0"><div id="map" style="height:520px"></div>')
  const folder = `${root}node_modules/leaflet/dist`
  await page.addStyleTag({ content: readFileSync(`${folder}/leaflet.css`, 'utf8') })
  await page.addScriptTag({ content: readFileSync(`${folder}/leaflet.js`, 'utf8') })
  await page.evaluate(
    ({ line, places, centre, token, symbol, zoom }) => {
      // This function runs in the page and can't see the variables of this module. What it needs
      // comes in through the argument, and `L` from the script tag added above.
      const { L } = window as unknown as { L: typeof import('leaflet') }
      const map = L.map('map', { center: centre, zoom, minZoom: 11, maxZoom: 18 })
      // An image element can't send an authorization header by itself, so the tile is fetched and
      // handed to the image as a blob. Leaflet gets the element at once and learns through `done`
      // when it is loaded.
      const Tiles = L.GridLayer.extend({
        createTile(this: { options: { layer: string } }, { x, y, z }: L.Coords, done: L.DoneCallback) {
          const image = document.createElement('img')
          fetch(`/api/explore/v1/map-tiles/${this.options.layer}/${z}/${x}/${y}`, { headers: { authorization: token } })
            .then((answer) => answer.blob())
            .then((blob) => {
              image.onload = () => done(undefined, image)
              image.src = URL.createObjectURL(blob)
            })
          return image
        },
      }) as unknown as new (options: {
        layer: string
      }) => L.GridLayer
      for (const layer of ['vec', 'cva']) new Tiles({ layer }).addTo(map)
      // The wider white line lies under the coloured one and shows as an edge of 1.5 pixels on
      // both sides.
      L.polyline(line, { weight: 8, color: '#fff' }).addTo(map)
      L.polyline(line, { weight: 5, color: '#F0420A' }).addTo(map)
      const icon = L.divIcon({ html: `<svg viewBox="0 0 48 48">${symbol}</svg>`, iconSize: [24, 24], className: '' })
      for (const place of places) L.marker(place, { icon }).addTo(map)
    },
    {
      line: route.line,
      places: route.places.map((place): [number, number] => [place.lat, place.lng]),
      token,
      symbol: symbolRecord('camp').svg_body,
      zoom,
      centre: [lat + 0.0075, lng] as [number, number],
    },
  )
  // The same rest as the app's map gets, so that loading the first tiles stays out of the figure.
  await page.waitForTimeout(2500)
  const [zoomIn, zoomOut] = [await middleOf(page, 'Zoom in'), await middleOf(page, 'Zoom out')]
  const effort = await workDuring(page, () => play(page, zoomIn, zoomOut))
  await page.close()
  return effort
}

measure('trip map', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  // The first round lets the server draw its tiles. Of the others the least disturbed one of each map counts.
  const begins = await ownMap(browser, server)
  const others: PageWork[] = []
  const owns: PageWork[] = []
  for (let round = 0; round < 3; round += 1) {
    others.push(await otherMap(browser, server, begins))
    owns.push((await ownMap(browser, server)).effort)
  }
  // Takes each figure's minimum by itself; the least script time and the least longest task may
  // come from different rounds.
  const least = (works: PageWork[], figure: keyof PageWork) => Math.min(...works.map((work) => work[figure]))
  const [own, other] = [least(owns, 'scriptMs'), least(others, 'scriptMs')]
  const longestTaskMs = least(owns, 'longestTaskMs')
  await browser.close()
  await server.close()
  // With 300 ms for the own map and 200 ms for the other this is 1.5, which still passes.
  const times = own / other
  return [
    {
      name: 'Trip map, script time of ten seconds of dragging and zooming beside leaflet',
      value: `${times.toFixed(2)} times (${Math.round(own)} and ${Math.round(other)} ms)`,
      limit: `${TIMES_THE_OTHER} times`,
      ok: times <= TIMES_THE_OTHER,
    },
    {
      name: 'Trip map, longest task meanwhile',
      value: `${Math.round(longestTaskMs)} ms`,
      limit: `${LONGEST_TASK_MS} ms`,
      ok: longestTaskMs < LONGEST_TASK_MS,
    },
  ]
})
