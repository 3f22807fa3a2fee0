/*
 * Plays whole trips on a phone, from setting off at the camp to the ended journey, and then
 * compares the screen with the journeys the server holds. Position and network are moved from
 * outside the page, while check-ins, photos and endings go through the same buttons a traveller
 * presses. Most tests begin with the shared way to the start of the route; the last one walks it
 * itself, because another open trip interrupts it. The server's state outlives page loads, so the
 * number of journeys in it shows whether a trip was sent twice.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, hold, newPhone, openApp, press, server, signIn, signOut } from './app'
import { driveBy, finishTrip, goTo, layNorthOf, passCard, setOff, shutter, storedTexts } from './trip'

/**
 * Position and permissions come before the start page, since the trip begins at the camp. The
 * returned page has the trip already running.
 */
async function setOffFromStart(phone: BrowserContext): Promise<Page> {
  await phone.grantPermissions(['geolocation', 'camera'])
  const page = await openApp(phone)
  await beginSignedIn(page)
  await goTo(phone, '雅丹营地')
  await page.goto(`${server.url}/explore-start?routeId=route-yadan-sunset`)
  await setOff(page)
  return page
}

/**
 * Success is recognised by the undo notice, so the ending can still be revoked when this returns.
 * Callers that need it settled must leave the page or wait for the finished trip.
 */
async function endByLongPress(page: Page): Promise<void> {
  await page.getByRole('button', { name: '更多：全部站点、暂停、结束' }).click()
  await page.getByRole('menuitem', { name: '提前结束…' }).click()
  await hold(page.getByRole('button', { name: '按住 3 秒，结束旅程' }), page.getByText(/秒内可撤销/))
}

test('a day out without network: places, tasks, photos, a pause, a restart; in the evening it is on the server once', async () => {
  const phone = await newPhone()
  const page = await setOffFromStart(phone)
  server.moods.unreachable()

  await goTo(phone, '金狮迎宾', 5)
  await press(page, '拍照并打卡')
  await shutter(page).click()
  await page.getByText('金狮迎宾 已记录').waitFor()
  await passCard(page)
  await press(page, '拍照')
  await shutter(page).click()
  await page.getByText('2', { exact: true }).last().waitFor()
  await press(page, '关闭相机')

  await goTo(phone, '金狮迎宾', 400)
  await page.getByText(/^偏离路线/).waitFor()
  await press(page, '暂停')
  await page.getByText('已暂停', { exact: true }).waitFor()
  // The reload must not come before the pause is written down, or the page would start again from
  // an older state.
  await expect.poll(() => storedTexts(page)).toContain('"status":"paused"')
  await page.reload()
  await press(page, '继续旅程')

  await goTo(phone, '舰队出海', -4)
  await press(page, '打卡')
  await page.getByPlaceholder('写下你的回答').fill('七艘')
  await press(page, '提交')
  await passCard(page)

  await goTo(phone, '落日终点', 3)
  await press(page, '打卡')
  await passCard(page)
  await press(page, '结束旅程')
  await press(page, '再看看')
  await finishTrip(page)
  // The first ending is taken back and the trip ended anew. The server must later show one
  // journey, and not one that ended early.
  await press(page, '撤销结束')
  await finishTrip(page)
  await page.getByText('魔鬼城日落线 · 旅程已结束').waitFor()
  await page.getByText('得分（估算）').waitFor()
  await page.getByText('现在没有网络').waitFor()

  server.moods.calm()
  await press(page, '重试')
  await page.getByText('魔鬼城日落线 · 完成 ✓').waitFor()
  await page.getByText('第 7 / 214').waitFor()
  // Of three places, the one at the end has no stamp.
  await page.getByText(/新邮戳 2 枚$/).waitFor()
  await page.getByText('风口观景台（+10 分）、孔雀岩（+10 分）').waitFor()
  // Two presses of the shutter make two media, one from the check-in and one taken afterwards.
  // Uploads may go on after the result is shown, so the size is polled.
  await expect.poll(() => server.state.journeys.of('user-linyuan')[0]?.media.size).toBe(2)
  const [journey, ...others] = server.state.journeys.of('user-linyuan')
  expect(others).toEqual([])
  expect(journey).toMatchObject({ uploadScope: 'full', finish: { early: false } })
  // Three places were checked in, but only two of them asked for something: a photo at the first
  // and an answer at the second.
  expect([journey?.checkins.size, journey?.tasks.size]).toEqual([3, 2])
  expect(journey?.points.size).toBeGreaterThan(3)

  await press(page, '存到相册')
  await page.getByText('都在相册里了').waitFor()
  await press(page, '分享')
  await page.getByLabel('旅程分享图').waitFor()
  await page.goto(`${server.url}/profile`)
  await press(page, '探索足迹')
  await page.getByText(/^走过 1 条路线 · .* 3 次打卡$/).waitFor()
})

