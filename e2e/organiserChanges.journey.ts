import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newPhone, openApp, openTab, press, server, setHour } from './app'

// An organiser changes everything while somebody looks at their event, signs up for it and waits for it.

const EVENT = 'event-qilian'
const MINUTE_MS = 60_000

const event = () => {
  const found = server.state.events.get(EVENT)
  if (!found) throw new Error(`No ${EVENT}`)
  return found
}

/** Nobody leaves the page; only its clock goes on. */
const aMinuteLater = (page: Page) => page.clock.runFor(MINUTE_MS + 1000)

test('form, waiver, places, decision, start and cancellation: each page tells the truth within a minute', async () => {
  // A start that is put off past midnight has no countdown.
  setHour(10)
  const phone = await newPhone()
  await phone.clock.install()
  const page = await openApp(phone)
  await beginSignedIn(page, '13800000002')
  event().registration.from = Date.now() + 30 * MINUTE_MS
  server.state.registrations.saveProfile('user-suhe', {
    real_name: '苏禾',
    id_no: '622821199508153321',
    emergency_name: '苏父',
    emergency_phone: '13900002222',
    vehicle_type: '燃油越野车',
  })
  await page.goto(`${server.url}/event-detail?eventId=${EVENT}`)
  await page.getByRole('button', { name: '未开始' }).waitFor()

  // It is opened earlier, then full for a moment.
  event().registration.from = Date.now() - MINUTE_MS
  await aMinuteLater(page)
  await page.getByRole('button', { name: '报名', exact: true }).waitFor()
  const { limit } = event().registration
  event().registration.limit = 1
  await aMinuteLater(page)
  await page.getByText('名额已满').waitFor()
  event().registration.limit = limit
  await aMinuteLater(page)

  await press(page, '报名')
  await page.getByRole('checkbox', { name: /仅用于为我办理本次活动的保险/ }).click()
  await press(page, '没去过')
  await press(page, '汽车组')
  await page.getByLabel('血型', { exact: true }).fill('O')
  await page.getByRole('checkbox', { name: /已阅读并同意/ }).click()
  const form = server.state.registrations.forms[EVENT]
  if (!form) throw new Error('The event has no form')
  form.waiver = { text: '五、夜间赛段由有经验的车手驾驶。', version: '2026-2' }
  form.questions.push({ id: 'night', title: '开过夜路吗？', kind: 'text', options: [], required: true })
  await press(page, '提交报名')
  await page.getByText(/更新了《参与须知与免责声明》/).waitFor()
  await page.getByLabel('开过夜路吗？', { exact: true }).fill('开过')
  await page.getByRole('link', { name: '《参与须知与免责声明》' }).click()
  await page.getByText(/夜间赛段由有经验的车手驾驶/).waitFor()
  await page.getByRole('checkbox', { name: /已阅读并同意/ }).click()
  await press(page, '提交报名')
  await page.getByText('报名已提交').waitFor()
  await press(page, '知道了')
  await page.getByText('已报名 · 等待审核').waitFor()

  const { registrations } = server.state
  const entry = registrations.list()[0]
  expect(entry?.targetId).toBe(EVENT)
  if (entry) registrations.decide(entry, event(), true)
  await aMinuteLater(page)
  await page.getByText('你已加入').waitFor()

  // The card counts down to the first stage of the demo event, whose organiser puts it off.
  await page.goto(server.url)
  await openTab(page, '行程')
  await press(page, '跳过')
  await page.getByText('你平时怎么出行？').waitFor({ state: 'detached' })
  await openTab(page, '行程')
  const minutesLeft = async () =>
    Number.parseInt(
      (await page
        .getByText(/^\d\d?:\d\d$/)
        .first()
        .textContent()) ?? '',
      10,
    )
  expect(await minutesLeft()).toBeLessThan(20)
  server.state.events.moveStart('stage-yadan-1', Date.now() + 40 * MINUTE_MS)
  await aMinuteLater(page)
  await expect.poll(minutesLeft).toBeGreaterThan(25)

  // What is called off counts down to nothing.
  const demo = server.state.events.get('event-yadan')
  if (demo) demo.status = 'cancelled'
  await aMinuteLater(page)
  await page.getByText('已取消').first().waitFor()
  expect(await page.getByText(/^\d\d?:\d\d$/).count()).toBe(0)
})
