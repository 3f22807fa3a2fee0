import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, openTab, press, server } from './app'
import { openDesk } from './drive'
import { driveUntil, isShown } from './ride'
import { moveStart, startInGoodTime } from './startTimes'

const STAGE = 'stage-yadan-1'
const tracks = () => server.state.tracks.list()

/** Half a minute is how seldom the page looks at its clock when nothing is near. */
const AT_THE_START_MS = 15_000

/** When the app opens the roadbook, by the page's own clock: a busy machine tells of it late. */
async function timeOfStart(page: Page): Promise<number> {
  const isOpen = "document.getElementById('app').contentWindow.location.pathname === '/roadbook-mode'"
  const time = await page.waitForFunction(`${isOpen} && Date.now()`, undefined, { polling: 50 })
  return (await time.jsonValue()) as number
}

/** A signed-in driver on the stages of the demo event, with the car parked so many metres down the route. */
async function driverAt(metres: number): Promise<{ page: Page; app: FrameLocator }> {
  const context = await newDesk()
  await context.clock.install()
  const { page, app } = await openDesk(context, [])
  await page.evaluate(`ranvikDesk.restart(), ranvikDesk.place(${metres})`)
  await beginSignedIn(app)
  await openTab(app, '行程')
  await press(app, '我的赛段')
  await app.getByRole('heading', { name: '魔鬼城环线' }).waitFor()
  return { page, app }
}

/** From the stage's card to a passed check. */
async function prepare(app: FrameLocator): Promise<void> {
  await app.getByRole('button', { name: '开始赛事', exact: true }).first().click()
  const unread = app.getByRole('button', { name: '直接开始' })
  await unread.click()
  await press(app, '开始检查')
  await press(app, '好的，去授权')
}

test('a stage day, from the start queue to the result', async () => {
  const driver = await driverAt(400)
  const { page, app } = driver
  startInGoodTime(STAGE)
  await page.evaluate("ranvikDesk.openApp('/stage-tasks?tab=stages')")
  await app.getByText(/距发车 0\d:\d\d/).waitFor()
  await prepare(app)
  await app.getByText('检查通过，可以发车').waitFor()
  await app.getByText('⚠ 车辆不在发车区域').waitFor()
  expect(tracks()[0]).toMatchObject({ stageId: STAGE, prechecks: [{ has_recent_fix: true, roadbook_cached: true }] })

  // The phone closes the app in the queue. The way back leads to the start, not past it.
  await page.evaluate('ranvikDesk.killApp()')
  await page.evaluate('ranvikDesk.openApp()')
  await openTab(app, '行程')
  await press(app, '继续路书')
  await page.evaluate('ranvikDesk.place(10)')
  await app.getByText('✓ 已在发车区域内').waitFor()

  // The organiser moves the start twice, the second time in its last minutes.
  await moveStart(driver, STAGE, 140_000)
  const startsAt = await moveStart(driver, STAGE, 40_000)
  const lateBy = (await timeOfStart(page)) - startsAt
  expect(lateBy).toBeGreaterThan(-100)
  expect(lateBy).toBeLessThan(AT_THE_START_MS)

  await page.evaluate('ranvikDesk.setRate(2), ranvikDesk.setPace(3), ranvikDesk.start()')
  await driveUntil(page)(() => isShown(app, '已到终点区'))
  await app.getByRole('button', { name: '结束赛段', exact: true }).click()
  await app.getByRole('button', { name: '结束赛段', exact: true }).last().click()
  await app.getByText('魔鬼城环线 已完成').waitFor()
  await app.getByText('✓ 已全部上传').waitFor()
  await app.getByText(/^0:\d\d:\d\d$/).waitFor()
  expect(tracks()).toHaveLength(1)
  expect(tracks()[0]).toMatchObject({ finished: true, conflicts: [] })

  server.state.results.release(STAGE, 'final')
  // The way back leads past the drive that is over.
  await page.evaluate("document.getElementById('app').contentWindow.history.back()")
  await press(app, '我的赛段')
  await app.getByText('演示活动可以再跑一次，成绩以最近一次为准').waitFor()
  await openTab(app, '成绩')
  await app.getByRole('button', { name: /魔鬼城环线/ }).click()
  await app.getByText('最终成绩').last().waitFor()
})
