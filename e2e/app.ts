import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach } from 'vitest'
import { type DevServer, startDevServer } from '../dev-server/server'
import { findBrowser, root } from '../scripts/setup.mjs'
import { moveClock, untilHour } from './clock'
import { openTab, press } from './steps'

export * from './steps'

// What every journey stands on: the built app in a real browser, with a local server of its own.

/** How long a journey waits for what has to come: long enough for a machine that is busy with other things. */
const PATIENCE_MS = 60_000

const webRoot = `${root}build/web`

let browser: Browser
export let server: DevServer

beforeAll(async () => {
  server = await startDevServer({ port: 0, webRoot })
  // With a camera of its own, which shows a moving test picture.
  browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  })
})

afterAll(async () => {
  await browser?.close()
  await server?.close()
})

/** The next one has the same address, and knows nothing of what was. */
export async function restartServer(): Promise<void> {
  const port = Number(new URL(server.url).port)
  await server.close()
  server = await startDevServer({ port, webRoot })
}

const open = new Set<BrowserContext>()

let setClockRight = () => {}

/** It is this hour in Beijing for the journey and its server, and for pages whose clock the journey installs afterwards. */
export function setHour(hour: number): void {
  setClockRight = moveClock(globalThis, untilHour(hour))
  server.state.reset()
}

beforeEach(() => {
  server.moods.calm()
  server.state.reset()
})

/** A failed journey leaves a picture of each page as it stood, see the path in the output. */
afterEach(async ({ task }) => {
  let pictures = 0
  for (const context of open) {
    if (task.result?.state === 'fail') {
      for (const page of context.pages()) {
        pictures += 1
        const path = `${root}build/journeys/${task.name.replace(/\W+/g, '-')}-${pictures}.png`
        await page.screenshot({ path }).then(
          () => console.log(`Screenshot: ${path}`),
          () => {},
        )
      }
    }
    await context.close()
  }
  open.clear()
  setClockRight()
  setClockRight = () => {}
  server.state.checkMistakes()
})

/** A phone of its own, with its own storage. What goes wrong inside the page fails the journey. */
export async function newPhone(options: { dark?: boolean } = {}): Promise<BrowserContext> {
  const phone = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    colorScheme: options.dark ? 'dark' : 'light',
  })
  return watched(phone)
}

/** The desk of the local server, where the app drives along the demo stage. */
export const newDesk = async (options: { timezoneId?: string } = {}): Promise<BrowserContext> =>
  watched(await browser.newContext({ viewport: { width: 1280, height: 900 }, locale: 'zh-CN', ...options }))

/** The same in a browser of its own, whose storage in that folder outlasts its end, as a phone's does. */
export const launchDesk = async (storage: string): Promise<BrowserContext> =>
  watched(
    await chromium.launchPersistentContext(storage, {
      executablePath: findBrowser(),
      viewport: { width: 1280, height: 900 },
      locale: 'zh-CN',
    }),
  )

/** Ends a browser that was launched on its own, without a word to anything that runs in it. */
export async function crash(context: BrowserContext): Promise<void> {
  const session = await context.browser()?.newBrowserCDPSession()
  const { processInfo } = (await session?.send('SystemInfo.getProcessInfo')) ?? { processInfo: [] }
  const main = processInfo.find(({ type }) => type === 'browser')
  if (!main) throw new Error('The browser has no process')
  const isGone = new Promise((gone) => context.once('close', gone))
  process.kill(main.id, 'SIGKILL')
  await isGone
}

function watched(context: BrowserContext): BrowserContext {
  open.add(context)
  context.once('close', () => open.delete(context))
  context.setDefaultTimeout(PATIENCE_MS)
  context.on('weberror', (error) => {
    throw error.error()
  })
  return context
}

export async function openApp(phone: BrowserContext, path = '/'): Promise<Page> {
  const page = await phone.newPage()
  await page.goto(server.url + path)
  return page
}

/** A new phone on the profile tab, where nobody is signed in yet. */
export async function openProfile(): Promise<Page> {
  const page = await openApp(await newPhone())
  await press(page, '同意')
  await openTab(page, '我的')
  return page
}
