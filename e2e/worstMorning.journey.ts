import type { FrameLocator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, hold, newDesk, openTab, press, pressOnDesk, server } from './app'
import { openDesk } from './drive'
import { moveStart, startInGoodTime } from './startTimes'

const STAGE = 'stage-yadan-1'
const MINUTE_MS = 60_000

/** Of one phone; the same driver has several. */
const trackOf = (place: number) => server.state.tracks.list()[place]
const pathOf = "document.getElementById('app').contentWindow.location.pathname"

/** The driver in the start queue with a phone that is new to them. */
async function inTheQueue(): Promise<{ page: Page; app: FrameLocator }> {
  const context = await newDesk()
  await context.clock.install()
  const { page, app } = await openDesk(context, [])
  await page.evaluate('ranvikDesk.restart(), ranvikDesk.place(10)')
  await beginSignedIn(app)
  await openTab(app, '行程')
  await press(app, '我的赛段')
  await app.getByRole('heading', { name: '魔鬼城环线' }).waitFor()
  await app.getByRole('button', { name: '开始赛事', exact: true }).first().click()
  await app.getByRole('button', { name: '直接开始' }).click()
  await press(app, '开始检查')
  return { page, app }
}

test('the worst morning', async () => {
  startInGoodTime(STAGE)
  // The server is in trouble just when the track is to be made.
  const endTrouble = server.moods.refuse(500, { path: /\/tracks$/, method: 'POST' })
  const first = await inTheQueue()
  await press(first.app, '好的，去授权')
  await first.app.getByText('可以发车，但有以下提醒').waitFor()
  await first.app.getByText('✓ 已在发车区域内').waitFor()
  endTrouble()

  // Somebody corrects the phone's clock while it counts down. The stage starts at its time all the same.
  await moveStart(first, STAGE, 140_000)
  const startsAt = await moveStart(first, STAGE, 30_000)
  await first.page.clock.setSystemTime(Date.now() + 3 * MINUTE_MS)
  await first.page.waitForFunction(`${pathOf} === '/roadbook-mode'`, undefined, { polling: 50 })
  expect(Date.now() - startsAt).toBeGreaterThan(-100)
  await expect.poll(() => trackOf(0)?.points.length ?? 0).toBeGreaterThan(20)

  // A second phone is to take over, and isn't fit: the first one goes on.
  const second = await inTheQueue()
  await press(second.app, '接着跑')
  await press(second.app, '暂不')
  await second.app.getByText('· 前台定位权限被拒绝。').waitFor()
  expect(trackOf(0)).toMatchObject({ handedOver: false, finished: false })
  expect(trackOf(1)).toBeUndefined()

  await press(second.app, '重新检查')
  await press(second.app, '好的，去授权')
  await first.app.getByRole('dialog', { name: '已换到另一台设备' }).waitFor()
  await press(first.app, '知道了')
  expect(trackOf(1)).toMatchObject({ continuesTrackId: trackOf(0)?.id, stageId: STAGE })
  // Should the second phone die as well, the first one is the way back.
  await first.page.evaluate("ranvikDesk.openApp('/stage-tasks?tab=stages')")
  await first.app.getByText('上次在这个赛段的旅程没有结束（可能换了手机）。可以重新开始。').waitFor()

  await press(second.app, '回到路书，接着跑')
  await expect.poll(() => trackOf(1)?.points.length ?? 0).toBeGreaterThan(20)
  expect(server.state.tracks.list()).toHaveLength(2)
  expect(trackOf(0)).toMatchObject({ finished: true, conflicts: [] })

  // The car breaks down, and the phone dies while the end could still be taken back. The way home is no part of the stage.
  await press(second.app, '更多：航点清单、结束赛段')
  await second.app.getByText('提前结束本赛段…').click()
  await pressOnDesk(second.app.getByText('车辆故障'))
  await hold(second.app.getByRole('button', { name: /按住 3 秒/ }), second.app.getByText('正在结束本赛段…'))
  await second.page.evaluate('ranvikDesk.killApp()')
  const endedAt = Date.now()
  await second.page.evaluate('ranvikDesk.openApp()')
  await expect.poll(() => trackOf(1)?.finished).toBe(true)
  expect(trackOf(1)).toMatchObject({ finishNote: { early: true, reason: '车辆故障' }, conflicts: [] })
  expect(trackOf(1)?.points.filter((point) => point.device_time > endedAt)).toEqual([])
})
