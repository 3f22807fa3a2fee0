import { chromium } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, openTab, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'

const WATCHED_MS = 20_000
const TABS = ['discover', 'trips', 'messages', 'profile']

/** What React tells its developer tools of, also in a release. */
interface Fiber {
  /** The first bit: its component was called in the last commit that changed it. */
  flags: number
  tag: number
  memoizedProps: { route?: { name?: string } } | null
  alternate: Fiber | null
  child: Fiber | null
  sibling: Fiber | null
}

/** Runs in the page, before the app: counts the components that are called, by the tab in which they stand. */
function countRenders(tabs: string[]): void {
  const renders: Record<string, number> = {}
  const visit = (fiber: Fiber, before: Fiber | null, tab: string | null) => {
    const name = fiber.memoizedProps?.route?.name ?? ''
    const within = tabs.includes(name) ? name : tab
    // Functions and classes, plain, forwarded or remembered.
    const isComponent = [0, 1, 11, 14, 15].includes(fiber.tag)
    if (within && before && isComponent && fiber.flags & 1) renders[within] = (renders[within] ?? 0) + 1
    // The same child: nothing below was drawn again.
    if (before && fiber.child === before.child) return
    for (let child = fiber.child; child; child = child.sibling) visit(child, child.alternate, within)
  }
  Object.assign(window, {
    renders,
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberUnmount() {},
      onCommitFiberRoot: (_: number, { current }: { current: Fiber }) => visit(current, current.alternate, null),
    },
  })
}

/** All tabs have been opened and lie behind the roadbook of a stage that is driven. */
measure('behind other pages', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 1280, height: 900 } })
  await page.addInitScript(countRenders, TABS)
  await page.goto(`${server.url}/desk`)
  const app = page.frameLocator('#app')
  await beginSignedIn(app)
  for (const tab of ['行程', '消息', '发现', '我的']) {
    await openTab(app, tab)
    await page.waitForTimeout(1500)
  }
  const frame = page.frames().find((one) => one !== page.mainFrame())
  const renders = () =>
    frame?.evaluate(() => ({ ...(window as unknown as { renders: Record<string, number> }).renders }))
  const inFront = await renders()
  await page.evaluate('ranvikDesk.beginStage()')
  await press(app, '好的，去授权')
  await app.getByLabel('大里程').waitFor({ timeout: 60_000 })
  await page.evaluate('ranvikDesk.start()')
  await page.waitForTimeout(5000)

  const before = await renders()
  await page.waitForTimeout(WATCHED_MS)
  const after = await renders()
  const driven = Number(await app.getByLabel('大里程').textContent())
  await browser.close()
  await server.close()
  const counts = TABS.map((tab) => (after?.[tab] ?? 0) - (before?.[tab] ?? 0))
  const all = counts.reduce((sum, count) => sum + count, 0)
  const areSeen = TABS.every((tab) => (inFront?.[tab] ?? 0) > 0)
  return [
    {
      name: `Components drawn in the tabs behind roadbook mode in ${WATCHED_MS / 1000} s of driving`,
      value: `${all} (${TABS.map((tab, index) => `${tab} ${counts[index]}`).join(', ')})`,
      limit: '0',
      ok: all === 0,
    },
    { name: 'Each of them was drawn while it was in front', value: areSeen ? 'yes' : 'no', limit: 'yes', ok: areSeen },
    { name: 'Driven meanwhile', value: `${driven} km`, limit: 'more than 0', ok: driven > 0 },
  ]
})
