/*
 * Measures the processor time that a key costs in three crowded places: a group chat, a long story
 * and the last step of contributing a route. The server runs in this same process, so the crowd is
 * made by changing its state directly, partly before the app is opened and partly while it runs.
 * The three share one signed-in page and follow one another. Each hands its field to the same
 * typing routine, which gives the figure.
 */
import { chromium, type Locator, type Page } from 'playwright-core'
import { startDevServer } from '../dev-server/server'
import { beginSignedIn, openTab, press } from '../e2e/steps'
import { findBrowser, root } from '../scripts/setup.mjs'
import { type Figure, measure } from './figure'
import { tasksDuring } from './pageWork'

const BLOCKS = 52
const POINTS = 30_000
const MESSAGES = 300
const KEYS = 10
const PASSES = 3
/** Of a cheap phone, against the machine that measures. */
const SLOWER = 6
const LIMIT_MS = 60

/** What a key costs on a slow phone, with the drawing that follows it. */
async function typeInto(page: Page, name: string, field: Locator): Promise<Figure> {
  // With the cursor at the end, new characters follow the text that is there. The field keeps
  // them, so each pass begins with ten more than the one before.
  await field.focus()
  await page.keyboard.press('End')
  const times: number[] = []
  for (let pass = 0; pass < PASSES; pass += 1) {
    const { tasks } = await tasksDuring(page, async () => {
      for (let key = 0; key < KEYS; key += 1) {
        // Puts the character in as input without key events, as text from an input method would
        // arrive.
        await page.keyboard.insertText('路')
        // Leaves time for the drawing to fall within the measured span, and keeps keys from being
        // handled together.
        await page.waitForTimeout(100)
      }
    })
    // An average over the keys, not the worst one: tasks of 80 ms in a pass give 6 * 80 / 10 = 48
    // ms a key.
    times.push((SLOWER * tasks.reduce((sum, { workMs }) => sum + workMs, 0)) / KEYS)
    // Lets work that follows the last key run out before the next pass is measured.
    await page.waitForTimeout(1000)
  }
  const calmest = Math.min(...times)
  return {
    name: `A key ${name}, on a processor ${SLOWER} times slower`,
    value: `${Math.round(calmest)} ms`,
    limit: `${LIMIT_MS} ms`,
    ok: calmest <= LIMIT_MS,
  }
}

measure('typing', async () => {
  const server = await startDevServer({ port: 0, webRoot: `${root}build/web` })
  const browser = await chromium.launch({ executablePath: findBrowser() })
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  const { chat, stories, results, tracks } = server.state

  const long = { userId: 'user-linyuan', eventId: 'event-yadan', deviceId: 'd', sourceMode: 'phone', title: '穿越' }
  const track = tracks.create({ ...long, id: 'long', stageId: null, roadbookVersionId: null, continuesTrackId: null })
  track.finished = true
  // One point a second, ending a second before now: 30,000 points reach back 8 hours and 20
  // minutes. The sequence numbers begin at 1.
  track.points = Array.from({ length: POINTS }, (_, i) => ({
    sequence_no: i + 1,
    device_time: Date.now() - (POINTS - i) * 1000,
    lat: 40 + i / 1e5,
    lng: 94 + Math.sin(i / 500) / 10,
    provider: 'gps',
    source: 'phone',
  }))
  stories.writingMs = 0
  results.release('stage-yadan-1', 'final')

  await page.goto(server.url)
  await beginSignedIn(page)
  await openTab(page, '消息')
  await page.getByRole('button', { name: '雅丹魔鬼城' }).click()
  const input = page.getByPlaceholder('说点什么…')
  await input.waitFor()
  // The group is already open, so the messages come in one by one on a living page. Waiting for
  // the last of them keeps their arrival out of the figure.
  for (let i = 1; i <= MESSAGES; i += 1) {
    chat.say({ groupId: '@TGS#event-yadan', from: 'event-yadan-driver-1', text: `第 ${i} 条` })
  }
  await page
    .getByTestId('message')
    .filter({ hasText: `第 ${MESSAGES} 条` })
    .waitFor()
  const inChat = await typeInto(page, `in a group where ${MESSAGES} messages have come in`, input)

  await page.goto(`${server.url}/story-compose?eventId=event-yadan`)
  await press(page, '开始写')
  await page.getByRole('button', { name: '编辑', exact: true }).waitFor()
  // The server's own story, which exists once the app has begun one; the steps above must come
  // first.
  const [story] = stories.list()
  const paragraph = story?.blocks.findLast(({ type }) => type === 'paragraph')
  if (!story || !paragraph) throw new Error('There is no story to write in')
  // Fills up to 52 blocks: a story of 12 gets 40 copies of its last paragraph, each with an id of
  // its own. They go in before that paragraph.
  const added = Array.from({ length: BLOCKS - story.blocks.length }, (_, i) => ({ ...paragraph, id: `long-${i}` }))
  story.blocks.splice(story.blocks.indexOf(paragraph), 0, ...added)
  // The blocks were added behind the app's back, so the page has to load the story again.
  await page.reload()
  await press(page, '编辑')
  // Counted from 0, so this is the 21st paragraph, with many blocks before and after it.
  const inStory = await typeInto(page, `in a story of ${BLOCKS} blocks`, page.getByLabel('段落').nth(20))

  await page.goto(`${server.url}/route-contribute-edit`)
  await page.getByRole('radio', { name: /用我走过的一段旅程/ }).click()
  // Chooses the long track by its title; its points are what makes the last step heavy. The fields
  // and presses below lead through the steps in between.
  await page.getByRole('radio', { name: /穿越/ }).click()
  await press(page, '下一步：基本信息')
  await page.getByRole('radio', { name: /旅游探索/ }).click()
  await page.getByRole('textbox', { name: '名称' }).fill('穿越')
  await press(page, '越野车')
  await press(page, '下一步：为什么推荐')
  await page.getByRole('textbox', { name: '一句话卖点' }).fill('一小时看完')
  await page.getByRole('textbox', { name: '亮点 1' }).fill('傍晚逆光最好')
  await press(page, '下一步：照片')
  await press(page, '下一步：确认提交')
  const inWizard = await typeInto(
    page,
    `in the last step of a route of ${POINTS} points`,
    page.getByRole('textbox', { name: '署名' }),
  )
  await browser.close()
  await server.close()
  return [inChat, inStory, inWizard]
})
