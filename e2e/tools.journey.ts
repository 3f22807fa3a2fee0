/*
 * Journeys through the driving tools, where what is set in one page has to hold in later ones. The
 * long one gives the desk's clock a known error, sets up each tool in turn, kills the app and
 * opens the tools again to find their values kept. Its second half therefore rests on the
 * calibration, segments, heading and stamps made in the first. The two short ones look at a time
 * card's sheet alone: which day it means, and whether its error stays in view.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { doubleTap, isInSight, newDesk, newPhone, openApp, PASSWORD, press } from './app'
import { openDesk } from './drive'

/**
 * Goes both into the desk's clock and into the sum in clockError; the text +3.000 s awaited below
 * has to change with it.
 */
const AHEAD_MS = 3000

/** The app ends and starts anew there, in the moment after something was set. */
const open = (page: Page, path: string) => page.evaluate(`ranvikDesk.openApp('${path}')`)

const fill = (app: FrameLocator, label: string, text: string) => app.getByLabel(label, { exact: true }).fill(text)

/** By how much the time on the page differs from the satellites', in ms. */
const clockError = (page: Page) =>
  page.evaluate((ahead) => {
    const text = (document.getElementById('app') as HTMLIFrameElement).contentDocument?.body.textContent ?? ''
    // The time 08:00:05.250 becomes 8, 0 and 5.25, and so 28,805,250 ms. With no time on the page
    // all three are 0, which reads as midnight.
    const [hours = 0, minutes = 0, seconds = 0] = (/\d\d:\d\d:\d\d\.\d{3}/.exec(text)?.[0] ?? '').split(':').map(Number)
    const shown = (hours * 3600 + minutes * 60 + seconds) * 1000
    // Takes the set error off the clock, goes from UTC to UTC+8 and keeps the time of day, the
    // same measure as the shown time.
    return Math.abs(shown - ((Date.now() - ahead + 8 * 3_600_000) % 86_400_000))
  }, AHEAD_MS)

async function addControl(app: FrameLocator): Promise<void> {
  await press(app, '添加时间卡')
  await press(app, '设置目标打卡时间')
  await press(app, '确定')
  // While the sheet is open its words stand there twice; once the second match is gone, the next
  // press can't meet the closing sheet.
  await app.getByText('添加时间卡', { exact: true }).nth(1).waitFor({ state: 'detached' })
}

