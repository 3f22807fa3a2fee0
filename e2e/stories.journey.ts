/*
 * Takes a written story and a contributed route through their whole lives in the browser, with the
 * network failing, stalling or losing answers on the way. Actions go through the page, while the
 * server's state is changed directly for what others do: finishing the writing, editing on another
 * phone, deleting, or asking for more. The story tests share writeStory, which signs in and ends
 * in the open editor. What the server has stored then tells whether the page's messages are true.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import { beforeEach, expect, test } from 'vitest'
import { isInSight, openProfile, press, server, signIn } from './app'

const STAGE = 'stage-yadan-1'

beforeEach(() => {
  // An hour, so that the page about the writing stays until a test itself declares the story
  // ready.
  server.state.stories.writingMs = 3_600_000
  server.state.results.release(STAGE, 'final')
})

/** From the invitation among the results to the written story. */
async function writeStory(page: Page): Promise<void> {
  await signIn(page, '13800000001')
  await page.getByRole('button', { name: '赛事档案' }).click()
  await page.getByRole('button', { name: /SS1 魔鬼城环线 成绩已公布/ }).click()
  await press(page, '最后一段路印象最深，重点写')
  await press(page, '开始写')
  await page.getByText('正在写你的旅程故事').waitFor()
  // Only after the waiting page was seen; set earlier, the story could be there before it.
  for (const story of server.state.stories.list()) story.readyAt = Date.now()
  await press(page, '投稿到官网')
  await press(page, '返回')
  await press(page, '编辑')
}

const paragraph = (page: Page) => page.getByRole('textbox', { name: '段落' }).first()
const save = (page: Page) => page.getByRole('button', { name: '保存', exact: true }).first().click()
/**
 * Reads the server's copy, not the page's, and is undefined while there is no story.
 */
const stored = () => server.state.stories.list()[0]?.blocks.find(({ type }) => type === 'paragraph')?.text

test('a story: written, changed with a photo, taken back, exported, sent to the website and withdrawn', async () => {
  const page = await openProfile()
  await writeStory(page)
  await paragraph(page).fill('我自己写的开头。')
  await page.getByRole('button', { name: '在这里插入' }).nth(1).click()
  // The wait for the chooser begins together with the press: after the press, its event could
  // already be over.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '图片')])
  await chooser.setFiles('docs/desk.png')
  await page.getByRole('textbox', { name: '图片说明' }).fill('出发前')
  await save(page)
  await page.getByText('已保存。').waitFor()
  expect(server.state.stories.list()[0]?.photos[0]).toMatchObject({ width: expect.any(Number) })

  await press(page, '更多')
  await page.getByRole('menuitem', { name: '恢复 AI 原稿' }).click()
  await page.getByText(/^已恢复成 AI 原稿/).waitFor()
  await press(page, '更多')
  await page.getByRole('menuitem', { name: '恢复我修改的那一份' }).click()
  await page.getByText('我自己写的开头。').waitFor()

  // One sheet at a time, and a closed one stays closed.
  await press(page, '导出')
  await press(page, '更多')
  await press(page, '更多')
  expect(await page.getByRole('button', { name: '导出PDF' }).count()).toBe(0)
  await press(page, '导出')
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, '导出PDF')])
  // Latin-1 turns each byte into one character, so the first five bytes can be compared with a
  // PDF's opening mark.
  expect((await readFile(await download.path())).toString('latin1', 0, 5)).toBe('%PDF-')

  await press(page, '投稿到官网')
  await press(page, '提交投稿')
  await page.getByText('请先阅读并同意投稿说明').waitFor()
  await page.getByRole('checkbox').click()
  // The submission arrives and only its answer is lost, so the page reports a failed network while
  // the server already has the story under the old name. Calling calm ends this.
  const calm = server.moods.loseAnswer({ path: '/site-submission' })
  await press(page, '提交投稿')
  await page.getByText('网络不通，联网后再试。').waitFor()
  // What has arrived carries the name that the writer wants to leave out by now.
  await page.getByRole('switch', { name: '匿名' }).click()
  calm()
  await page.getByText('官网收到的是之前提交的内容，署名「老林在路上」。要改，先撤回再重新投稿。').waitFor()
  await press(page, '知道了')
  await press(page, '撤回投稿')
  await press(page, '撤回')
  await press(page, '重新投稿')
  await page.getByText('署名 Ranvik参与者').waitFor()
})

