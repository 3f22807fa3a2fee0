/*
 * Measures whether restarting the app in the middle of a stage gets slower with the number of
 * roadbooks stored on the phone. Two browser contexts, each with its own storage, are brought to
 * the same running stage and then given 10 and 300 further roadbooks. Both are restarted in
 * alternating rounds, and the processor time up to the GPS request is compared as a ratio, which
 * depends less on the machine than milliseconds do.
 */
import { type Browser, chromium, type Page } from 'playwright-core'
import { type DevServer, startDevServer } from '../dev-server/server'
import { beginSignedIn, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { putFiles, readFile } from './browserFiles'
import { measure } from './figure'
import { tasksDuring } from './pageWork'

const FEW = 10
const MANY = 300
const STARTS = 3
const TIMES_THE_FEW = 1.2

const FOLDER = 'ranvik-roadbooks'
const USER = 'user-linyuan'
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

/** A phone on which the demo stage is being driven, with the roadbooks of so many other stages. */
async function preparePhone(browser: Browser, server: DevServer, roadbooks: number): Promise<Page> {
  const phone = await browser.newContext({
    permissions: ['geolocation'],
    geolocation: { latitude: 40.5, longitude: 93 },
  })
  const page = await phone.newPage()
  await page.goto(`${server.url}/desk`)
  const app = page.frameLocator('#app')
  await beginSignedIn(app)
  await page.evaluate('ranvikDesk.beginStage()')
  await press(app, '好的，去授权')
  await app.getByLabel('大里程').waitFor({ timeout: 60_000 })
  await page.waitForTimeout(3000)
  // Leaves the app for a page of the same origin: its IndexedDB can still be reached from there,
  // while the app no longer runs and can't write over the files put in below.
  await page.goto(`${server.url}/healthz`)

  const place = (stageId: string) => `${FOLDER}/users/${USER}/${EVENT}-${stageId}.json`
  const { items, ...roadbook } = JSON.parse(await readFile(page, place(STAGE)))
  const long = [...items, ...items, ...items]
  const catalog = JSON.parse(await readFile(page, `${FOLDER}/catalog-${USER}.json`))
  const others = Array.from({ length: roadbooks }, (_, index) => `stage-${index}`)
  await putFiles(page, {
    ...Object.fromEntries(
      others.map((id) => [place(id), JSON.stringify({ ...roadbook, stage: { ...roadbook.stage, id }, items: long })]),
    ),
    [`${FOLDER}/catalog-${USER}.json`]: JSON.stringify({
      ...catalog,
      entries: [...others.map((stageId) => ({ eventId: EVENT, stageId })), ...catalog.entries],
    }),
  })
  // Init scripts run in each document loaded from now on, ahead of its own scripts, so every timed
  // start sets the mark. The bind is needed because the browser's method fails without its
  // geolocation object.
  await page.addInitScript(() => {
    const { geolocation } = navigator
    const watch = geolocation.watchPosition.bind(geolocation)
    geolocation.watchPosition = (...asked) => {
      performance.mark('gps')
      return watch(...asked)
    }
  })
  return page
}

/** Processor time from the start of the app until the GPS is on, in ms. */
async function untilGps(page: Page, url: string): Promise<number> {
  await page.goto(`${url}/healthz`)
  const { tasks, marks } = await tasksDuring(page, async () => {
    await page.goto(url, { waitUntil: 'commit' })
    await page.waitForFunction(() => performance.getEntriesByName('gps').length > 0)
  })
  const { gps = Number.NaN } = marks
  // A task that began by the time of the mark counts in full, even if it ran on past it. Without a
  // mark `gps` is NaN, the comparison is false for each task and the sum is 0.
  return tasks.filter(({ startMs }) => startMs <= gps).reduce((sum, { workMs }) => sum + workMs, 0)
}

/** The app is killed on the stage while the car drives on: each second without GPS may pass by a waypoint. */
measure('after a kill', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const few = await preparePhone(browser, server, FEW)
  const many = await preparePhone(browser, server, MANY)
  const times: [number, number][] = []
  // In turns, and the least disturbed one of each: what else the machine does must not decide.
  for (let round = 0; round < STARTS; round += 1) {
    times.push([await untilGps(few, server.url), await untilGps(many, server.url)])
  }
  await browser.close()
  await server.close()
  // The two minima may come from different rounds: [100, 130], [110, 115] and [105, 120] give 115
  // / 100 = 1.15, which is within the limit of 1.2.
  const least = (place: 0 | 1) => Math.min(...times.map((pair) => pair[place]))
  const ratio = least(1) / least(0)
  return [
    {
      name: `From a kill on the stage until the GPS is on, with ${MANY} roadbooks against ${FEW}`,
      value: `${ratio.toFixed(2)} times (${Math.round(least(1))} and ${Math.round(least(0))} ms)`,
      limit: `${TIMES_THE_FEW} times`,
      ok: ratio <= TIMES_THE_FEW,
    },
  ]
})
