/*
 * Follows chat messages, reports and notices between the people of one event, with several
 * signed-in pages open at once. One page acts and another has to show the effect, while
 * `server.state` plays what no page here can do, such as a takeover by another phone or a message
 * from a further driver. Unread counts are read from the server too. Pages stay where the last
 * step left them, so each step relies on the screen before it.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import {
  beginSignedIn,
  hold,
  isInSight,
  newDesk,
  newPhone,
  openApp,
  openProfile,
  openTab,
  press,
  server,
  signIn,
} from './app'

const GROUP = '@TGS#event-yadan'
const EVENT = '雅丹魔鬼城穿越体验赛'

/**
 * Returns only once the message field is there, so the caller can write at once. Each call opens a
 * page of its own, which lets two users talk within one test.
 */
async function openGroup(identity: string): Promise<Page> {
  const page = await openProfile()
  await signIn(page, identity)
  await openTab(page, '消息')
  await page.getByRole('button', { name: EVENT }).click()
  await page.getByPlaceholder('说点什么…').waitFor()
  return page
}

const write = (page: Page, text: string) => page.getByPlaceholder('说点什么…').fill(text)
/**
 * The exact match keeps a longer text that contains the words from counting. As the locator stands
 * for one element, a message shown twice makes the wait fail.
 */
const see = (page: Page, text: string) => page.getByText(text, { exact: true }).waitFor()
const unread = (userId: string) => server.state.chat.unreadOf(userId, GROUP)

test('two drivers talk, through a dead spot and a change of phones, and nothing is lost or doubled', async () => {
  const lin = await openGroup('13800000001')
  const su = await openGroup('13800000002')
  await write(lin, '东门还有车位吗？')
  await press(lin, '发送')
  await see(su, '东门还有车位吗？')
  await expect.poll(() => unread('user-suhe')).toBe(0)

  // While another page lies over the chat nothing counts as read.
  await su.getByRole('button', { name: '群信息' }).last().click()
  // Waits until the other page really covers the chat. Sent earlier, the next message could still
  // be counted as read.
  await su.getByText('参与者 · 26').waitFor()
  await write(lin, '我停在三号区了')
  await press(lin, '发送')
  await expect.poll(() => unread('user-suhe')).toBe(1)
  await press(su, '返回')
  await see(su, '我停在三号区了')
  await expect.poll(() => unread('user-suhe')).toBe(0)

  // Cuts off this user's browser context alone; the other driver stays connected.
  await su.context().setOffline(true)
  await write(su, '在山谷里写的')
  await press(su, '发送')
  await su.getByText('没发出去：网络不通，联网后再试。').waitFor()
  // Said while the phone is offline. It must turn up after the connection returns, without a press
  // or a reload.
  server.state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-0', text: '谷里的人听得到吗' })
  expect(await su.getByPlaceholder('说点什么…').inputValue()).toBe('在山谷里写的')
  await su.context().setOffline(false)
  await see(su, '谷里的人听得到吗')
  // Sends the draft that stayed in the field after the failed try; nothing is typed again.
  await press(su, '发送')
  await see(lin, '在山谷里写的')
  expect(await su.getByPlaceholder('说点什么…').inputValue()).toBe('')

  server.state.chat.takeOver('user-linyuan')
  await lin.getByText(/群聊断开了/).waitFor()
  // Sending from the phone that lost the chat takes it back: the message arrives, and the notice
  // of the broken connection goes.
  await write(lin, '换回这台手机')
  await press(lin, '发送')
  await see(su, '换回这台手机')
  await lin.getByText(/群聊断开了/).waitFor({ state: 'detached' })
  const texts = server.state.chat.newest(GROUP).map(({ text }) => text)
  // In the order of arrival at the server. The words from the valley stand after the other
  // driver's, because their first sending failed and only the second got through.
  const said = ['东门还有车位吗？', '我停在三号区了', '谷里的人听得到吗', '在山谷里写的', '换回这台手机']
  // Only the last five are compared, as the group may hold earlier messages.
  expect(texts.slice(-5)).toEqual(said)
  for (const text of said) expect(await su.getByText(text, { exact: true }).count()).toBe(1)
})

test('the other phone has the chat until the key for it is pressed; who is put out of a group is told', async () => {
  const su = await openGroup('13800000002')
  server.state.chat.takeOver('user-suhe')
  await su.getByText(/群聊断开了/).waitFor()
  await press(su, '返回')
  await su.getByText('群聊在你的另一部手机上打开着，这里收不到新消息。').waitFor()
  // Opening the group again must not take the chat back from the other phone. The check further
  // down still expects no connection, and only the key restores it.
  await su.getByRole('button', { name: EVENT }).click()
  await su.getByText(/群聊断开了/).waitFor()
  await press(su, '返回')
  expect(server.state.chat.isConnected('user-suhe')).toBe(false)
  await press(su, '重连')
  await su.getByRole('button', { name: '重连' }).waitFor({ state: 'detached' })
  expect(server.state.chat.isConnected('user-suhe')).toBe(true)

  await su.getByRole('button', { name: EVENT }).click()
  await write(su, '还在吗')
  const group = server.state.groups.get(GROUP)
  // Changed on the server alone, so the open page knows nothing of it until its next message is
  // turned down.
  if (group) group.people = group.people.filter(({ userId }) => userId !== 'user-suhe')
  await press(su, '发送')
  await see(su, '你不在这个群里。')
  expect(await su.getByPlaceholder('说点什么…').count()).toBe(0)
})

