import { chromium } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { idealElapsedMs } from '../src/tools/regularity/regularity'
import { type Figure, measure } from './figure'
import { longestOf, tasksDuring } from './pageWork'

const FIXES_PER_SECOND = 10
const WATCHED_MS = 30_000
/** The start of the app is another figure's matter. */
const SETTLED_MS = 10_000
const LONGEST_TASK_MS = 50
const BUSY_LIMIT = 0.15

const TOOLS = ['clock', 'tripmaster', 'regularity', 'time-control', 'heading', 'compass', 'stopwatch', 'incline']
/** What makes a page run. */
const KEYS: Record<string, string> = { regularity: '出发（记下起点时间）', stopwatch: '开始' }

/** The section on paper: 36 km/h to 10 km, 45 km/h to 25 km, 60.5 km/h to the end at 42.195 km. */
const SECTION = [
  { fromM: 0, speedKmh: 36 },
  { fromM: 10_000, speedKmh: 45 },
  { fromM: 25_000, speedKmh: 60.5 },
]
/** Metres and seconds, worked out by hand. */
const ON_PAPER = [
  [1000, 100],
  [10_000, 1000],
  [17_500, 1600],
  [25_000, 2200],
  [31_050, 2560],
  [42_195, 3223.1736],
] as const

measure('regularity', async () => {
  const errors = ON_PAPER.map(([metres, seconds]) => Math.abs(idealElapsedMs(SECTION, metres) / 1000 - seconds))
  const worst = Math.max(...errors)
  return [
    {
      name: 'Ideal time of a section of 42.195 km, off from the one on paper by at most',
      value: `${worst.toFixed(4)} s`,
      limit: '0.1 s',
      ok: worst <= 0.1,
    },
  ]
})

/** The longest task and the busy share of one tool's page, on a phone of its own. */
async function watch(deskUrl: string, tool: string): Promise<Figure> {
  // A trace holds all pages of a browser, so that each tool has one of its own.
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } })
  await page.goto(deskUrl)
  const app = page.frameLocator('#app')
  await beginSignedIn(app)
  await page.evaluate(`ranvikDesk.setRate(${FIXES_PER_SECOND}), ranvikDesk.start()`)
  await page.evaluate("ranvikDesk.openApp('/tools/clock')")
  await press(app, '好的，去授权')
  await page.evaluate(`ranvikDesk.openApp('/tools/${tool}')`)
  const key = KEYS[tool]
  if (key) await press(app, key)
  // The app alone: the desk around it has a map to draw, sixty times a second.
  await page.evaluate('requestAnimationFrame = () => 0')
  await page.addStyleTag({ content: '.panel { display: none !important }' })
  await app.getByRole('button', { name: '返回' }).waitFor()
  await page.waitForTimeout(SETTLED_MS)

  // The processor time of the page's own thread: what else runs on the machine is left out.
  const { tasks } = await tasksDuring(page, () => page.waitForTimeout(WATCHED_MS))
  await browser.close()
  const busy = tasks.reduce((sum, { workMs }) => sum + workMs, 0) / WATCHED_MS
  const longest = longestOf(tasks)
  return {
    name: `/tools/${tool} at ${FIXES_PER_SECOND} fixes a second`,
    value: `busy for ${(busy * 100).toFixed(1)} % of the time, longest task ${Math.round(longest)} ms`,
    limit: `${BUSY_LIMIT * 100} %, ${LONGEST_TASK_MS} ms`,
    ok: busy <= BUSY_LIMIT && longest <= LONGEST_TASK_MS,
  }
}

measure('tool pages', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const figures = await Promise.all(TOOLS.map((tool) => watch(`${server.url}/desk`, tool)))
  await server.close()
  return figures
})