test('a failing network, another phone and the way back take nothing that was typed', async () => {
  const page = await openProfile()
  await writeStory(page)
  await paragraph(page).fill('写了很久的一段。')
  const calm = server.moods.add({ kind: 'unreachable' })
  // The editor has a save button at either end, and the failure has to be readable from both.
  for (const where of ['first', 'last'] as const) {
    const button = page.getByRole('button', { name: '保存', exact: true })[where]()
    await button.click()
    const outcome = page.getByText('网络不通，联网后再试。')
    await outcome.waitFor()
    // Both: it is where one looks, and one can press again.
    await expect.poll(() => Promise.all([outcome, button].map(isInSight))).toEqual([true, true])
  }
  // Both saves failed, so the text found after the reload can only have been kept in the browser.
  await page.reload()
  calm()
  await page.getByText('接着上次没保存的修改。').waitFor()
  expect(await paragraph(page).inputValue()).toBe('写了很久的一段。')

  // The stored story changes behind the open editor, so the next save meets a conflict and has to
  // ask which text stays.
  server.state.stories.editElsewhere()
  await save(page)
  await press(page, '留下我现在写的')
  await page.getByText('已保存。').waitFor()
  expect(stored()).toBe('写了很久的一段。')

  await press(page, '编辑')
  await paragraph(page).fill('只想试试。')
  // Going back with unsaved text asks first. Staying keeps what was typed, and giving it up
  // returns to the last saved paragraph.
  await page.goBack()
  await press(page, '继续编辑')
  expect(await paragraph(page).inputValue()).toBe('只想试试。')
  await press(page, '放弃修改')
  await press(page, '放弃')
  await page.getByText('写了很久的一段。').waitFor()

  await press(page, '编辑')
  await paragraph(page).fill('再写一小时。')
  // The story vanishes while it is being edited. The save can't succeed any more, yet the typed
  // text must stay until the writer agrees to drop it.
  for (const story of server.state.stories.list()) server.state.stories.delete(story)
  await save(page)
  await page.getByText('这篇故事已经删除').waitFor()
  await press(page, '不用留了，删掉')
  await press(page, '先留着')
  await page.getByText('再写一小时。').waitFor()
})

test('a story with nine photos is written to its end on a network that stalls', async () => {
  const page = await openProfile()
  await writeStory(page)
  const photos = page.getByRole('textbox', { name: '图片说明' })
  const insert = async (count: number) => {
    await page.getByRole('button', { name: '在这里插入' }).nth(1).click()
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '图片')])
    await chooser.setFiles(Array(count).fill('docs/desk.png'))
  }
  // Three uploads are answered: the count goes 2, 1, 0. The fourth makes it -1 and gets a promise
  // that never settles, so the rest hang without an error.
  let answers = 3
  const held = () => {
    answers -= 1
    return answers < 0 ? new Promise<void>(() => {}) : Promise.resolve()
  }
  const calm = server.moods.add({ kind: 'slow', method: 'POST', path: '/photos', held })
  await insert(9)
  // Counted from zero: the third photo is in, and the upload after it is stalled.
  await photos.nth(2).waitFor()
  await paragraph(page).fill('边传边写。')
  // Left on the phone, and gone on with.
  await page.goBack()
  await press(page, '先留在手机上')
  await page.getByText('全部成绩').waitFor()
  await page.goto(`${server.url}/stories`)
  await page.getByRole('button', { name: /SS1 魔鬼城环线/ }).click()
  await page.getByText('接着上次没保存的修改。').waitFor()
  expect([await paragraph(page).inputValue(), await photos.count()]).toEqual(['边传边写。', 3])

  // The six that are missing from nine. The answers are used up, so none of them gets through and
  // only the stop button ends the waiting.
  await insert(6)
  await page.getByText('正在上传图片…').waitFor()
  await press(page, '停止')
  await page.getByText('6 张图片没传上去，可以再试一次。').waitFor()
  // The failed photos must not block saving the text and the three that arrived.
  await save(page)
  await page.getByText('已保存。').waitFor()
  expect(stored()).toBe('边传边写。')

  calm()
  await press(page, '编辑')
  await insert(6)
  await photos.nth(8).waitFor()
  await save(page)
  await page.getByText('已保存。').waitFor()
  // Three from before the stall and six from the last attempt, with none lost or doubled.
  expect(server.state.stories.list()[0]?.blocks.filter(({ type }) => type === 'photo')).toHaveLength(9)
})