test('a morning with all tools, and a crash', async () => {
  const { page, app } = await openDesk(await newDesk(), [])
  await page.evaluate(`ranvikDesk.restart(), ranvikDesk.setClock(${AHEAD_MS})`)
  await press(app, '同意')

  // A tool that needs an account opens by itself once there is one.
  await app.getByRole('button', { name: /^工具/ }).click()
  await press(app, 'GPS 对时')
  await press(app, '去登录')
  await app.getByPlaceholder('邮箱或手机号').fill('13800000001')
  await app.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  await press(app, '继续')
  await press(app, '同意并继续')
  await press(app, '好的，去授权')
  await app.getByText(/时间来源：手机 GPS · 已锁定 \d+ 颗卫星/).waitFor()
  await app.getByText('+3.000 s').first().waitFor()
  // On a busy machine some drawings come late, whatever the clock says.
  await expect.poll(() => clockError(page)).toBeLessThan(100)

  await open(page, '/tools/tripmaster')
  await press(app, '对齐到…')
  await fill(app, '大里程（km）', '128.40')
  // The second tap may come when the sheet has already closed, and must not press what lies
  // beneath.
  await doubleTap(app.getByRole('button', { name: '确定', exact: true }))
  await app.getByRole('button', { name: /校准系数 1\.000/ }).click()
  await fill(app, '表上走了（km）', '1.00')
  await fill(app, '实际距离（km）', '1.02')
  await press(app, '校准')
  // 1.02 km driven for 1.00 km shown gives 1.02 / 1.00 = 1.020.
  await app.getByText('校准 1.020').waitFor()
  // The key that lay under the sheet's.
  expect(await app.getByText('继续计数').count()).toBe(0)

  await open(page, '/tools/regularity')
  await app.getByRole('button', { name: /加一段/ }).click()
  await fill(app, '从第几公里起（区段里程）', '0.30')
  await fill(app, '这一段的均速（km/h）', '50')
  await press(app, '加上')
  await press(app, '出发（记下起点时间）')
  await page.evaluate('ranvikDesk.setPace(3), ranvikDesk.start()')
  // The added segment begins at 0.30 km, so this text waits for the drive to get there.
  await app.getByText('第 2 段 / 共 2 段 · 目标均速').waitFor()
  await press(app, '换均速（新段）')
  await fill(app, '新的目标均速（km/h）', '70')
  await press(app, '确定')
  await app.getByText('第 3 段 / 共 3 段 · 目标均速').waitFor()
  await app
    .getByText(/^[快慢] \d+\.\d\d$/)
    .nth(1)
    .waitFor()

  await open(page, '/tools/heading')
  await app.getByText('GPS 航向').waitFor()
  // A button takes presses a moment after it looks like it.
  await expect
    .poll(async () => {
      // Pressed again on each round, since isVisible answers at once and an early press may have
      // had no effect.
      await press(app, '设为目标')
      return app.getByText(/^(正对目标|对了（偏|偏[左右] \d+° · )/).isVisible()
    })
    .toBe(true)

  await open(page, '/tools/time-control')
  await addControl(app)
  await addControl(app)
  // A locator is looked up anew at each use, so the later click finds the second card's button.
  const stamp = app.getByRole('button', { name: '已打卡 · 记下时间' })
  // Two quick clicks may stamp only one card, hence the count of 1 below.
  await stamp.dblclick()
  await app.getByText(/^实到/).waitFor()
  expect(await app.getByText(/^实到/).count()).toBe(1)
  await stamp.click()
  await app.getByText(/^实到/).nth(1).waitFor()
  await page.evaluate('ranvikDesk.killApp()')

  await open(page, '/tools/time-control')
  await app.getByText(/^实到/).nth(1).waitFor()
  await open(page, '/tools/regularity')
  await app.getByText('第 3 段 / 共 3 段 · 目标均速').waitFor()
  await app
    .getByText(/^[快慢] \d+\.\d\d$/)
    .nth(1)
    .waitFor()
  await open(page, '/tools/tripmaster')
  await app.getByText('校准 1.020').waitFor()
  // Aligned at 128.40 before the drive, the distance has grown by an amount that varies; 128.00 to
  // 149.99 passes, a reset to zero doesn't.
  await app.getByText(/^1(2[89]|[34]\d)\.\d\d km$/).waitFor()
  await app.getByText(/^目标 \d+° · /).waitFor()
})

test('a time card that is written in the evening is for the next morning, as its sheet says', async () => {
  const phone = await newPhone()
  // Installed before the page opens, so the app starts at eight in the evening, when seven o'clock
  // can only be tomorrow's.
  await phone.clock.install({ time: new Date('2026-08-01T20:00:00+08:00') })
  const page = await openApp(phone, '/tools/time-control')
  await press(page, '同意')
  await press(page, '添加时间卡')
  await press(page, '设置目标打卡时间')
  expect(await page.getByText(/^目标：/).count()).toBe(0)
  await page.getByLabel('目标打卡时间，小时').fill('7')
  // Only the hour was filled in; the minute 01 is the sheet's own.
  await page.getByText('目标：明天 07:01:00').waitFor()
  await press(page, '确定')
  await page.getByText('未到时').waitFor()
})

test('above an open keyboard, too, a sheet says what is wrong', async () => {
  const page = await openApp(await newPhone(), '/tools/time-control')
  await press(page, '同意')
  await press(page, '添加时间卡')
  // The low window stands in for the room that a keyboard leaves.
  await page.setViewportSize({ width: 360, height: 380 })
  await press(page, '确定')
  const reason = page.getByText('目标时间和理论行驶时间至少填一个')
  await expect.poll(() => isInSight(reason)).toBe(true)
})
