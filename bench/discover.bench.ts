/*
 * Measures the longest stretch of main-thread work in the built web app while the discover tab
 * scrolls, while a search is typed and while its results scroll. Both list answers are intercepted
 * and lengthened, which has to be arranged before the first goto. Each action then runs inside its
 * own browser trace, one after another on the same page, and the figures are built once browser
 * and server are closed.
 */
import { chromium, type Page } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'

const RECORDS = 500
const LIMIT_MS = 50

/** Makes a list of the catalogue long: its own records again and again, each under a name of its own. */
async function lengthen(page: Page, path: string, list: string, id: string): Promise<void> {
  await page.route(`**${path}`, async (route) => {
    const response = await route.fetch()
    const { [list]: records } = (await response.json()) as Record<string, Record<string, unknown>[]>
    const many = Array.from({ length: RECORDS }, (_, index) => {
      // The index wraps round the records: with 3 of them, index 4 copies record 1, ends its id in
      // -4 and calls it 第 5 场. The ending keeps the ids distinct.
      const record = records?.[index % records.length]
      return { ...record, [id]: `${record?.[id]}-${index}`, name: `${record?.name} 第 ${index + 1} 场` }
    })
    // Status and headers come from the real answer, but the body holds the list alone.
    await route.fulfill({ response, json: { [list]: many } })
  })
}

interface TraceEvent {
  name: string
  pid: number
  tid: number
  /** The processor's time in microseconds: another program's share of the machine doesn't count. */
  tdur?: number
  args: { name?: string }
}

/** The longest that the page's own thread worked at a stretch meanwhile. */
async function longestTask(page: Page, meanwhile: () => Promise<void>): Promise<number> {
  const browser = page.context().browser()
  await browser?.startTracing(page, { categories: ['toplevel'] })
  await meanwhile()
  // Work that the last step set off still falls into the trace.
  await page.waitForTimeout(500)
  const { traceEvents } = JSON.parse(String(await browser?.stopTracing())) as { traceEvents: TraceEvent[] }
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`
  const threads = traceEvents.filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
  // The trace covers several processes, so a thread is known by its process and thread number
  // together.
  const own = new Set(threads.map(threadOf))
  const tasks = traceEvents.filter((event) => event.name.endsWith('RunTask') && own.has(threadOf(event)))
  // Math.max of nothing is -Infinity, which would pass any limit.
  if (tasks.length === 0) throw new Error('the browser told nothing of its tasks')
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000
}

async function scrollThrough(page: Page): Promise<void> {
  await page.mouse.move(195, 500)
  // 60 turns of 400 px are 24,000 px, over at least three seconds.
  for (let step = 0; step < 60; step += 1) {
    await page.mouse.wheel(0, 400)
    await page.waitForTimeout(50)
  }
}

/** A full catalogue under a thumb. */
measure('discover tab', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await lengthen(page, '/public-events', 'events', 'event_id')
  await lengthen(page, '/public/activities', 'activities', 'id')
  await page.goto(server.url)
  await press(page, '同意')
  await page
    .getByRole('button', { name: /第 1 场/ })
    .first()
    .waitFor()
  // Lets the work of loading end first, or it would count as scrolling.
  await page.waitForTimeout(3000)
  const scrolling = await longestTask(page, () => scrollThrough(page))

  await page.goto(`${server.url}/discover-search`)
  // The 1000 is both lists together, 2 × RECORDS, and has to change with it.
  await page.getByText('1000 个结果').waitFor()
  await page.waitForTimeout(2000)
  const typing = await longestTask(page, () =>
    page.getByRole('textbox').pressSequentially('敦煌 第 12', { delay: 120 }),
  )
  const listing = await longestTask(page, () => scrollThrough(page))
  await browser.close()
  await server.close()

  const figure = (name: string, ms: number) => ({
    name: `${RECORDS} events and ${RECORDS} activities, longest task while ${name}`,
    value: `${Math.round(ms)} ms`,
    limit: `${LIMIT_MS} ms`,
    ok: ms <= LIMIT_MS,
  })
  return [
    figure('scrolling the discover tab', scrolling),
    figure('typing in the search', typing),
    figure('scrolling what was found', listing),
  ]
})
