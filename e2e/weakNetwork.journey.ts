import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, press, server } from './app'
import { openDesk } from './drive'
import { moveStart, startInGoodTime } from './startTimes'

const EVENT = 'event-yadan'
/** In the order of their cards. */
const [NOW, NEXT] = ['stage-yadan-1', 'stage-yadan-2'] as const

const pictures = () => server.state.requestsTo('/media/roadbooks/').length

test('a long stage comes over a network that breaks off, and each stage starts with what its organiser has said last', async () => {
  const context = await newDesk()
  await context.clock.install()
  const { page, app } = await openDesk(context, [])
  await page.evaluate('ranvikDesk.restart(), ranvikDesk.place(10)')
  await beginSignedIn(app)
  startInGoodTime(NOW)
  await page.evaluate("ranvikDesk.openApp('/stage-tasks?tab=stages')")
  const roadbookOf = (place: number) => app.getByRole('button', { name: /^(下载|预览)路书/ }).nth(place)
  const startOf = (place: number) => app.getByRole('button', { name: /^开始赛事/ }).nth(place)
  const networkReturns = () =>
    page.evaluate("document.getElementById('app').contentWindow.dispatchEvent(new Event('online'))")

  // Tomorrow's pictures break off in the middle. The stage can be used, says what is missing, and gets it.
  const before = pictures()
  await roadbookOf(3).click()
  await expect.poll(() => pictures() - before).toBeGreaterThan(100)
  const networkIsBack = server.moods.unreachable({ path: '/media/' })
  await press(app, '返回赛段')
  await app.getByText(/^还差 \d+ 张图片/).waitFor()
  networkIsBack()
  await networkReturns()
  await app.getByText('路书 V1 已下载').waitFor()

  // Today's is corrected. The first try to get it fails, and says why.
  await roadbookOf(0).click()
  await press(app, '返回赛段')
  server.state.events.publishRoadbook(EVENT, NOW)
  server.state.events.changeStage(NOW, { maxSpeedKph: 60 })
  await networkReturns()
  const calm = server.moods.refuse(503, { path: '/roadbook/current', detail: '服务器维护中，请稍后再试。' })
  await app.getByText(/点此更新$/).click()
  await app.getByText('服务器维护中，请稍后再试。').waitFor()
  calm()
  await app.getByText(/点此更新$/).click()
  await app.getByText('路书 V2 已下载').waitFor()

  // The next stage is taken off the list while the driver stands at its start.
  await page.evaluate('ranvikDesk.place(400)')
  await startOf(1).click()
  await press(app, '开始检查')
  await press(app, '好的，去授权')
  await app.getByRole('button', { name: '手动开始' }).waitFor()
  server.state.events.changeStage(NEXT, { isWithdrawn: true })
  await networkReturns()
  await app.getByText('组织方已撤下这个赛段').last().waitFor()
  await press(app, '返回赛段列表')
  await page.evaluate('ranvikDesk.place(10)')

  // Its own new limit comes without another roadbook.
  await startOf(0).click()
  await press(app, '直接开始')
  await press(app, '开始检查')
  await app.getByText('✓ 已在发车区域内').waitFor()
  server.state.events.changeStage(NOW, { maxSpeedKph: 50 })
  await moveStart({ page, app }, NOW, 140_000)
  await moveStart({ page, app }, NOW, 30_000)
  await app.getByLabel('大里程').waitFor()
  await app.getByText('50', { exact: true }).waitFor()
  expect(server.state.tracks.list().at(-1)).toMatchObject({
    stageId: NOW,
    roadbookVersionId: server.state.events.roadbooks.get(EVENT, NOW)?.versionId,
  })

  // Taken off the list as well, it is driven to its end.
  server.state.events.changeStage(NOW, { isWithdrawn: true })
  await press(app, '退出全屏路书导航')
  await press(app, '返回')
  const lists = () => server.state.requestsTo('/stage-tasks').length
  const asked = lists()
  await networkReturns()
  await expect.poll(lists).toBeGreaterThan(asked)
  await app.getByRole('button', { name: '继续路书' }).first().click()
  await app.getByLabel('大里程').waitFor()
})
