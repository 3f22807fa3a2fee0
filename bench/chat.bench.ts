import { chromium, type Page } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { openTab, press, signIn } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'

const GROUP = '@TGS#event-yadan'
const FEW = 50
const MANY = 2000
const OPENINGS = 9
/** The browser has to know the page's code before two groups can be compared. */
const WARM_UP = 8
const RATIO_LIMIT = 1.3
const TASK_LIMIT_MS = 50
const TURNS_OF_THE_WHEEL = 120

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1] ?? Number.NaN

/** From the tap on the group to its newest message, in the page's own time. */
const open = (page: Page, newest: string) =>
  page.evaluate(
    (text) =>
      new Promise<number>((resolve) => {
        const row = [...document.querySelectorAll('button, [role=button]')].find((one) =>
          one.textContent?.includes('进行中') ? false : one.textContent?.includes('活动群 ·'),
        )
        const start = performance.now()
        const look = () =>
          [...document.querySelectorAll('[data-testid=message]')].some((one) => one.textContent?.includes(text))
            ? resolve(performance.now() - start)
            : requestAnimationFrame(look)
        ;(row as HTMLElement).click()
        look()
      }),
    newest,
  )

/** How a busy group feels: it opens as a quiet one does, and scrolls after a long day of messages. */
measure('chat', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  const fill = (upTo: number) => {
    const { chat } = server.state
    for (let i = chat.messagesOf(GROUP).length; i < upTo; i += 1) {
      chat.say({ groupId: GROUP, from: `event-yadan-driver-${i % 20}`, text: `第 ${i + 1} 条：风口那段注意降速` })
    }
  }
  fill(FEW)
  await page.goto(server.url)
  await press(page, '同意')
  await openTab(page, '我的')
  await signIn(page, '13800000001')
  await openTab(page, '消息')

  const openings = async (count: number) => {
    fill(count)
    const times: number[] = []
    for (let i = 0; i < WARM_UP + OPENINGS; i += 1) {
      await page.getByText(`第 ${count} 条`).waitFor()
      times.push(await open(page, `第 ${count} 条`))
      await press(page, '返回')
    }
    return median(times.slice(WARM_UP))
  }
  const few = await openings(FEW)
  const many = await openings(MANY)

  await page.getByText(`第 ${MANY} 条`).click()
  await page.getByPlaceholder('说点什么…').waitFor()
  for (let received = 100; received <= MANY; received += 100) {
    fill(MANY + received)
    await page.waitForTimeout(50)
  }
  await page
    .getByText(`第 ${2 * MANY} 条`)
    .last()
    .waitFor()
  await page.waitForTimeout(2000)
  await page.evaluate(() => {
    const seen = { longest: 0 }
    Object.assign(window, { seen })
    new PerformanceObserver((list) => {
      for (const task of list.getEntries()) seen.longest = Math.max(seen.longest, task.duration)
    }).observe({ type: 'longtask' })
  })
  await page.mouse.move(195, 400)
  for (let i = 0; i < TURNS_OF_THE_WHEEL; i += 1) {
    await page.mouse.wheel(0, -240)
    await page.waitForTimeout(30)
  }
  const longest = await page.evaluate('seen.longest').then(Number)
  const top = await page.locator('[data-testid=message]').last().textContent()
  const scrolled = 2 * MANY - Number(/第 (\d+) 条/.exec(top ?? '')?.[1] ?? 2 * MANY)
  await browser.close()
  await server.close()

  const ratio = many / few
  return [
    {
      name: `Opening a group of ${MANY} messages, against one of ${FEW}`,
      value: `${ratio.toFixed(2)} times (${many.toFixed(0)} and ${few.toFixed(0)} ms)`,
      limit: `${RATIO_LIMIT} times`,
      ok: ratio <= RATIO_LIMIT,
    },
    {
      name: `Scrolling after ${MANY} more came in, longest task`,
      // The browser reports none below 50 ms.
      value: longest === 0 ? 'below 50 ms' : `${Math.round(longest)} ms`,
      limit: `${TASK_LIMIT_MS} ms`,
      ok: longest <= TASK_LIMIT_MS,
    },
    { name: 'Messages that it scrolled past', value: String(scrolled), limit: 'at least 100', ok: scrolled >= 100 },
  ]
})
