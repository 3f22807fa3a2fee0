/*
 * Checks where links, ways back, double taps and the sign-in page lead. Both the phone's back step
 * (pressBack) and the page's own '返回' are used. Each journey tells its place by a text that
 * belongs to the page expected there.
 */
import { ROUTES } from '../dev-server/explore/catalogue'
import { fill, moveTo, openRoute, phone, press, pressBack, pressTwice, see, start, startSignedIn, test } from './app'

test('a link that starts the app opens its page above the tabs', async () => {
  await startSignedIn()
  await start({ link: 'ranvik://appearance' })
  await see('跟随系统')
  await pressBack()
  await see('发现')
})

test('the way back from the page of a link leads to the tab that it belongs to, then to where one was', async () => {
  await startSignedIn()
  await start({ link: 'ranvik://appearance' })
  await see('跟随系统')
  await press('返回')
  // The link started the app, so no earlier page lies below; the way back leads to the tab
  // instead. Further down the same page is opened from '发现' and leads back there.
  await see('报名资料')
  await press('发现')
  await see('近期可报名')
  await openRoute('/appearance')
  await press('返回')
  await see('近期可报名')
})

const places = ROUTES.find(({ id }) => id === 'route-yadan-sunset')?.places

function goTo(name: string): void {
  const place = places?.find((one) => one.name === name)
  if (!place) throw new Error(`No place ${name}`)
  moveTo(place.lat, place.lng)
}

test('a finished journey leaves no way back into itself', async () => {
  phone.permissions.location.granted = true
  goTo('雅丹营地')
  await startSignedIn()
  await openRoute('/explore-route?routeId=route-yadan-sunset')
  await press('出发')
  await press('开始这段旅程')
  await press('继续')
  goTo('雅丹营地')
  await see('到起点了')
  await press('开始这段旅程')
  await see(/^已打 0/)
  goTo('落日终点')
  await press('先不打')
  await press('结束旅程')
  await see(/^结束这段旅程/)
  await press('结束旅程')
  await see(/旅程已结束/)
  // One step must lead out to the route's page, past all the steps of the finished trip.
  await pressBack()
  await see('出发')
  await pressBack()
  await see('报名资料')
})

test('a double tap opens a page once, and goes back one page', async () => {
  await startSignedIn()
  await press(/^设置/)
  await pressTwice(/^关于/)
  await see('官网下载')
  // Back from '关于' by one page is the settings page, which has '退出登录'; a second step would leave
  // it.
  await pressTwice('返回')
  await see('退出登录')
})

test('whoever is asked to sign in comes back to the page, signed in or not', async () => {
  await start()
  await press('同意')
  await openRoute('/stories')
  await press('登录 / 注册')
  await see('账号登录')
  await pressBack()
  await press('登录 / 注册')
  await fill('邮箱或手机号', '13800000001')
  await fill('密码', 'ranvik-demo')
  await press('继续')
  await press('同意并继续')
  await see('还没有旅程故事')
})