test('at 30 km/h by three places, two of them 40 m apart: none is lost by a touch beside the sheet or a place too near', async () => {
  const phone = await newPhone()
  // Metres count northwards from 风口观景台 at 0. With a reach of 60 m each, the three places cover
  // -260 to -140, -60 to 60 and -20 to 100.
  layNorthOf(phone, '风口观景台', { 舰队出海: -200, 孔雀岩: 40 })
  const page = await setOffFromStart(phone)
  // 30 km/h is about 8.3 m a second, so the 130 m from -280 to -150 take nearly 16 seconds.
  const car = driveBy(phone, '风口观景台', -280, 30)
  const checkInFromList = async (name: string) => {
    await press(page, '全部站点')
    await press(page, `${name}：打卡`)
    await press(page, '打卡')
    await page.getByText(`${name} 已`).waitFor()
    await passCard(page)
  }

  // Each place can be checked in from 60 m before it to 60 m beyond.
  car.driveTo(-150)
  await page.getByRole('heading', { name: '舰队出海' }).waitFor()
  // A sheet takes no touch in its first moment.
  await page.getByRole('button', { name: '关闭', exact: true }).click({ position: { x: 200, y: 60 } })
  await checkInFromList('舰队出海')

  // At 50 the car is in reach of two places at once, the one at 0 and the one at 40.
  car.driveTo(50)
  await page.getByRole('heading', { name: '风口观景台' }).waitFor()
  // The next one's reach begins at -20: the app has been told of it, and offers nothing over this one.
  await expect.poll(car.metres).toBeGreaterThan(15)
  await press(page, '打卡')
  await passCard(page)
  // At 90 the place at 0 is out of reach, since it ends at 60, while the one at 40 reaches to 100.
  car.driveTo(90)
  await checkInFromList('孔雀岩')
  await page.getByText('已打 3 / 5').waitFor()
})

test('a journey goes on from the tabs, ends early by a long press, and is nobody else’s', async () => {
  const phone = await newPhone()
  const page = await setOffFromStart(phone)
  // The server hears of it when the phone has written it down.
  await expect.poll(() => server.state.journeys.of('user-linyuan')).toHaveLength(1)
  await page.goto(`${server.url}/profile`)
  await page.getByRole('button', { name: '魔鬼城日落线 正在探索，回到路书' }).click()
  await endByLongPress(page)

  // Who leaves the page has decided.
  await page.goBack()
  // The page was left while the undo was still offered. The ending has to reach the server all the
  // same, and until it does the value is undefined and the poll goes on.
  await expect.poll(() => server.state.journeys.of('user-linyuan')[0]?.finish?.early).toBe(true)

  await signOut(page)
  await signIn(page, '13800000002')
  await page.goto(`${server.url}/explore-trip`)
  await page.getByText('没有正在走的旅程').waitFor()
  // The second account must neither see the first one's trip nor have caused a journey of its own
  // on the server.
  expect(server.state.journeys.of('user-suhe')).toEqual([])
})

test('a trip that another phone has left open is named wherever it keeps the next one from its result, and can be ended here', async () => {
  const theirs = { clientId: 'theirs', routeId: 'route-dunhuang-town', uploadScope: 'full' as const }
  // The journey is put straight into the server's state, so this phone has nothing of it stored
  // and can learn of it only from the server.
  server.state.journeys.start('user-linyuan', { ...theirs, startedAt: new Date().toISOString() })
  const phone = await newPhone()
  await phone.grantPermissions(['geolocation', 'camera'])
  const page = await openApp(phone)
  await beginSignedIn(page)
  await goTo(phone, '雅丹营地')
  await page.goto(`${server.url}/explore-start?routeId=route-yadan-sunset`)
  await press(page, '开始这段旅程')
  await page.getByText(/^「绿洲老城一日」可能正在另一台手机上进行/).waitFor()
  await press(page, '照样出发')
  await press(page, '继续')
  await page.getByText('到起点了').waitFor()
  // The route is begun twice: the press before only led through the warning and the approach, and
  // this one starts the trip at the camp.
  await press(page, '开始这段旅程')
  await page.getByText(/^「绿洲老城一日」还没结束/).waitFor()
  await endByLongPress(page)
  await page.getByText('魔鬼城日落线 · 旅程已结束').waitFor()

  await press(page, '去看看')
  await press(page, '接着走这段旅程')
  await endByLongPress(page)
  await page.getByText(/^绿洲老城一日 · 未完成/).waitFor()
  await page.goBack()
  await page.getByText(/^魔鬼城日落线 · 未完成/).waitFor()
  // Both journeys end early, the foreign one too, although it was ended from this phone. The list
  // keeps the order in which they were started.
  await expect
    .poll(() => server.state.journeys.of('user-linyuan').map(({ routeId, finish }) => [routeId, finish?.early]))
    .toEqual([
      [theirs.routeId, true],
      ['route-yadan-sunset', true],
    ])
})