test('a route: begun today, finished tomorrow, sent back with remarks and sent again', async () => {
  const page = await openProfile()
  await signIn(page, '13800000002')
  await page.goto(`${server.url}/route-contribute`)
  await press(page, '贡献一条路线')
  await page.getByRole('radio', { name: /用我走过的一段旅程/ }).click()
  await page.getByRole('radio', { name: /魔鬼城环线试车/ }).click()
  await page.getByText('19 公里', { exact: true }).waitFor()
  // The source is changed after a journey was already chosen; the route is then made from the two
  // places.
  await page.getByRole('radio', { name: /按地点添加/ }).click()
  for (const place of ['永宁门', '安定门']) {
    await page.getByRole('textbox', { name: '搜索地点' }).fill(place)
    await press(page, '搜索')
    // The name has to stand first and the city right after it, so other results that merely
    // contain the name don't match.
    await page.getByRole('button', { name: new RegExp(`^${place}\\s*西安`) }).click()
  }
  await press(page, '骑行')
  await press(page, '生成路线')
  await page.getByText('2 个地点，平台生成').waitFor()
  await press(page, '下一步：基本信息')
  await page.getByRole('radio', { name: /旅游探索/ }).click()
  await page.getByRole('textbox', { name: '名称' }).fill('古城墙半圈')
  await press(page, '存草稿')
  await page.getByText('只存在这台手机上，还没提交').waitFor()

  // The draft was never submitted, so the reload shows that the phone itself keeps it.
  await page.reload()
  await press(page, '继续填写草稿')
  await press(page, '下一步：基本信息')
  await press(page, '下一步：为什么推荐')
  await page.getByRole('textbox', { name: '一句话卖点' }).fill('一小时看完南城墙')
  await page.getByRole('textbox', { name: '亮点 1' }).fill('傍晚逆光最好')
  await press(page, '下一步：照片')
  await press(page, '下一步：确认提交')
  await page.getByRole('textbox', { name: '署名' }).fill('山路老张')
  await page.getByRole('checkbox').click()
  await press(page, '提交投稿')
  await press(page, '好')

  const offered = () => server.state.contributions.list('user-suhe')
  // Decided directly on the server, in place of the people who look through contributions.
  server.state.contributions.decide(offered()[0]?.id ?? '', 'needs_info')
  await page.goto(`${server.url}/site-submissions`)
  await page.getByRole('button', { name: /^贡献的路线/ }).click()
  await page.getByRole('button', { name: /古城墙半圈.*需补充/s }).click()
  await page.getByText('路线很好！请补两张沿途的照片，再写一下哪里能停车。', { exact: true }).waitFor()
  await page.getByRole('radio', { name: /导入路线/ }).click()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '选择文件')])
  // The file is made in memory. Its ending is in capitals, and the name has to come through
  // unchanged to the last check.
  await chooser.setFiles({ name: '城墙.GPX', mimeType: 'application/gpx+xml', buffer: Buffer.from('<gpx/>') })
  await page.getByText(/^城墙\.GPX/).waitFor()
  // Leaves with the new file chosen but not sent, and the way back in must still have it.
  await page.goBack()
  await press(page, '继续改')
  for (const step of ['基本信息', '为什么推荐', '照片', '确认提交']) await press(page, `下一步：${step}`)
  await page.getByRole('checkbox').click()
  await press(page, '改好了，重新提交')
  await press(page, '好')
  // An array has to match in length too, so sending again must update the one contribution and not
  // add a second.
  expect(offered()).toMatchObject([{ status: 'pending', route: { source: 'file', source_file: { name: '城墙.GPX' } } }])
})
