import type { FrameLocator } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newDesk, press, server } from './app'
import { openDesk } from './drive'

/** With the open viewfinder, and back to the roadbook. */
async function takePhotos(app: FrameLocator, many: number): Promise<void> {
  const shutter = app.getByRole('dialog').getByRole('button', { name: '拍照' })
  for (let photo = 1; photo <= many; photo += 1) {
    await shutter.click()
    await app.getByRole('img', { name: `已拍 ${photo} 张` }).waitFor()
  }
  await press(app, '收起取景框，回到路书')
}

/** The server has a place of the drive from after that time, so the app had one, and no kill takes it. */
const sentAfter = (time: number) =>
  expect.poll(() => server.state.tracks.list()[0]?.points.some((point) => point.device_time > time)).toBe(true)

test('photos of a drive outlast a kill, and go to the cloud after a yes', async () => {
  const desk = await newDesk()
  await desk.clock.install()
  const { page, app } = await openDesk(desk, [])
  const photos = () => server.state.photos.list()
  await beginSignedIn(app)
  // The first box, however long the photos take. A car that stands has fixes that differ as well.
  await page.evaluate('ranvikDesk.beginStage()')
  // Its roadbook comes first.
  await press(app, '好的，去授权')
  await sentAfter(Date.now())
  await press(app, '拍照')
  await press(app, '知道了')
  await press(app, '好的，去授权')
  await takePhotos(app, 3)
  await app.getByRole('button', { name: '拍照，本段已拍 3 张' }).waitFor()

  // A kill may cost the last two seconds of the track, and the photos' places with them.
  await sentAfter(Date.now())
  await page.evaluate('ranvikDesk.killApp()')
  await page.evaluate("ranvikDesk.openApp('/roadbook-mode')")
  await app.getByRole('button', { name: '拍照，本段已拍 3 张' }).waitFor()
  await press(page, '组织方结束')
  await press(app, '知道了')
  await expect.poll(() => server.state.tracks.list()[0]?.finished).toBe(true)

  // At once on any network, since the user waits for it.
  await page.getByText('无线网络').click()
  await page.evaluate("ranvikDesk.openApp('/stage-complete')")
  await app.getByText('本段照片 · 3 张').waitFor()
  await app.getByText('✓ 已全部上传').waitFor()
  await app.getByRole('checkbox', { name: '选择这张上传' }).first().click()
  await press(app, '同意并上传选中的 1 张')
  await app.getByText('已上传 1 张 · 2 张只在手机上').waitFor()
  const [first] = photos()
  expect(first).toMatchObject({ stageId: 'stage-yadan-1', roadbookSeqNo: 1 })
  const near = server.state.tracks.list()[0]?.points.filter(({ lat, lng }) => lat === first?.lat && lng === first.lng)
  expect(near?.length).toBeGreaterThan(0)

  // What didn't arrive goes on by itself, on the network that the yes was given on.
  const refused = server.moods.refuse(503, { path: '/photos' })
  await press(app, '全选')
  await press(app, '同意并上传选中的 2 张')
  // They wait before the first try, too.
  await expect.poll(() => server.state.requestsTo('/photos').some(({ status }) => status === 503)).toBe(true)
  await app.getByText('已上传 1 张 · 2 张等待上传（赛段数据传完后上传）').waitFor()
  refused()
  // The next try comes after 30 seconds, with one of the passes that come every ten.
  await page.clock.runFor(41_000)
  await expect.poll(() => photos().length).toBe(3)

  await press(app, '看照片，第 1 张')
  await press(app, '删云端')
  await app.getByRole('alert').getByRole('button', { name: '删云端' }).click()
  await app.getByText('云端已删除，只在手机上').waitFor()
  await press(app, '关闭')
  await press(app, '看照片，第 2 张')
  await press(app, '删除')
  await app.getByRole('alert').getByRole('button', { name: '删除' }).click()
  await app.getByText('本段照片 · 2 张').waitFor()
  await expect.poll(() => photos().length).toBe(1)
})
