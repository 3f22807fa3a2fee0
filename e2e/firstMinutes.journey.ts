/*
 * Plays a curious visitor at the desk page, which holds the phone's app in a frame beside keys for
 * the car, the network and the server. The helpers read distances and times off the screen, and
 * the first test compares them with the car's position and the points the server recorded. The
 * second test counts tracks instead, across an early new beginning and a restart of the server.
 * Time in the page runs on an installed clock, so a long drive need not last as long as it claims.
 */
import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { newDesk, press, restartServer, server } from './app'
import { only } from './drive'
import { carAt, driveUntil, expectWholeTrack, isShown, passedNumbers, waypointNumbers } from './ride'

// What somebody curious does who has read the README, on a machine without a time zone.

const STAGE = 'stage-yadan-1'
const ALLOWED_KMH = 80

async function openDesk() {
  const context = await newDesk({ timezoneId: 'UTC' })
  // The clock has to be installed before the page is opened, so that its dates and timers use it
  // from the beginning.
  await context.clock.install()
  const page = await context.newPage()
  await page.goto(`${server.url}/desk`)
  return { page, app: page.frameLocator('#app'), until: driveUntil(page) }
}

/** The next key is the orange one. */
const nextKey = (page: Page, name: string) => page.locator('button.main', { hasText: name }).waitFor()

/**
 * The odometer shows kilometres and the car's position is in metres: 1.52 on the screen becomes
 * 1520.
 */
const odometer = async (app: FrameLocator) => 1000 * Number(await app.getByLabel('大里程').textContent())

/** The first time that stands below its name. */
const figure = async (app: FrameLocator, name: string) =>
  (await app
    .getByText(name, { exact: true })
    .first()
    .locator('xpath=following::*')
    .filter({ hasText: /^\d:\d\d:\d\d\.\d{3}$/ })
    .first()
    .textContent()) ?? ''

/**
 * Each part is added to 60 times the sum so far: 0:14:28.500 gives 0, then 14, then 868.5 seconds.
 */
const secondsOf = (time: string) => time.split(':').reduce((sum, part) => 60 * sum + Number(part), 0)

test('the keys in the wrong order, a drive without network, a kill: and a result that can be true', async () => {
  const { page, app, until } = await openDesk()
  const driveTo = (metres: number) => until(async () => (await carAt(page)) >= metres)
  // The car drives, and the phone isn't even set up.
  await press(page, '出发')
  await driveTo(1500)
  await press(page, '开始演示赛段')
  // The start key isn't pressed a second time. The one press has to take effect once consent and
  // permission are given.
  await page.getByText('先在手机上点“同意”。').waitFor()
  await press(app, '同意')
  await press(app, '好的，去授权')
  await app.getByLabel('大里程').waitFor()
  await driveTo(500)
  expect(Math.abs((await odometer(app)) - (await carAt(page)))).toBeLessThan(60)

  // Back to the start would spoil the drive.
  await press(page, '回到起点')
  await press(page, '取消')
  await page.getByText('断网', { exact: true }).click()
  await driveTo(6000)
  // The app is killed while the network is still off, so what was driven up to here can reach the
  // server only from the phone's own storage.
  await press(page, '强行关闭')
  await press(page, 'Ranvik')
  await app.getByText('已恢复赛段，继续采集').waitFor()
  await driveTo(9000)
  await page.getByText('正常', { exact: true }).click()
  await until(() => isShown(app, '已到终点区'))
  await until(async () => (await carAt(page)) > 19_300)
  await press(app, '结束赛段')
  // The confirmation bears the same name as the key that opened it, and comes last.
  await app.getByRole('button', { name: '结束赛段', exact: true }).last().click()
  await until(() => isShown(app, '✓ 已全部上传'))
  expect(passedNumbers()).toEqual(waypointNumbers())

  await nextKey(page, '公布成绩')
  await press(page, '公布成绩')
  await page.getByText('成绩公布了：在手机的“行程”里看。').waitFor()
  await press(app, '查看我的成绩')
  const drive = only(server.state.tracks.list()).points
  const drivenS = ((drive.at(-1)?.device_time ?? 0) - (drive[0]?.device_time ?? 0)) / 1000
  const elapsedS = secondsOf(await figure(app, '实际用时'))
  expect(Math.abs(elapsedS - drivenS)).toBeLessThan(40)
  // 19.3 km at 80 km/h take 868.5 seconds, so a shorter time would mean a drive faster than
  // allowed.
  expect((19.3 * 3600) / elapsedS).toBeLessThan(ALLOWED_KMH)

  const result = await figure(app, '最终成绩')
  server.state.stories.writingMs = 1000
  await press(app, '旅程故事')
  await press(app, '写一篇旅程故事')
  await press(app, '开始写')
  await app.getByText('魔鬼城环线，一路向前').waitFor()
  // The story gives the time without thousandths: cutting four characters turns 0:16:05.000 into
  // 0:16:05.
  await app.getByText(result.slice(0, -'.000'.length), { exact: true }).last().waitFor()
})

test('after a new start of the server one key makes phone and server new, and the stage can be driven again', async () => {
  const { page, app } = await openDesk()
  await press(page, '开始演示赛段')
  await press(app, '同意')
  await press(app, '好的，去授权')
  await expect.poll(() => server.state.tracks.list()[0]?.points.length ?? 0).toBeGreaterThan(3)

  // Who wants to begin anew ends the drive before its finish.
  await press(page, '开始演示赛段')
  await press(page, '重新开始')
  // The new drive is a second track at index 1, and the first stays in the list as ended early.
  await expect.poll(() => server.state.tracks.list()[1]?.points.length ?? 0).toBeGreaterThan(3)
  expect(server.state.tracks.list()[0]).toMatchObject({ finished: true, finishNote: { early: true } })

  await restartServer()
  await page.getByText(/服务器重新启动过/).waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '全部重来' }).click()
  await press(app, '同意')
  // This time the stage is begun between the consent and the permission, not before both.
  await press(page, '开始演示赛段')
  await press(app, '好的，去授权')
  // After the restart the new track is at index 0 again, because the tracks of the earlier run are
  // gone.
  await expect.poll(() => server.state.tracks.list()[0]?.points.length ?? 0).toBeGreaterThan(3)
  expectWholeTrack()
  expect(server.state.results.list().find(({ id }) => id === STAGE)?.release).toBe('waiting')
})
