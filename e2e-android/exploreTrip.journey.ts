/*
 * Follows a trip along one route from the catalogue: its start, check-ins, photo, finish and
 * pause, with network, storage or location services failing on the way. goTo moves the phone to a
 * named place of that route, and beginTrip leads to a running trip with nothing checked in yet.
 * The journeys then compare what the screen shows with the phone's state and with what the server
 * holds for the user.
 */
import { ROUTES } from '../dev-server/explore/catalogue'
import {
  expect,
  fill,
  kill,
  moveTo,
  openRoute,
  phone,
  press,
  pressBack,
  see,
  server,
  setConnected,
  shownTexts,
  start,
  startSignedIn,
  stored,
  switchApp,
  takePhoto,
  test,
  until,
  wait,
} from './app'

const route = ROUTES.find(({ id }) => id === 'route-yadan-sunset')

function goTo(name: string): void {
  const place = route?.places.find((one) => one.name === name)
  // A misspelt place stops the journey here, instead of leaving the phone where it was.
  if (!place) throw new Error(`No place ${name}`)
  moveTo(place.lat, place.lng)
}

const journeys = () => server.state.journeys.of('user-linyuan')

async function beginTrip(): Promise<void> {
  phone.permissions.location.granted = true
  goTo('雅丹营地')
  await startSignedIn()
  await openRoute('/explore-start?routeId=route-yadan-sunset')
  await press('开始这段旅程')
  await press('完整轨迹')
  await press('继续')
  goTo('雅丹营地')
  await see('到起点了')
  await press('开始这段旅程')
  await see(/^已打 0 \/ 5/)
}

test('a journey goes through a dead zone and a kill, with its photo, and arrives whole', async () => {
  phone.permissions.camera.granted = true
  await beginTrip()

  const reachable = server.moods.unreachable()
  goTo('金狮迎宾')
  await press('拍照并打卡')
  await takePhoto()
  await see('金狮迎宾 已记录')
  // Matches a task list with at least one entry. Killing the app before that is stored would lose
  // the check-in that the restart must show.
  await stored(/"tasks":\[\{/)
  await kill()
  await start()
  await openRoute('/explore-trip')
  await see(/^已打 1 \/ 5/)
  goTo('舰队出海')
  await press('打卡')
  await fill('写下你的回答', '七艘')
  await press('提交')
  await see('舰队出海 已记录')
  await press('回到路书')
  reachable()
  goTo('落日终点')
  await press('先不打')
  await press('结束旅程')
  await see(/^结束这段旅程/)
  await press('结束旅程')
  await see(/秒内可撤销/)
  await openRoute('/explore-history')
  // Finish and photo are awaited together, as one may arrive without the other.
  await until('the journey at the server', () => journeys()[0]?.finish && journeys()[0]?.media.size === 1)
  expect(journeys()).toHaveLength(1)
  // Two places were checked in, one with a photo and one with an answer; the last was passed over
  // with '先不打'.
  expect([journeys()[0]?.checkins.size, journeys()[0]?.tasks.size]).toEqual([2, 2])
})

test('the start page says what is on the phone, and goes on by itself when the network returns', async () => {
  phone.permissions.location.granted = true
  goTo('雅丹营地')
  await startSignedIn()
  const room = phone.freeBytes
  // With no free bytes the route can't be stored, and the page has to say so.
  phone.freeBytes = 0
  await openRoute('/explore-start?routeId=route-yadan-sunset')
  await see('没能存到手机')
  await see('在系统设置里把Ranvik的耗电设成「不受限制」。锁屏或切到别的 App 会中断记录。')
  phone.freeBytes = room
  await kill()
  await start()
  await openRoute('/explore-start?routeId=route-yadan-sunset')
  await see('已存到手机')

  await kill()
  const reachable = server.moods.unreachable()
  setConnected(false)
  await start()
  await openRoute('/explore-start?routeId=route-yadan-sunset')
  await see('用的是上次存的')
  // The server answers again before the network returns, so a retry prompted by the network can
  // succeed at once.
  reachable()
  setConnected(true)
  await see('已存到手机')

  await press('开始这段旅程')
  await press('继续')
  goTo('雅丹营地')
  await see('到起点了')
  // Both presses are under way together; the second must not end in a message that the start is
  // impossible.
  await Promise.all([press('开始这段旅程'), press('开始这段旅程')])
  await see(/^已打 0 \/ 5/)
  expect(shownTexts()).not.toContain('现在开始不了')
})

test('two taps on a start that has to wait ask once', async () => {
  await startSignedIn()
  await openRoute('/explore-start?routeId=route-yadan-sunset')
  await see('已存到手机')
  await Promise.all([press('开始这段旅程'), press('开始这段旅程')])
  await see('定位还没准备好')
  await press('取消')
  // A second question might only come up after the first was cancelled, so the check allows it
  // half a second.
  await wait(500)
  expect(shownTexts()).not.toContain('定位还没准备好')
})

test.each([
  ['whose offer is declined', false, []],
  ["without Google's offer", null, ['android.settings.LOCATION_SOURCE_SETTINGS']],
])('on a phone %s the location can be switched on all the same', async (_, acceptsLocationOffer, opened) => {
  phone.permissions.location.granted = true
  phone.locationOn = false
  phone.acceptsLocationOffer = acceptsLocationOffer
  await startSignedIn()
  await openRoute('/explore-start?routeId=route-yadan-sunset')
  await see('系统定位没开')
  await press('定位：去打开')
  await wait(50)
  // A declined offer must open nothing. Where there is no offer (null), the system's settings page
  // is opened instead.
  expect(phone.shared).toEqual(opened)

  // Whoever switches it on there sees it on the way back.
  await switchApp('background')
  // Switched on while the app is in the background, so it has to look again when it comes back.
  phone.locationOn = true
  await switchApp('active')
  await see('精确位置已开')
})

test('the screen stays on while a trip runs, whatever page is in front', async () => {
  await beginTrip()
  await pressBack()
  await see('出发前检查')
  await wait(50)
  expect(phone.keptOn.size).toBe(1)
  await press('回到这段旅程')
  await press('暂停')
  await pressBack()
  // Going back alone kept the screen on above; after a pause it must be let go.
  await until('the screen to be let go', () => phone.keptOn.size === 0)
})
