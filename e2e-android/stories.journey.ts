/*
 * Two journeys in which unfinished writing outlasts a kill, one for a story and one for a
 * contributed route. Both send the app to the background, wait until the phone's files hold the
 * text, then kill it and come back through a link.
 */
import {
  expect,
  fill,
  kill,
  openRoute,
  phone,
  press,
  pressBack,
  see,
  server,
  start,
  startSignedIn,
  stored,
  switchApp,
  test,
  until,
} from './app'

test('a story is written, changed over a kill and a back key, and shared as a file', async () => {
  await startSignedIn()
  server.state.stories.writingMs = 200
  server.state.results.release('stage-yadan-1', 'final')
  await openRoute('/story-compose?eventId=event-yadan&stageId=stage-yadan-1')
  await press('开始写')
  await press('编辑')
  await fill('段落', '写了一小时。')
  await switchApp('background')
  // The kill must wait for this, or it could come before the draft is written.
  await stored(/写了一小时。/)
  await kill()

  await start({ link: `ranvik://story?id=${server.state.stories.list()[0]?.id}` })
  await see('接着上次没保存的修改。')
  // Back with unsaved changes asks first, and going on with the edit must keep the paragraph,
  // which is checked on the server after saving.
  await pressBack()
  await see('放弃修改？')
  await press('继续编辑')
  await press(/^在这里插入/)
  await press('图片')
  await press('保存')
  await see('已保存。')
  const [story] = server.state.stories.list()
  expect(story?.blocks.some(({ text }) => text === '写了一小时。')).toBe(true)
  expect(story?.photos).toHaveLength(1)

  await press('导出')
  await press('导出网页文件')
  await until('the file in the share sheet', () => phone.shared.length === 1)
})

test('a route that was begun is there after a kill, and is sent', async () => {
  await startSignedIn()
  await openRoute('/route-contribute-edit')
  await press(/^用我走过的一段旅程/)
  await press(/^魔鬼城环线试车/)
  await see('19 公里')
  await press('下一步：基本信息')
  await press(/^旅游探索/)
  await fill('名称', '雅丹日落')
  await press('自驾')
  await switchApp('background')
  // The name and the transport were entered one after the other, so this matches only a draft that
  // holds both.
  await stored(/"name":"雅丹日落","transport":"drive"/)
  await kill()

  await start({ link: 'ranvik://route-contribute-edit?resume=1' })
  await press('下一步：基本信息')
  await press('下一步：为什么推荐')
  await fill('一句话卖点', '追着影子走')
  await fill('亮点 1', '终点正对落日')
  await press('下一步：照片')
  await press('添加照片')
  await press('这些照片是我拍的，同意平台在 App 和官网使用')
  await press('下一步：确认提交')
  await press('我已阅读并同意《路线贡献说明》')
  await press('提交投稿')
  await see('已提交')
  expect(server.state.contributions.list('user-linyuan')[0]?.route).toMatchObject({
    name: '雅丹日落',
    author_name: '老林在路上',
    photos: [{ key: expect.any(String) }],
  })
})
