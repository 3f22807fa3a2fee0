/*
 * Two journeys about help with a broken connection: feedback that is sent at the second try and
 * answered, and tutorials read again offline. The answer is put straight into the server's state.
 */
import {
  element,
  expect,
  fill,
  kill,
  openRoute,
  phone,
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

test('feedback with a screenshot waits for the network, and its answer is found', async () => {
  await startSignedIn('13800000002')
  phone.picks.pictures = 1
  await press(/^反馈问题/)
  await press('产品缺陷')
  await fill('描述', '夜里打开路书，屏幕太亮了，晃眼。')
  await press('添加截图')
  await element('the screenshot', ({ props }) => props.accessibilityLabel === '删掉这张截图')
  setConnected(false)
  await press('提交')
  await see('网络不通，联网后再试。')
  setConnected(true)
  // Nothing is filled in again, so the description and the screenshot must have outlasted the
  // failed try.
  await press('提交')
  await see('已收到，谢谢你')
  const [sent] = server.state.feedback.all
  expect(sent?.screenshots.map(({ name }) => name)).toEqual(['screenshot-1.jpg'])
  if (sent) server.state.feedback.answer(sent, { status: 'planned', reply: '下个版本加夜间模式。' })
  await press('知道了')
  await openRoute('/my-feedback')
  await see(/下个版本加夜间模式/)
  // The page can show the reply before the server has heard that it was read, hence the wait.
  await until('the mark on the server', () => server.state.feedback.listOf('user-suhe').unread_count === 0)
})

test('tutorials are there without network, and what was read stays marked over a kill', async () => {
  await startSignedIn()
  await openRoute('/tutorials')
  await press(/^出发前要做的三件事/)
  await see('路上会怎样')
  await pressBack()
  await see('已看')
  await kill()
  setConnected(false)
  await start({ link: 'ranvik://tutorials' })
  await see('没连上网，显示的是上次的列表；视频要联网才能播放。')
  await see('已看')
})
