import type { FrameLocator } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, hold, newDesk, openTab, PASSWORD, press, pressOnDesk, server } from './app'
import { openDesk } from './drive'

const run = () => server.state.tracks.list()[0]

/** Ends the stage from its hub, which takes a reason and three seconds. */
async function endEarly(app: FrameLocator): Promise<void> {
  await press(app, '提前结束…')
  await pressOnDesk(app.getByText('车辆故障'))
  await hold(app.getByRole('button', { name: /按住 3 秒/ }), app.getByText('正在结束本赛段…'))
}

test('a stage ended early: taken back, then ended without network and sent at the camp', async () => {
  const { page, app } = await openDesk(await newDesk(), [])
  await beginSignedIn(app)
  await press(page, '开始演示赛段')
  await press(app, '好的，去授权')
  await expect.poll(() => run()?.points.length ?? 0).toBeGreaterThan(20)
  await press(app, '退出全屏路书导航')
  await openTab(app, '行程')
  await press(app, '成绩')
  await app.getByText('赛段执行中').waitFor()

  await endEarly(app)
  await press(app, '撤销结束')
  await app.getByText('正在结束本赛段…').waitFor({ state: 'detached' })
  await page.getByText('断网', { exact: true }).click()
  // Nor can the browser fetch a page that it hasn't yet.
  await page.route(/\/_expo\/static\//, (route) => route.abort())
  await endEarly(app)
  await app.getByText('魔鬼城环线 已完成').waitFor()
  await app
    .getByText(/^待补传 GPS [1-9]/)
    .last()
    .waitFor()
  expect(run()?.finished).toBe(false)

  // The session has ended meanwhile: nothing is sent by itself, and the way to sign in is there.
  server.state.accounts.revokeTokens()
  await page.unroute(/\/_expo\/static\//)
  await page.getByText('正常', { exact: true }).click()
  await app.getByText('要重新登录才能上传。').last().waitFor()
  await press(app, '重新登录')
  await app.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  await app.getByPlaceholder('邮箱或手机号').fill('13800000001')
  await press(app, '继续')
  await app.getByText('✓ 已全部上传').waitFor()
  expect(run()).toMatchObject({ finished: true, finishNote: { early: true, reason: '车辆故障' }, conflicts: [] })
})
