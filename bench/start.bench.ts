import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Browser, chromium, type Page } from 'playwright-core'
import { fetchCurrentStageRoadbook } from '@/events/roadbook/roadbookApi'
import { saveDownloadedRoadbook } from '@/events/roadbook/roadbookCache'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { type DevServer, startDevServer } from '../dev-server/server'
import { openTab, press, signIn } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { devServer } from '../test/devServer'
import { documentFolder } from '../test/platform/files'
import { measure } from './figure'

const ROADBOOKS = 10
const BOXES = 400
const STARTS = 15
/** A phone's processor against that of a desk. */
const SLOWER = 4
const USER = 'user-linyuan'

/** The long stage ten times, stored as the app stores what it has downloaded. */
async function storeRoadbooks(): Promise<Record<string, string>> {
  const { accounts } = devServer().state
  const token = accounts.issueTokens(accounts.byId(USER) as never).access_token
  const long = await fetchCurrentStageRoadbook(token, 'event-yadan', 'stage-yadan-4')
  for (let number = 1; number <= ROADBOOKS; number += 1) {
    const stage = { ...long.stage, id: `stage-${number}` } as RoadbookDocument['stage']
    const { items } = await saveDownloadedRoadbook({ ...long, stage }, USER)
    if (items.length !== BOXES) throw new Error(`The long stage has ${items.length} boxes.`)
  }
  const names = await readdir(documentFolder, { recursive: true })
  const texts = names.filter((name) => name.startsWith('ranvik-roadbooks') && /\.(json|txt)$/.test(name))
  return Object.fromEntries(
    await Promise.all(texts.map(async (name) => [name, await readFile(join(documentFolder, name), 'utf8')])),
  )
}

/** A phone whose user is signed in, with these files among those of the app. */
async function preparePhone(browser: Browser, server: DevServer, files: Record<string, string>): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(server.url)
  await press(page, '同意')
  await openTab(page, '我的')
  await signIn(page, '13800000001')
  // Away from the app, which would go on writing.
  await page.goto(`${server.url}/healthz`)
  await page.evaluate(
    (files) =>
      new Promise<void>((done, failed) => {
        const request = indexedDB.open('ranvik')
        request.onsuccess = () => {
          const transaction = request.result.transaction('files', 'readwrite')
          for (const [path, text] of Object.entries(files)) transaction.objectStore('files').put(text, path)
          transaction.oncomplete = () => done()
          transaction.onabort = () => failed(transaction.error)
        }
      }),
    files,
  )
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  return page
}

interface Start {
  usableMs: number
  /** After that, until the roadbooks are there. The browser reports none below 50 ms. */
  longestTaskMs: number
}

/** Opens the app anew and presses a tab as soon as the first page stands there. */
async function start(page: Page, url: string): Promise<Start> {
  await page.goto(url, { waitUntil: 'commit' })
  const usableMs = await page.evaluate(
    () =>
      new Promise<number>((done) => {
        const look = () => {
          const headings = [...document.querySelectorAll('[role=heading]')]
          const tabs = [...document.querySelectorAll<HTMLElement>('[role=tab]')]
          const tab = tabs.find(({ textContent }) => textContent?.includes('行程'))
          if (tab?.ariaSelected === 'true') return done(performance.now())
          if (headings.some(({ textContent }) => textContent === '发现')) tab?.click()
          requestAnimationFrame(look)
        }
        look()
      }),
  )
  // The user's events are asked for when all that is stored has been read.
  await page.waitForFunction(() =>
    performance.getEntriesByType('resource').some(({ name }) => name.endsWith('/api/v1/mobile/events')),
  )
  const longestTaskMs = await page.evaluate(
    (usableMs) =>
      new Promise<number>((done) => {
        let longest = 0
        new PerformanceObserver((list) => {
          for (const task of list.getEntries())
            if (task.startTime > usableMs) longest = Math.max(longest, task.duration)
        }).observe({ type: 'longtask', buffered: true })
        setTimeout(() => done(longest), 500)
      }),
    usableMs,
  )
  return { usableMs, longestTaskMs }
}

/** How many stages the app knows from its files. */
const knownStages = (page: Page): Promise<number> =>
  page.evaluate(
    (path) =>
      new Promise((done) => {
        indexedDB.open('ranvik').onsuccess = ({ target }) => {
          const files = (target as IDBOpenDBRequest).result.transaction('files').objectStore('files')
          files.get(path).onsuccess = ({ target }) => {
            const { stageTasksByEvent } = JSON.parse((target as IDBRequest<string>).result)
            done(Object.values(stageTasksByEvent).flat().length)
          }
        }
      }),
    `ranvik-workbench-${USER}.json`,
  )

const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? Number.NaN

/** Roadbooks on the phone come in behind the first page, in steps that leave room for a finger. */
measure('roadbooks', async () => {
  const files = await storeRoadbooks()
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  // Otherwise each phone would download the roadbooks of its events.
  server.moods.refuse(404, { path: '/roadbook/current' })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const without = await preparePhone(browser, server, {})
  const withTen = await preparePhone(browser, server, files)
  const starts: { without: Start[]; withTen: Start[] } = { without: [], withTen: [] }
  for (let round = 0; round < STARTS; round += 1) {
    starts.without.push(await start(without, server.url))
    starts.withTen.push(await start(withTen, server.url))
  }
  const known = await knownStages(withTen)
  await browser.close()
  await server.close()
  const usable = (of: Start[]) => median(of.map(({ usableMs }) => usableMs))
  const ratio = usable(starts.withTen) / usable(starts.without)
  const longest = median(starts.withTen.map(({ longestTaskMs }) => longestTaskMs))
  return [
    {
      name: `First page usable with ${ROADBOOKS} roadbooks of ${BOXES} boxes, against none`,
      value: `${ratio.toFixed(2)} times`,
      limit: '1.2 times',
      ok: ratio <= 1.2,
    },
    {
      name: 'Longest task of a start while they come in behind it',
      value: longest === 0 ? 'below 50 ms' : `${Math.round(longest)} ms`,
      limit: '100 ms',
      ok: longest <= 100,
    },
    { name: 'Roadbooks that came in', value: String(known), limit: String(ROADBOOKS), ok: known === ROADBOOKS },
  ]
})
