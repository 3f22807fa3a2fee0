/*
 * Exchanges group messages across a loss of network, and follows the count of unread notices from
 * the phone to the server.
 */
import {
  expect,
  fill,
  openRoute,
  press,
  pressBack,
  see,
  server,
  setConnected,
  start,
  startSignedIn,
  test,
  until,
} from './app'

const GROUP = '@TGS#event-yadan'

test('a driver talks in the group, loses the network, and finds what was said meanwhile', async () => {
  await startSignedIn()
  await press('消息，2 条未读')
  await press(/雅丹魔鬼城穿越体验赛/)
  await see('医疗点在营地入口右侧，发车前量一次血压，五分钟就好。')
  await fill('消息', '马上到东门')
  await press('发送')
  await until('the message on the server', () => server.state.chat.newest(GROUP).at(-1)?.text === '马上到东门')
  await see('马上到东门')

  setConnected(false)
  // Said while the phone is offline, so the app can only get it by catching up after the network
  // returns.
  server.state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-0', text: '风口封闭十分钟' })
  await fill('消息', '收到')
  await press('发送')
  await see(/^没发出去：/)
  setConnected(true)
  await see('风口封闭十分钟')
  // The text isn't filled in again: what failed to go out must still be there to send.
  await press('发送')
  await until('the second message', () => server.state.chat.newest(GROUP).at(-1)?.text === '收到')
  await pressBack()
  await see('进行中')
})

test('a notice opens from its link, and the list marks the rest', async () => {
  await startSignedIn()
  const { id } = server.state.notices.of('user-linyuan')[0] ?? {}
  await start({ link: `ranvik://notification?notification_id=${id}` })
  // Opening one notice by its link must leave exactly 1 unread; '全部已读' then brings the count to 0.
  await until('the mark on the server', () => server.state.notices.unread('user-linyuan') === 1)
  await openRoute('/notifications')
  await press('全部已读')
  await until('all read', () => server.state.notices.unread('user-linyuan') === 0)
  expect(server.state.notices.devices.size).toBe(0)
})
