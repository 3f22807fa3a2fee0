/*
 * Compares the work of opening a chat group of 2000 messages with that of opening one of 50, then
 * checks that scrolling stays smooth after 2000 more have arrived in the open group. The messages
 * are written straight into the state of the local server and carry running numbers. These numbers
 * tell when a group has finished opening and how far the scrolling got.
 */
import { chromium, type Page } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, openTab, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { measure } from './figure'
import { longestOf, tasksDuring } from './pageWork'

const BUSY = { groupId: '@TGS#event-yadan', event: '雅丹魔鬼城', speaker: 'event-yadan-driver-1', messages: 2000 }
const QUIET = { groupId: '@TGS#event-qilian', event: '祁连山高原', speaker: 'event-qilian-driver-1', messages: 50 }
const OPENINGS = 10
const RATIO_LIMIT = 1.3
const RECEIVED = 2000
const TASK_LIMIT_MS = 50
const PASSES = 6
const TURNS_OF_THE_WHEEL = 40

/** From the tap on a group to its newest message. */
const open = (page: Page, { event, messages }: typeof BUSY) =>
  page.evaluate(
    ([name, newest]) =>
      new Promise<void>((resolve) => {
        const rows = [...document.querySelectorAll<HTMLElement>('button, [role=button]')]
        rows.findLast((row) => row.textContent?.startsWith(name))?.click()
        // Looks again at each frame until the newest message is in the document. The text in front
        // of the number keeps it whole: "第 50 条" isn't found in "第 150 条".
        const look = () =>
          [...document.querySelectorAll('[data-testid=message]')].some((one) => one.textContent?.includes(newest))
            ? resolve()
            : requestAnimationFrame(look)
        look()
      }),
    [event, `第 ${messages} 条`] as const,
  )

/** What opening it asks of the page, in ms of processor time: frames and answers come late on a busy machine. */
async function workOfOpening(page: Page, group: typeof BUSY): Promise<number> {
  const { tasks } = await tasksDuring(page, () => open(page, group))
  return tasks.reduce((sum, { workMs }) => sum + workMs, 0)
}

/** The longest task while the wheel turns, in ms. */
async function scrollUp(page: Page): Promise<number> {
  const { tasks } = await tasksDuring(page, async () => {
    for (let i = 0; i < TURNS_OF_THE_WHEEL; i += 1) {
      await page.mouse.wheel(0, -240)
      await page.waitForTimeout(30)
    }
  })
  return longestOf(tasks)
}

/** How a busy group feels: it opens as a quiet one does, and scrolls after a long day of messages. */
measure('chat', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  const fill = ({ groupId, speaker }: typeof BUSY, upTo: number) => {
    const { chat } = server.state
    // `upTo` is the total that the group shall reach, not a number to add. With 2000 messages
    // there, a call with 2100 writes numbers 2001 to 2100, and a second such call writes nothing.
    // The number in the text is thus the message's place in the group.
    for (let i = chat.messagesOf(groupId).length; i < upTo; i += 1) {
      chat.say({ groupId, from: speaker, text: `第 ${i + 1} 条：风口那段注意降速` })
    }
  }
  server.state.groups.create('event-qilian')
  for (const group of [BUSY, QUIET]) fill(group, group.messages)
  await page.goto(server.url)
  await beginSignedIn(page, '13800000009')
  await openTab(page, '消息')
  await page.getByText('第 2000 条').waitFor()

  // In turns, and the quickest of each: what else the machine does must not decide.
  const quickest = new Map([BUSY, QUIET].map((group) => [group, Number.POSITIVE_INFINITY]))
  for (let i = 0; i < OPENINGS; i += 1) {
    // Setting a key that the Map already has keeps its place, so the loop visits each group once a
    // round, and the values still come out as busy, then quiet.
    for (const [group, time] of quickest) {
      quickest.set(group, Math.min(time, await workOfOpening(page, group)))
      await press(page, '返回')
      await page.waitForTimeout(200)
    }
  }
  const [busy = 0, quiet = 0] = quickest.values()

  await open(page, BUSY)
  // Twenty batches of 100 arrive with short pauses while the group is open, so the page has to
  // take them in as live messages instead of loading them on opening.
  for (let received = 100; received <= RECEIVED; received += 100) {
    fill(BUSY, BUSY.messages + received)
    await page.waitForTimeout(50)
  }
  const all = BUSY.messages + RECEIVED
  await page.getByText(`第 ${all} 条`).last().waitFor()
  await page.waitForTimeout(1000)
  // The wheel acts on what lies under the pointer, so it must rest on the messages before the
  // first pass.
  await page.mouse.move(195, 400)
  const longest: number[] = []
  // The passes follow on from each other: each goes on upwards from where the last one stopped.
  for (let pass = 0; pass < PASSES; pass += 1) longest.push(await scrollUp(page))
  const top = await page.locator('[data-testid=message]').last().textContent()
  // If the text reads number 3600, 4000 - 3600 = 400 messages were passed. Without a readable
  // number the result is 0, which fails the last figure, so a list that never moved can't pass as
  // a smooth one.
  const scrolled = all - Number(/第 (\d+) 条/.exec(top ?? '')?.[1] ?? all)
  await browser.close()
  await server.close()

  const calmest = Math.min(...longest)
  return [
    {
      name: `Opening a group of ${BUSY.messages} messages, against one of ${QUIET.messages}`,
      value: `${(busy / quiet).toFixed(2)} times (${busy.toFixed(0)} and ${quiet.toFixed(0)} ms)`,
      limit: `${RATIO_LIMIT} times`,
      ok: busy / quiet <= RATIO_LIMIT,
    },
    {
      name: `Scrolling after ${RECEIVED} more came in, longest task in the calmest of ${PASSES} passes`,
      value: `${Math.round(calmest)} ms`,
      limit: `${TASK_LIMIT_MS} ms`,
      ok: calmest <= TASK_LIMIT_MS,
    },
    { name: 'Messages that it scrolled past', value: String(scrolled), limit: 'at least 300', ok: scrolled >= 300 },
  ]
})