test('the organiser announces, silences and syncs; a driver reads the crew alone, and reports a message', async () => {
  const boss = await openGroup('13800000009')
  const su = await openGroup('13800000002')
  await boss.getByRole('button', { name: '群信息' }).last().click()
  await press(boss, '修改群公告')
  await boss.getByRole('textbox', { name: '群公告' }).fill('SS1 发车改到 9:30，东门集合')
  // Refuses one request and then lets the path work again. The text is not filled in anew before
  // the second press, so the form has to keep it through the failure.
  const calm = server.moods.refuse(503, { path: '/manage', times: 1 })
  await press(boss, '保存')
  await boss.getByText('操作没有成功，请稍后再试。').waitFor()
  calm()
  await press(boss, '保存')
  await boss.getByText('群公告已更新，群里每个人都能看到。').waitFor()
  await boss.getByText('按名单同步成员').click()
  const synced = boss.getByText('已按名单同步：群里现在 32 / 33 人。')
  await synced.waitFor()
  // An element can count as visible while it lies outside the part scrolled into view, so its
  // place on the screen is checked separately.
  await expect.poll(() => isInSight(synced)).toBe(true)
  await boss.getByRole('switch', { name: '全员禁言' }).click()
  await press(boss, '开启禁言')
  await boss.getByRole('switch', { name: '全员禁言', checked: true }).waitFor()

  await write(su, '收到')
  await press(su, '发送')
  await see(su, '活动负责人开了全员禁言，现在只有负责人能发消息。')
  await su.getByText('SS1 发车改到 9:30，东门集合').waitFor()

  await see(su, '有人多带了一根拖车绳吗？')
  // A locator is looked up anew at each use, so it may be made before the key exists. Holding the
  // message brings the key up.
  const report = su.getByRole('button', { name: '举报', exact: true })
  await hold(su.getByText('有人多带了一根拖车绳吗？'), report)
  await report.click()
  await su.getByRole('radio', { name: '广告、引流' }).click()
  await su.getByPlaceholder('补充说明（选填）').fill('一直发广告')
  // Beside the sheet, as one hides a keyboard.
  await su.mouse.click(180, 20)
  await press(su, '提交举报')
  await su.getByText('已收到举报，我们会在 24 小时内处理。').waitFor()
  await press(su, '知道了')
  const sent = { by: 'user-suhe', reason: 'ad', detail: '一直发广告', content: '有人多带了一根拖车绳吗？' }
  // The array has to hold exactly this one report, though the report may have further fields. The
  // content shows that the words of the message went along with it.
  expect(server.state.reports).toMatchObject([sent])

  await su.getByRole('button', { name: '群信息' }).last().click()
  await su.getByRole('switch', { name: '只看组织方消息' }).click()
  await press(su, '返回')
  // The filter has to leave this message standing while the driver's question goes. The count of 0
  // alone would also be met by an empty chat.
  await see(su, '够了，出沙区记得补气。')
  expect(await su.getByText('有人多带了一根拖车绳吗？').count()).toBe(0)
})

test('a notice arrives, is counted on the tab, opens where it leads, and may be silenced at night', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  await page.getByRole('tab', { name: '消息，2 条未读' }).waitFor()
  const desk = await (await newDesk()).newPage()
  await desk.goto(`${server.url}/desk`)
  await press(desk, '主办方发通知')
  // Two notices were unread at the start, so the new one makes three.
  await expect.poll(() => server.state.notices.unread('user-linyuan')).toBe(3)
  await desk.close()

  await openTab(page, '消息')
  await page.getByTestId('notice-entry').click()
  await page.getByTestId('notice-organizer_notice').click()
  await page.getByText('发给全部参赛车组，共 86 人').waitFor()
  await press(page, '返回')
  // This notice leads away to the event's page instead of showing its own text, so the way back is
  // the browser's and not a key of the app.
  await page.getByTestId('notice-roadbook_update').click()
  await page.waitForURL(/event-detail\?eventId=event-yadan/)
  await page.goBack()
  await press(page, '全部已读')
  await page.getByRole('button', { name: '全部已读' }).waitFor({ state: 'detached' })
  await press(page, '返回')
  // The exact name matters: without it `消息，2 条未读` would match as well, and a count left on the tab
  // would go unnoticed.
  await page.getByRole('tab', { name: '消息', exact: true }).waitFor()

  await openTab(page, '我的')
  await press(page, '通知设置')
  await page.getByRole('switch', { name: '成绩' }).click()
  // Has no leading zero and is turned down with a hint at the form `22:00`. The corrected `21:00`
  // below is accepted and is what the server must hold.
  await page.getByRole('textbox', { name: '免打扰从' }).fill('9:00')
  await press(page, '保存')
  await page.getByText('免打扰时间写成 22:00 这样').waitFor()
  await page.getByRole('textbox', { name: '免打扰从' }).fill('21:00')
  await press(page, '保存')
  await page.getByText('已保存').waitFor()
  expect(server.state.notices.preferencesOf('user-linyuan').quiet.start).toBe('21:00')
})

test('a link from a text message opens its notice, and the server counts it as read', async () => {
  const phone = await newPhone()
  const page = await openApp(phone)
  await beginSignedIn(page, '13800000002')
  // The id is taken from the server, so the link points to a notice that this user really has.
  const { id = '' } = server.state.notices.of('user-suhe')[0] ?? {}
  await page.goto(`${server.url}/notification?notification_id=${id}`)
  await page.getByRole('heading', { name: 'SS1 发车推迟' }).waitFor()
  // Polled, since the server may hear of the reading a little after the heading appears.
  await expect.poll(() => server.state.notices.unread('user-suhe')).toBe(1)
})
