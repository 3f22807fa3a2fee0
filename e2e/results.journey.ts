/*
 * Publishes a stage result and follows it to the driver: first the dot on the trips tab, the
 * reasons and the group ranking, then the picture and captions for sharing. The first test
 * publishes at the desk, in a context of its own, while the second sets the release in
 * server.state directly. Both start before anything is out, because what they check is how the
 * driver's page takes up a change.
 */
import { expect, test } from 'vitest'
import { newDesk, openProfile, openTab, press, seeProfile, server, signIn } from './app'

const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

test('a result comes out: a dot leads to it, it says why it is so, and the dot is gone', async () => {
  const page = await openProfile()
  await signIn(page, '13800000002')
  await page.goto(`${server.url}/result-stage?eventId=${EVENT}&stageId=${STAGE}`)
  await page.getByText('成绩未公布').waitFor()
  await page.goto(`${server.url}/profile`)
  await seeProfile(page)
  // The desk publishes only after the overview has been asked for at least twice, so those answers
  // still came without a result.
  await expect.poll(() => server.state.requestsTo('/results/overview').length).toBeGreaterThan(1)

  const desk = await (await newDesk()).newPage()
  await desk.goto(`${server.url}/desk`)
  await desk.getByRole('combobox', { name: '哪个赛段' }).selectOption(STAGE)
  await desk.getByText('初步', { exact: true }).click()
  await expect.poll(() => server.state.results.list()[0]?.release).toBe('preliminary')
  await desk.close()

  await page.reload()
  await page.getByRole('tab', { name: '行程，有新成绩' }).waitFor()
  await page.getByRole('button', { name: '赛事档案' }).click()
  await press(page, '看个人成绩与组别排名')
  await page.getByText('限速区超速').waitFor()
  await page.getByText('计入 0').waitFor()

  await page.getByRole('tab', { name: '组别成绩' }).click()
  await page.getByText(/^我 · #102 苏禾$/).waitFor()
  await expect.poll(() => page.getByRole('listitem').count()).toBe(300)
  // The rank is left open as \d+, while the name and the number 102 must fit.
  const mine = page.getByRole('listitem', { name: /^我，第 \d+ 名，苏禾，102 号/ })
  await mine.scrollIntoViewIfNeeded()
  await press(page, '与前一名 ⇅')
  await page.getByRole('button', { name: '与第一名 ⇅' }).waitFor()

  await press(page, '返回成绩')
  await press(page, '返回我的')
  // Without exact, the name with the dot, 行程，有新成绩, would match as well, and the test would pass
  // with the dot still there.
  await page.getByRole('tab', { name: '行程', exact: true }).waitFor()
  await openTab(page, '行程')
})

test('the picture of a result is saved, in both shapes, and its captions are copied until the day is used up', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  server.state.results.release(STAGE, 'preliminary')
  await page.goto(`${server.url}/result-stage?eventId=${EVENT}&stageId=${STAGE}`)
  await page.getByText('初步成绩').waitFor()
  server.state.results.release(STAGE, 'final')
  await press(page, '生成成绩分享图')
  await press(page, '返回成绩')
  // What the picture had already, the page has as well.
  await page.getByText('初步成绩').waitFor({ state: 'detached' })
  await press(page, '生成成绩分享图')
  const picture = page.getByRole('img', { name: '成绩分享图' })
  await picture.waitFor()
  await page.getByRole('radio', { name: '9:16' }).click()
  await picture.waitFor()
  // The wait for the download has to be in place before the press, or a quick download would be
  // missed. Promise.all starts them in this order.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, '保存到相册')])
  expect(download.suggestedFilename()).toMatch(/^share-card.*story.*\.png$/)
  await page.getByText('已保存到相册。').waitFor()

  await press(page, '获取朋友圈配文')
  // The first set already takes one of the day's five, which leaves 4. Each press takes another,
  // so the press at 1 uses up the last and the button is disabled after it.
  for (const left of [4, 3, 2, 1]) {
    await page.getByText(`今天还能生成 ${left} 次`).waitFor()
    await press(page, '换一批')
  }
  await page.getByText('今天的次数用完了，明天再来').waitFor()
  expect(await page.getByRole('button', { name: '换一批' }).isDisabled()).toBe(true)
  // The page needs this permission before readText() can give back what was copied.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await press(page, '复制「简洁」这条')
  await page.getByText('已复制，打开微信发朋友圈时粘贴即可。').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('魔鬼城环线')
})
