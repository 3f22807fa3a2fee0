/*
 * Follows registrations between a driver's phone, the server and the organiser's desk, and ends
 * with a recorded journey. Each person gets a phone context of their own, and the desk gets
 * another, so nothing but the shared server links them. What register sends waits there until
 * decide answers it, so register has to come first. The tests then reopen a tab or a page before
 * they look for the decision.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { agreeToTerms, beginSignedIn, newDesk, newPhone, openApp, openTab, PASSWORD, press, server } from './app'

const LINYUAN = '13800000001'
const SUHE = '13800000002'
const EVENT = '祁连山高原探索拉力赛'

const fill = (page: Page, name: string, text: string) => page.getByLabel(name, { exact: true }).fill(text)
const tick = (page: Page, name: RegExp) => page.getByRole('checkbox', { name }).click()

/** The onboarding meets a new user on the trips tab. */
async function openTrips(page: Page) {
  // This is for a user who has not been asked yet: without the questions, the wait for them would
  // run out. The tab is opened a second time so that the caller ends on the trips wherever
  // skipping leads.
  await openTab(page, '行程')
  await page.getByText('你平时怎么出行？').waitFor()
  await press(page, '跳过')
  await openTab(page, '行程')
}

async function decide(name: '通过' | '拒绝') {
  const desk = await (await newDesk()).newPage()
  await desk.goto(`${server.url}/desk`)
  // A click needs exactly one match, so just one registration may be waiting here. The text about
  // the empty queue then holds the caller back until the decision has gone through.
  await desk.getByRole('button', { name, exact: true }).click()
  await desk.getByText('没有等待审核的报名。').waitFor()
  await desk.close()
}

async function register(page: Page) {
  await press(page, '报名')
  await fill(page, '姓名', '苏禾')
  await fill(page, '身份证号（主办方统一投保用）', '622821199508153321')
  await page.getByLabel('紧急联系人', { exact: true }).fill('苏父')
  // Filling in the next field has moved the focus away, and the number is now masked: of its 18
  // digits the first four and the last four stay, with ten asterisks between them.
  expect(await page.getByLabel('身份证号（主办方统一投保用）').inputValue()).toBe('6228**********3321')
  await tick(page, /仅用于为我办理本次活动的保险/)
  await fill(page, '联系人电话', '13900002222')
  await fill(page, '车辆类型', '燃油越野车')
  await press(page, '没去过')
  await press(page, '拖车绳')
  await fill(page, '血型', 'O')
  await press(page, '汽车组')
  await page.getByRole('link', { name: '《参与须知与免责声明》' }).click()
  await page.getByText(/高原天气多变/).waitFor()
  await page.getByRole('checkbox', { name: /已阅读并同意/ }).click()
  await press(page, '提交报名')
  await page.getByText('报名已提交').waitFor()
  await press(page, '知道了')
}

test('a guest finds an event, signs in on the way, signs up, and is let in by the organiser', async () => {
  const page = await openApp(await newPhone())
  await press(page, '不同意')
  await press(page, '进入基础浏览模式')
  await page.getByRole('radio', { name: '嘉峪关' }).click()
  // An event that stays in the list is awaited first. Otherwise the count of 0 below could also
  // come from a list that has not loaded yet.
  await page
    .getByRole('button', { name: /河西走廊家庭自驾周/ })
    .first()
    .waitFor()
  await expect.poll(() => page.getByRole('button', { name: /雅丹落日自驾/ }).count()).toBe(0)

  await page.getByRole('searchbox', { name: '搜活动、路线、地点' }).click()
  await page.getByRole('textbox').fill('祁连')
  await page.getByRole('button', { name: new RegExp(EVENT) }).click()
  await page.getByText('远行探索俱乐部').waitFor()
  // The guest refused the terms at the start, so the first press only brings the question up
  // again. After 同意, the second press leads to the form.
  await press(page, '登录 / 注册')
  await press(page, '同意')
  await press(page, '登录 / 注册')
  await page.getByPlaceholder('邮箱或手机号').fill(SUHE)
  await page.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  await press(page, '继续')
  await agreeToTerms(page)

  // Signing in must lead back to the event the guest was reading, since register presses 报名 there
  // at once.
  await page.getByText('报名后由组织方审核').waitFor()
  await register(page)
  await page.getByText('已报名 · 等待审核').waitFor()
  // The way back leads to where the guest came from, not to the forms on the way.
  await press(page, '返回')
  await page.getByRole('searchbox', { name: '搜活动、路线、地点' }).waitFor()
  await page.goto(server.url)
  await openTrips(page)
  // Name and state are matched within one button, so the state of another trip can't pass for this
  // one's.
  await page.getByRole('button', { name: new RegExp(`${EVENT}.*等组织方审核`) }).waitFor()

  await decide('通过')
  // The page stayed open while the desk decided. Leaving the tab and coming back lets the trips
  // show the new state.
  await openTab(page, '发现')
  await openTab(page, '行程')
  await page.getByRole('button', { name: new RegExp(`${EVENT}.*还有 \\d+ 天`) }).click()
  await page.getByText('大冬树垭口').first().waitFor()
})

