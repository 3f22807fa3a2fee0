import { type Browser, chromium, type Page } from 'playwright-core'
import { type DevServer, startDevServer } from '../dev-server/server'
import { beginSignedIn } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { putFiles } from './browserFiles'
import { measure } from './figure'
import { filesOfFullPhone, ROADBOOKS } from './fullPhone'
import { longestOf, tasksDuring } from './pageWork'

const STARTS = 4
/** A phone's processor against that of a desk. */
const SLOWER = 4
const TIMES_THE_EMPTY_ONE = 1.2
const LONGEST_TASK_MS = 100

/** A phone whose user is signed in, with these files among those of the app. */
async function preparePhone(browser: Browser, server: DevServer, files: Record<string, string>): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(server.url)
  await beginSignedIn(page)
  // Away from the app, which would go on writing.
  await page.goto(`${server.url}/healthz`)
  await putFiles(page, files)
  return page
}

interface Start {
  /** Processor time until the first page takes a press. */
  usableMs: number
  /** After that, until all that is stored is there. */
  longestTaskMs: number
}

/** Opens the app anew and presses a tab as soon as the first page stands there. */
async function start(page: Page, url: string): Promise<Start> {
  await page.goto(`${url}/healthz`)
  const { tasks, marks } = await tasksDuring(page, async () => {
    await page.goto(url, { waitUntil: 'commit' })
    await page.evaluate(
      () =>
        new Promise<void>((done) => {
          const look = () => {
            const tabs = [...document.querySelectorAll<HTMLElement>('[role=tab]')]
            const tab = tabs.find(({ textContent }) => textContent?.includes('行程'))
            if (tab?.ariaSelected === 'true') {
              performance.mark('usable')
              return done()
            }
            if (document.querySelector('[role=heading]')) tab?.click()
            requestAnimationFrame(look)
          }
          look()
        }),
    )
    // The user's events are asked for when the roadbooks have been read; the tracks and photos come beside them.
    await page.waitForFunction(() =>
      performance.getEntriesByType('resource').some(({ name }) => name.endsWith('/api/v1/mobile/events')),
    )
    await page.waitForTimeout(1500)
  })
  const { usable = Number.NaN } = marks
  const isBefore = ({ startMs }: { startMs: number }) => startMs <= usable
  return {
    usableMs: tasks.filter(isBefore).reduce((sum, { workMs }) => sum + workMs, 0),
    longestTaskMs: longestOf(tasks.filter((task) => !isBefore(task))),
  }
}

/** How many roadbooks the app has found on the phone. */
async function knownRoadbooks(page: Page, url: string): Promise<number> {
  await page.goto(`${url}/data-sync`)
  const rows = page.getByText(/^离线路书 · (?!未下载)/)
  await rows.first().waitFor()
  return rows.count()
}

/** What is on the phone comes in behind the first page, in steps that leave room for a finger. */
measure('start', async () => {
  const files = await filesOfFullPhone()
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  // Otherwise each phone would download the roadbooks of its events, and send what waits.
  server.moods.refuse(404, { path: '/roadbook/current' })
  server.moods.refuse(503, { path: /\/(tracks|journeys)/ })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const empty = await preparePhone(browser, server, {})
  const roadbooks = Object.entries(files).filter(([path]) => path.startsWith('ranvik-roadbooks'))
  const withRoadbooks = await preparePhone(browser, server, Object.fromEntries(roadbooks))
  const full = await preparePhone(browser, server, files)
  const starts: Record<'empty' | 'withRoadbooks' | 'full', Start[]> = { empty: [], withRoadbooks: [], full: [] }
  // In turns, and the least disturbed one of each: what else the machine does must not decide.
  for (let round = 0; round < STARTS; round += 1) {
    starts.empty.push(await start(empty, server.url))
    starts.withRoadbooks.push(await start(withRoadbooks, server.url))
    starts.full.push(await start(full, server.url))
  }
  const known = await knownRoadbooks(withRoadbooks, server.url)
  await browser.close()
  await server.close()
  const least = (of: Start[], figure: keyof Start) => Math.min(...of.map((one) => one[figure]))
  const [usableFull, usableEmpty] = [least(starts.full, 'usableMs'), least(starts.empty, 'usableMs')]
  const longest = SLOWER * least(starts.withRoadbooks, 'longestTaskMs')
  return [
    {
      name: 'Processor time until a full phone can be used, against an empty one',
      value: `${(usableFull / usableEmpty).toFixed(2)} times (${Math.round(usableFull)} and ${Math.round(usableEmpty)} ms)`,
      limit: `${TIMES_THE_EMPTY_ONE} times`,
      ok: usableFull / usableEmpty <= TIMES_THE_EMPTY_ONE,
    },
    {
      name: `Longest task while ${ROADBOOKS} roadbooks come in behind the first page, on a processor ${SLOWER} times slower`,
      value: `${Math.round(longest)} ms`,
      limit: `${LONGEST_TASK_MS} ms`,
      ok: longest <= LONGEST_TASK_MS,
    },
    { name: 'Roadbooks that came in', value: String(known), limit: String(ROADBOOKS), ok: known === ROADBOOKS },
  ]
})
