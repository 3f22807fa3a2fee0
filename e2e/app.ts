import { fileURLToPath } from 'node:url'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { type DevServer, startDevServer } from '../dev-server/server'
import { findBrowser } from '../scripts/setup.mjs'

// What every journey stands on: the built app in a real browser at phone size, with a local server of its own.

const webRoot = fileURLToPath(new URL('../build/web', import.meta.url))

let browser: Browser
export let server: DevServer

beforeAll(async () => {
  server = await startDevServer({ port: 0, webRoot })
  browser = await chromium.launch({ executablePath: findBrowser() })
})

afterAll(async () => {
  await browser?.close()
  await server?.close()
})

/** A phone of its own: storage, permissions, size. What the page reports as an error fails the journey. */
export async function newPhone(options: { dark?: boolean; location?: boolean } = {}): Promise<BrowserContext> {
  const phone = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    colorScheme: options.dark ? 'dark' : 'light',
    permissions: options.location ? ['geolocation'] : [],
  })
  phone.setDefaultTimeout(15_000)
  phone.on('weberror', (error) => {
    throw error.error()
  })
  return phone
}

export async function openApp(phone: BrowserContext, path = '/'): Promise<Page> {
  const page = await phone.newPage()
  await page.goto(server.url + path)
  return page
}

/** First start, agreed. */
export async function openAgreed(phone: BrowserContext, path = '/'): Promise<Page> {
  const page = await openApp(phone, path)
  await page.getByText('同意', { exact: true }).click()
  return page
}
