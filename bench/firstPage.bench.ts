import { readdirSync, statSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { chromium } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'

const LIMIT_KB = 520
const ANDROID_LIMIT_MB = 8
/** Routes that the first page is made of; the code of any other one, or what others share, has no place in it. */
const FIRST_PAGE = /\/(entry|__expo-metro-runtime|_layout|index|discover)-\w+\.js$/

/** A text that only the chat service's own client library holds. */
const OF_THE_CHAT_LIBRARY = 'sdkStateNotReady'

/** The code that the phone loads at each start, as the package holds it: bytecode, not compressed. */
measure('Android bundle', async () => {
  const folder = `${root}build/android/_expo/static/js/android`
  const mb = readdirSync(folder).reduce((sum, name) => sum + statSync(`${folder}/${name}`).size, 0) / 1e6
  const limit = `${ANDROID_LIMIT_MB} MB`
  return [
    { name: 'Android bundle, bytecode', value: `${mb.toFixed(2)} MB`, limit, ok: mb > 1 && mb <= ANDROID_LIMIT_MB },
  ]
})

/** What the browser loads until the discover tab stands there. */
measure('first page', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/release-web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage()
  const scripts: { url: string; size: Promise<number>; hasChat: Promise<boolean> }[] = []
  page.on('response', (response) => {
    if (response.url().endsWith('.js')) {
      const body = response.body()
      scripts.push({
        url: response.url(),
        size: body.then((bytes) => gzipSync(bytes).length),
        hasChat: body.then((bytes) => bytes.includes(OF_THE_CHAT_LIBRARY)),
      })
    }
  })
  await page.goto(server.url)
  await page.getByRole('button', { name: '同意', exact: true }).click()
  await page.getByRole('tab', { name: '发现' }).waitFor()
  await page.waitForLoadState('networkidle')
  const sizes = await Promise.all(scripts.map((script) => script.size))
  const withChat = (await Promise.all(scripts.map((script) => script.hasChat))).filter(Boolean).length
  await browser.close()
  await server.close()

  const kb = sizes.reduce((sum, size) => sum + size, 0) / 1000
  const others = scripts.map((script) => script.url).filter((url) => !FIRST_PAGE.test(url))
  return [
    { name: 'First page, gzipped scripts', value: `${kb.toFixed(0)} kB`, limit: `${LIMIT_KB} kB`, ok: kb <= LIMIT_KB },
    {
      name: 'Scripts of screens that it does not show',
      value: String(others.length),
      limit: '0',
      ok: others.length === 0,
    },
    { name: 'Scripts with the chat library', value: String(withChat), limit: '0', ok: withChat === 0 },
  ]
})