test('a registration that the organiser refuses is gone from the trips, and the event says so', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, SUHE)
  await page.goto(`${server.url}/event-detail?eventId=event-qilian`)
  await register(page)
  await decide('拒绝')
  await page.goto(server.url)
  await openTrips(page)
  await press(page, '我的赛段')
  await page.goBack()
  // Either text shows that a page has been drawn, and first() allows for both at once. Before
  // that, a count of 0 for 待审核 would prove nothing.
  await page.getByText('其他活动').or(page.getByText('为探索而生 · 让每一次出行，都成为故事')).first().waitFor()
  await expect.poll(() => page.getByText('待审核').count()).toBe(0)
  await page.goto(`${server.url}/event-detail?eventId=event-qilian`)
  await page.getByText('报名未通过').waitFor()
})

test('a registration that was corrected after a lost answer is never taken for received', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, LINYUAN)
  await page.goto(`${server.url}/explore-activity?activityId=activity-corridor`)
  await press(page, '报名')
  await page.getByText('已带入').first().waitFor()
  // The POST arrives but its answer is lost, and as GET requests fail too, the page can't find
  // out. The phone number is then changed, so the server holds 13900001111 while the form says
  // 13711112222.
  server.moods.loseAnswer({ method: 'POST', path: '/registration' })
  server.moods.unreachable({ method: 'GET' })
  await press(page, '提交报名')
  await page.getByText('网络不好，请稍后重试。').waitFor()
  await fill(page, '联系人电话', '13711112222')
  server.moods.calm()
  // Whether the driver presses again or not: the page hears of what has arrived.
  await page.getByText(/组织方收到的可能是之前提交的内容，可以取消报名后重新提交。/).waitFor()
  await press(page, '知道了')

  await press(page, '取消报名')
  // The page and the alert both have a button of this name, so the confirming one is looked up
  // inside the alert.
  await page.getByRole('alert').getByRole('button', { name: '取消报名' }).click()
  await press(page, '报名')
  await press(page, '提交报名')
  await page.getByText('报名已提交').waitFor()
  // Object() makes a request without a body give undefined here instead of throwing.
  const numbers = server.state
    .requestsTo('/activity-corridor/registration')
    .filter(({ method }) => method === 'POST')
    .map(({ body }) => Object(body).emergency_phone)
  // Exactly two POSTs may have been sent: the one whose answer was lost, and the corrected one
  // after cancelling. Sending the corrected form on its own while the first still stood would add
  // a third entry.
  expect(numbers).toEqual(['13900001111', '13711112222'])
})

test('a navigator accepts on their own phone what a driver has named them for', async () => {
  const driver = await openApp(await newPhone())
  await beginSignedIn(driver, LINYUAN)
  await driver.goto(`${server.url}/event-detail?eventId=event-kumtag`)
  await press(driver, '报名')
  await driver.getByText('已带入').first().waitFor()
  await fill(driver, '领航员', '苏禾')
  // The second phone signs in with this same number, and there the request to navigate must turn
  // up.
  await fill(driver, '领航员手机号（选填）', SUHE)
  await tick(driver, /仅用于为我办理本次活动的保险/)
  await press(driver, '提交报名')
  await driver.getByText('报名成功').waitFor()

  const navigator = await openApp(await newPhone())
  await beginSignedIn(navigator, SUHE)
  await openTrips(navigator)
  await navigator.getByText('林远 · 101 号').waitFor()
  await press(navigator, '确认，我是这台车的领航员')
  await navigator.getByRole('button', { name: /库木塔格星空夜航训练/ }).waitFor()
  await expect.poll(() => navigator.getByText('你被登记为领航员').count()).toBe(0)
})

test('a journey: the stage is picked, the drive recorded, stopped, and there to look back at', async () => {
  const phone = await newPhone()
  // Permission and position belong to the context and are set before the app opens, so that the
  // journey has a place to record.
  await phone.grantPermissions(['geolocation'])
  await phone.setGeolocation({ latitude: 40.5, longitude: 94.4, accuracy: 5 })
  const page = await openApp(phone)
  await beginSignedIn(page, LINYUAN)
  await openTab(page, '行程')
  await press(page, '我的赛段')
  await page.getByText('孔雀岩短道').first().waitFor()

  await page.goto(`${server.url}/journeys`)
  await page.getByText('赛段选择').click()
  await page.getByRole('radio', { name: /孔雀岩短道/ }).click()
  await page.getByText('已下载 · 21 个节点').or(page.getByText('SS2 · 孔雀岩短道')).first().waitFor()
  await page.getByRole('button', { name: /尚未开始记录/ }).click()
  await press(page, '开始旅程')
  // Until the server has a track, the missing first entry counts as 0 and the polling goes on.
  // Waiting for a point before the pause keeps the journey from ending empty.
  await expect.poll(() => server.state.tracks.list()[0]?.points.length ?? 0).toBeGreaterThan(0)
  await press(page, '暂停旅程')
  await press(page, '结束旅程')
  await expect.poll(() => server.state.tracks.list()[0]?.finished).toBeTruthy()
  await page.getByRole('button', { name: /尚未开始记录/ }).waitFor()
})
