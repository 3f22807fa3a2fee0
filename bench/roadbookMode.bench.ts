/*
 * Measures how busy the page is in roadbook mode while simulated fixes arrive ten times a second.
 * The demo stage is lengthened on the server before the browser opens, then the desk page starts
 * the stage and the drive for the app in its frame. After a pause to settle, one minute is traced,
 * and the distance and visible boxes are read to prove that the car really drove.
 */
import { chromium } from 'playwright-core'
import { countryBoxes } from '../dev-server/events/boxes'
import { type DevServer, startDevServer } from '../dev-server/server'
import { beginSignedIn, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'
import { longestOf, tasksDuring } from './pageWork'

const BOXES = 400
const FIXES_PER_SECOND = 10
const WATCHED_MS = 60_000
const LIMIT_MS = 50
const BUSY_LIMIT = 0.1

/** The demo stage, which the desk's car drives, goes on over open country. */
function lengthenStage(server: DevServer): void {
  const roadbook = server.state.events.roadbooks.get('event-yadan', 'stage-yadan-1')
  const last = roadbook?.boxes.at(-1)
  if (!roadbook || !last) throw new Error('The demo stage is missing.')
  const [lat, lng] = last.point
  // One box more than needed is made and the first dropped, as the stage's last box holds that
  // place. A stage of 12 boxes gets 389 made and 388 kept, 400 in all.
  const beyond = countryBoxes({ lat, lng }, BOXES - roadbook.boxes.length + 1, 3).slice(1)
  // The former last box loses its waypoint, and the new boxes count on from its distance: 500 m
  // beyond a box at 30,000 m becomes 30,500 m.
  roadbook.boxes = [
    ...roadbook.boxes.slice(0, -1),
    { ...last, waypoint: null },
    ...beyond.map((box) => ({ ...box, metres: box.metres + last.metres })),
  ]
}

/** What roadbook mode asks of the page while fixes pour in. */
measure('roadbook mode', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  lengthenStage(server)
  // Hundreds of pictures are another figure's matter.
  server.moods.refuse(404, { path: '/media/roadbooks/' })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } })
  await page.goto(`${server.url}/desk`)
  const app = page.frameLocator('#app')
  await beginSignedIn(app)
  await page.evaluate('ranvikDesk.beginStage()')
  await press(app, '好的，去授权')
  await app.getByLabel('大里程').waitFor({ timeout: 120_000 })
  await page.evaluate(`ranvikDesk.setRate(${FIXES_PER_SECOND}), ranvikDesk.start()`)
  // The app alone: the desk around it has a map to draw, sixty times a second.
  await page.evaluate('requestAnimationFrame = () => 0')
  // This style and the stub above reach only the desk's own document; the app's frame keeps its
  // own requestAnimationFrame.
  await page.addStyleTag({ content: '.panel { display: none !important }' })
  await page.waitForTimeout(5000)

  const { tasks } = await tasksDuring(page, () => page.waitForTimeout(WATCHED_MS))
  const longest = longestOf(tasks)
  // Processor time over watched time: 6,000 ms of work in 60,000 ms gives 0.1, exactly the limit.
  const busy = tasks.reduce((sum, { workMs }) => sum + workMs, 0) / WATCHED_MS
  // Has to be read before the browser closes. A missing text gives 0, which fails the figure.
  const kilometres = Number(await app.getByLabel('大里程').textContent())
  const boxes = await app.getByLabel('路书格总里程').count()
  await browser.close()
  await server.close()
  return [
    {
      name: `Roadbook mode with ${BOXES} boxes, longest task at ${FIXES_PER_SECOND} fixes a second`,
      value: `${Math.round(longest)} ms`,
      limit: `${LIMIT_MS} ms`,
      ok: longest <= LIMIT_MS,
    },
    {
      name: 'The page is busy for',
      value: `${(busy * 100).toFixed(1)} % of the time`,
      limit: `${BUSY_LIMIT * 100} %`,
      ok: busy <= BUSY_LIMIT,
    },
    {
      name: 'Driven meanwhile, with three boxes in sight',
      value: `${kilometres} km`,
      limit: '0.5 km',
      ok: kilometres >= 0.5 && boxes === 3,
    },
  ]
})
