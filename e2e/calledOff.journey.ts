import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { StageChange } from '../dev-server/events/catalogue'
import { beginSignedIn, hold, newDesk, press, pressOnDesk, server } from './app'
import { openDesk } from './drive'
import { moveStart, startInGoodTime } from './startTimes'

// The organiser changes the plan while a crew waits for its start, waits in the roadbook already, and is on the way.

const [EVENT, STAGE, WINDOW_STAGE] = ['event-yadan', 'stage-yadan-1', 'stage-yadan-3'] as const
const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

const event = () => {
  const found = server.state.events.get(EVENT)
  if (!found) throw new Error(`No ${EVENT}`)
  return found
}
const change = (one: StageChange) => server.state.events.changeStage(STAGE, one)

interface Decision {
  says: string
  decide: () => void
  takeBack: () => void
  /** Nothing to a car that has left its start. */
  isForStart?: true
}

const DECISIONS: Decision[] = [
  {
    says: '活动已取消',
    decide: () => Object.assign(event(), { status: 'cancelled' }),
    takeBack: () => Object.assign(event(), { status: 'published' }),
  },
  {
    says: '赛段已取消',
    decide: () => change({ status: 'cancelled' }),
    takeBack: () => change({ status: 'published' }),
  },
  {
    says: '组织方已撤下这个赛段',
    decide: () => change({ isWithdrawn: true }),
    takeBack: () => change({ isWithdrawn: false }),
  },
  {
    says: '沙尘暴，暂停发车。',
    decide: () => change({ shutFor: '沙尘暴，暂停发车。' }),
    takeBack: () => change({ shutFor: null }),
    isForStart: true,
  },
  {
    says: '赛段已结束，不能再开赛',
    decide: () => change({ status: 'finished' }),
    takeBack: () => change({ status: 'published' }),
    isForStart: true,
  },
]

/** All starts are put off. */
const MOVED: Decision = {
  says: '距发车',
  decide: () => server.state.events.moveStart(STAGE, Date.now() + 20 * MINUTE_MS),
  takeBack: () => server.state.events.moveStart(STAGE, Date.now() - MINUTE_MS),
  isForStart: true,
}

/** What is in front is asked anew when the network returns; else it would be within a minute. Resolves with the answers. */
async function hear(page: Page): Promise<void> {
  const answers = () => server.state.requestsTo('/stage-tasks').length
  const before = answers()
  await page.evaluate("document.getElementById('app').contentWindow.dispatchEvent(new Event('online'))")
  await expect.poll(answers).toBeGreaterThan(before)
}

interface Driver {
  page: Page
  app: FrameLocator
}

/** A checked phone, on the start page. */
async function checkedAt(metres: number, place = 0): Promise<Driver> {
  const context = await newDesk()
  await context.clock.install()
  const { page, app } = await openDesk(context, [])
  await page.evaluate(`ranvikDesk.restart(), ranvikDesk.place(${metres})`)
  await beginSignedIn(app)
  await page.evaluate("ranvikDesk.openApp('/stage-tasks?tab=stages')")
  await app
    .getByRole('button', { name: /^开始赛事/ })
    .nth(place)
    .click()
  await press(app, '直接开始')
  await press(app, '开始检查')
  await press(app, '好的，去授权')
  return { page, app }
}

const TIME = '\\d{4}-\\d\\d-\\d\\d \\d\\d:\\d\\d:\\d\\d'

/** The driver reads both dates. */
async function putOffByADay({ page, app }: Driver): Promise<void> {
  server.state.events.moveStart(STAGE, Date.now() + DAY_MS)
  await hear(page)
  await app.getByText(new RegExp(`^原 ${TIME} → 现 ${TIME}$`)).waitFor()
  await press(app, '知道了，按新时间计时')
}

test('called off, shut or put off: who waits, who is in the roadbook and who is on the way read what concerns them', async () => {
  startInGoodTime(STAGE)
  const driver = await checkedAt(10)
  const { page, app } = driver
  const goOn = app.getByRole('button', { name: '立即发车' })
  await goOn.waitFor()
  for (const { says, decide, takeBack } of DECISIONS) {
    decide()
    await hear(page)
    await app.getByText(says).last().waitFor()
    expect(await goOn.count()).toBe(0)
    takeBack()
    await hear(page)
    await goOn.waitFor()
  }

  await putOffByADay(driver)

  // Its time comes while the stage is cancelled. Once that is taken back, the stage starts by itself.
  await moveStart(driver, STAGE, 140_000)
  const startsAt = await moveStart(driver, STAGE, 40_000)
  change({ status: 'cancelled' })
  await hear(page)
  await app.getByRole('heading', { name: '赛段已取消' }).waitFor()
  await expect.poll(() => Date.now() > startsAt + 1000).toBe(true)
  change({ status: 'published' })
  await hear(page)
  await app.getByLabel('大里程').waitFor()

  // The car still stands at the line when all starts are put off.
  await moveStart(driver, STAGE, 20 * MINUTE_MS)
  const banner = (text: string | RegExp) => app.getByRole('status').filter({ hasText: text })
  const countdown = banner(/^距发车 \d+ 分钟/)
  await countdown.waitFor()
  for (const { says, decide, takeBack } of DECISIONS) {
    decide()
    await hear(page)
    await banner(says).waitFor()
    expect(await countdown.count()).toBe(0)
    takeBack()
    await hear(page)
    await countdown.waitFor()
  }
  await putOffByADay(driver)
  await banner(/我的发车 \d{4}-/).waitFor()

  // On the way a start is past, wherever the organiser puts it.
  await page.evaluate('ranvikDesk.place(1500)')
  await banner('距发车').waitFor({ state: 'detached' })
  let limit = 50
  for (const { says, decide, takeBack, isForStart } of [...DECISIONS, MOVED]) {
    decide()
    limit += 1
    change({ maxSpeedKph: limit })
    await hear(page)
    if (isForStart) {
      // The new limit shows that the roadbook has heard of the rest.
      await app.getByText(String(limit), { exact: true }).waitFor()
      expect(await banner(says).count()).toBe(0)
    } else await banner(says).waitFor()
    takeBack()
    await hear(page)
    await banner(says).waitFor({ state: 'detached' })
  }

  change({ isWithdrawn: true })
  await hear(page)
  await app.getByRole('button', { name: /^更多/ }).click()
  await app.getByText('提前结束本赛段…').click()
  await pressOnDesk(app.getByText('组织方要求'))
  await hold(app.getByRole('button', { name: /按住 3 秒/ }), app.getByText('正在结束本赛段…'))
  await app.getByText('组织方已撤下这个赛段，有疑问请联系组织方。').waitFor()
})

test('a window that has closed and a start that is long past can still be started', async () => {
  event().setAt -= 5 * 60 * MINUTE_MS
  const { page, app } = await checkedAt(400, 2)
  await app.getByText(/^已超出发车窗口/).waitFor()
  await press(app, '手动开始')
  await press(app, '开始赛段')
  await app.getByLabel('大里程').waitFor()
  expect(server.state.tracks.list()[0]?.stageId).toBe(WINDOW_STAGE)
  await page.close()

  server.state.events.moveStart(STAGE, Date.now() - 7 * 60 * MINUTE_MS)
  const late = await checkedAt(400)
  await late.app.getByText('发 车 时 间 异 常').waitFor()
  await press(late.app, '立即发车')
  await late.app.getByLabel('大里程').waitFor()
})
