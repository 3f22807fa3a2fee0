/*
 * Tries the driving tools on a phone whose permission, location switch and position the tests set
 * themselves. Two tests begin without a usable location and recover, and the third checks that the
 * tools' values outlast a kill.
 */
import {
  expect,
  fill,
  kill,
  moveTo,
  openRoute,
  phone,
  press,
  see,
  shownTexts,
  start,
  startSignedIn,
  switchApp,
  test,
  until,
  wait,
  watched,
} from './app'

/** Drives north at 25 m/s, ten fixes a second. */
async function drive(fixes: number): Promise<void> {
  for (let fix = 0; fix < fixes; fix += 1) {
    // Each step adds 0.0001 degrees of latitude, about 11 m. It starts from the phone's last
    // position, so a move has to set the longitude to 93.1 beforehand, or the first step jumps
    // sideways.
    moveTo((phone.position?.coords.latitude ?? 40.5) + 0.0001, 93.1, { heading: 0, speed: 25 })
    await wait(150)
  }
}

test('a refused permission is named, and given in the settings it counts at once', async () => {
  phone.permissions.location.answer = 'refuse'
  await startSignedIn()
  await openRoute('/tools/tripmaster')
  await press('好的，去授权')
  await see('没有定位权限')
  await switchApp('background')
  phone.permissions.location.granted = true
  await switchApp('active')
  await until('the notice to go', () => !shownTexts().includes('没有定位权限'))
  await watched()
  moveTo(40.5, 93.1)
  await see(/^GPS \d/)
})

test('who declines the offer to switch the location on, and does it later, is found', async () => {
  phone.locationOn = false
  phone.acceptsLocationOffer = false
  await startSignedIn()
  await openRoute('/tools/tripmaster')
  await press('好的，去授权')
  await watched()
  phone.locationOn = true
  moveTo(40.5, 93.1)
  await see(/^GPS \d/)
})

test('distance, section and stamps outlast a kill', async () => {
  await startSignedIn()
  await openRoute('/tools/tripmaster')
  await press('好的，去授权')
  await press('对齐到…')
  // The full-width comma has to be read as a decimal point, giving 12.50 km.
  await fill('大里程（km）', '12，50')
  await press('确定')
  await watched()
  moveTo(40.5, 93.1)
  await drive(20)
  // Twenty steps of 11 m make about 0.22 km, so 12.50 becomes about 12.72. The pattern leaves room
  // for a little less.
  await see(/^12\.(6|7)\d km$/)

  await openRoute('/tools/regularity')
  await press('出发（记下起点时间）')
  await see('第 1 段 · 目标均速')
  await openRoute('/tools/time-control')
  await press('添加时间卡')
  await press('设置目标打卡时间')
  await press('确定')
  await press('已打卡 · 记下时间')
  await see(/^实到/)
  await kill()

  await start()
  await openRoute('/tools/time-control')
  await see(/^实到/)
  await openRoute('/tools/regularity')
  await see('第 1 段 · 目标均速')
  await openRoute('/tools/tripmaster')
  // The phone has not moved since the restart, so the distance can only come from what was kept.
  await see(/^12\.(6|7)\d km$/)
  expect(shownTexts()).toContain('校准 1.000')
})
