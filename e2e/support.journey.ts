/*
 * Journeys that act as a user would on the page and then compare what it shows with what the
 * server holds. Through the shared `server` object they cut off a path, offer a version and read
 * stored tracks and feedback. Such a change has to come before the step that is to meet it, so the
 * order of the lines matters.
 */
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, newPhone, openApp, openProfile, openTab, press, server, signIn } from './app'
import { openCapture, openDesk } from './drive'

test('a drive without network is on the server when the data page says so, and not before', async () => {
  const { page, app } = await openDesk(await newDesk(), [])
  await beginSignedIn(app)
  await app.getByRole('button', { name: /^数据同步 已同步/ }).waitFor()
  // Set only after the page has said that all is synced, so whatever waits later comes from this
  // drive.
  server.moods.unreachable({ path: '/tracks' })
  await openCapture(page, app)
  await press(app, '开始轨迹')
  await press(app, '好的，去授权')
  const waiting = app.getByText('待上传').locator('..')
  // Two digits in a row are needed: at 9 the poll goes on, at 10 the drive has enough to stop.
  await expect.poll(() => waiting.innerText()).toMatch(/\d\d/)
  await press(app, '停止轨迹')
  await openTab(app, '我的')
  await app.getByRole('button', { name: /^数据同步 \d+ 条待补传/ }).click()
  await app.getByText(/^还有 \d+ 条待补传$/).waitFor()
  server.moods.calm()
  await press(app, '立即补传')
  await app.getByText('数据全部已同步').waitFor()
  // Without a track this is undefined, which fails the comparison too; three points are the least
  // that passes.
  expect(server.state.tracks.list()[0]?.points.length).toBeGreaterThan(2)
})

test('a browser’s own back button closes what lies on the page, and stays there', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page)
  // Taken before the form opens, so the first step back must close the form without leaving this
  // address.
  const address = page.url()
  await page.getByRole('button', { name: /^反馈问题/ }).click()
  const text = page.getByRole('textbox', { name: '描述' })
  await text.fill('字太小了')
  await page.goBack()
  await text.waitFor({ state: 'detached' })
  expect(page.url()).toBe(address)
  await page.goBack()
  await page.getByText('近期可报名').waitFor()
})

test('feedback is answered, and a new version is offered in between', async () => {
  server.state.versions.offer('remind')
  const page = await openApp(await newPhone())
  await press(page, '同意')
  await page.getByText('发现新版本').waitFor()
  await press(page, '以后再说')
  await openTab(page, '我的')

  await page.getByRole('button', { name: /^我想办活动/ }).click()
  await page.getByText('想办什么').waitFor()
  await page.getByRole('tab', { name: '反馈问题' }).click()
  await press(page, '新功能')
  await page.getByRole('textbox', { name: '描述' }).fill('希望成绩页能按车型筛选一下。')
  await press(page, '登录后提交')
  await signIn(page, '13800000002')
  // The wait begins together with the press, as the event could otherwise pass before anybody
  // listens.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '添加截图')])
  await chooser.setFiles(['coast-road', 'desert-offroad', 'flower-ride'].map((name) => `assets/home-${name}.png`))
  // At once: the phone has yet to make them small enough.
  await press(page, '提交')
  await page.getByText('已收到，谢谢你').waitFor()
  expect(server.state.feedback.all[0]?.screenshots).toHaveLength(3)
  await press(page, '知道了')
  // fetch doesn't reject on an error status, so a refused answer would show only below, as a
  // missing reply.
  await fetch(`${server.url}/dev/feedback`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ reply: '下周上线，到时候告诉你。', status: 'planned' }),
  })

  await page.reload()
  await page.getByRole('button', { name: /^反馈问题 1 条新回复/ }).click()
  await page.getByRole('link', { name: /我的反馈/ }).click()
  await page.getByText(/下周上线/).waitFor()
  await press(page, '返回')
  await page.getByText('报名资料').waitFor()
  await expect.poll(() => page.getByText('1 条新回复').count()).toBe(0)
})

test('a video and a sound are played to their end, and count as seen', async () => {
  const page = await openProfile()
  await page.goto(`${server.url}/tutorials`)
  await page.getByRole('button', { name: /^路书怎么看/ }).click()
  await press(page, '播放视频')
  await page.getByRole('radio', { name: '2 倍速' }).click()
  // Without a video element this is undefined, so the poll goes on until one exists and has ended.
  await expect.poll(() => page.evaluate(() => document.querySelector('video')?.ended)).toBe(true)
  await press(page, '返回')
  await page.getByText('已看').waitFor()

  await page.getByRole('button', { name: /^听懂四种提示音/ }).click()
  await page.getByRole('radio', { name: '2 倍速' }).click()
  await press(page, '播放')
  // The pause button proves that the sound has started; otherwise the play button waited for next
  // could be the one from before.
  await page.getByRole('button', { name: '暂停' }).waitFor()
  await page.getByRole('button', { name: '播放', exact: true }).waitFor()
  await press(page, '返回')
  await expect.poll(() => page.getByText('已看').count()).toBe(2)
})
