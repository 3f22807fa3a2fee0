/*
 * Loses the server's answer to group messages, stories, offered routes, walks and reports, and
 * checks that the page still ends up showing what the server has. Each test carries one thing
 * through its life: a step creates it, and later ones change, withdraw or finish it, so a step
 * cannot be moved or left out by itself. The path given to `loseAnswer` decides which request is
 * hit, and lengths of server lists show that repeats made no second copy.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { beginSignedIn, newPhone, openApp, openTab, press, server } from './app'
import { button, fill, loseAnswer, signedIn, text } from './lostAnswers'
import { finishTrip, goTo, passCard, setOff } from './trip'

// What a user sends to others: messages, stories, routes and walks.

const LINYUAN = '13800000001'
const SUHE = '13800000002'
const ADMIN = '13800000009'

test('the group of an event', async () => {
  const page = await signedIn(ADMIN)
  await openTab(page, '消息')
  await press(page, '创建活动群')
  // The first press only opens a question. Its key bears the same name as the one on the page, so
  // it is looked for inside the alert.
  await loseAnswer(
    page,
    { path: '/chat/events/' },
    () => page.getByRole('alert').getByRole('button', { name: '创建活动群' }).click(),
    () => button(page, /^祁连山高原探索拉力/),
  )
  // A key that stayed would invite a second attempt at a group that already exists.
  expect(await page.getByRole('button', { name: '创建活动群' }).count()).toBe(0)

  await page.getByRole('button', { name: /^雅丹魔鬼城穿越体验赛/ }).click()
  await page.getByPlaceholder('说点什么…').fill('东门集合')
  await loseAnswer(
    page,
    { path: '/messages/' },
    () => press(page, '发送'),
    () => text(page, '东门集合'),
  )
  // The field has to be empty once the message is there, otherwise the next press would send the
  // same words again.
  expect(await page.getByPlaceholder('说点什么…').inputValue()).toBe('')

  await page.getByRole('button', { name: '群信息' }).last().click()
  // This switch sends its request at once, so the click itself is the act. Waiting for `checked:
  // true` proves the new position and not just that the switch is there.
  await loseAnswer(
    page,
    { path: '/muted/' },
    () => page.getByRole('switch', { name: '消息免打扰' }).click(),
    () => page.getByRole('switch', { name: '消息免打扰', checked: true }).waitFor(),
  )
  await press(page, '修改群公告')
  await fill(page, '群公告', 'SS1 发车改到 9:30')
  await loseAnswer(
    page,
    { path: '/manage' },
    () => press(page, '保存'),
    () => text(page, '群公告已更新，群里每个人都能看到。'),
  )
  // Three changes in a row share the path `/manage`. Each loss counts for one request and is used
  // up before the next is armed, so they do not get mixed up.
  await loseAnswer(
    page,
    { path: '/manage' },
    () => page.getByText('按名单同步成员').click(),
    () => text(page, /^已按名单同步/),
  )
  // Unlike the switch for one's own notifications, this one first asks. The click therefore stands
  // outside `loseAnswer`, and the confirming press is the act.
  await page.getByRole('switch', { name: '全员禁言' }).click()
  await loseAnswer(
    page,
    { path: '/manage' },
    () => press(page, '开启禁言'),
    () => page.getByRole('switch', { name: '全员禁言', checked: true }).waitFor(),
  )
})

test('stories and routes', async () => {
  server.state.stories.writingMs = 500
  server.state.results.release('stage-yadan-1', 'final')
  const page = await signedIn(LINYUAN)
  await page.goto(`${server.url}/share-card?eventId=event-yadan&stageId=stage-yadan-1`)
  // The remaining number also guards against a repeat: a second caption charged for the same press
  // would leave fewer than 4.
  await loseAnswer(
    page,
    { path: '/share-captions' },
    () => press(page, '获取朋友圈配文'),
    () => text(page, '今天还能生成 4 次'),
  )

  await page.goto(`${server.url}/story-compose?eventId=event-yadan&stageId=stage-yadan-1`)
  // The `$` limits the loss to the request that creates a story. Changing and deleting use paths
  // that go on after `/stories/`.
  await loseAnswer(
    page,
    { path: /\/stories$/ },
    () => press(page, '开始写'),
    () => button(page, '编辑'),
  )
  expect(server.state.stories.list('user-linyuan')).toHaveLength(1)

  await press(page, '编辑')
  await page.getByRole('button', { name: '在这里插入' }).nth(1).click()
  await loseAnswer(
    page,
    { path: '/photos' },
    async () => {
      // The wait for the file chooser starts together with the press. Started afterwards, it could
      // miss the event and hang.
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '图片')])
      await chooser.setFiles('docs/desk.png')
    },
    () => page.getByRole('textbox', { name: '图片说明' }).waitFor(),
  )
  // The field for the caption shows that one picture is in place; the list on the server shows
  // that it was not stored twice.
  expect(server.state.stories.list()[0]?.photos).toHaveLength(1)
  await loseAnswer(
    page,
    { method: 'PATCH', path: '/stories/' },
    () => page.getByRole('button', { name: '保存', exact: true }).first().click(),
    () => text(page, '已保存。'),
  )
  await press(page, '更多')
  await loseAnswer(
    page,
    { path: '/restore' },
    () => page.getByRole('menuitem', { name: '恢复 AI 原稿' }).click(),
    () => text(page, /^已恢复成 AI 原稿/),
  )

  await press(page, '投稿到官网')
  await page.getByRole('checkbox').click()
  await loseAnswer(
    page,
    { path: '/site-submission' },
    () => press(page, '提交投稿'),
    () => button(page, '撤回投稿'),
  )
  await press(page, '撤回投稿')
  // Withdrawing does not end the story's life: the page has to offer sending it again, and the
  // story is still there to be deleted below.
  await loseAnswer(
    page,
    { path: '/withdraw' },
    () => press(page, '撤回'),
    () => button(page, '重新投稿'),
  )
  await press(page, '返回')

  await press(page, '更多')
  await page.getByRole('menuitem', { name: '删除这篇故事' }).click()
  // Success is seen by the address. Any path that begins with `/story` counts as not yet left,
  // which includes `/story-compose`.
  await loseAnswer(
    page,
    { method: 'DELETE', path: '/stories/' },
    () => page.getByRole('alert').getByRole('button', { name: '删除' }).click(),
    () => page.waitForURL((url) => !url.pathname.startsWith('/story')),
  )
})

/** From the first step of a route's form to the last. */
async function throughSteps(page: Page): Promise<void> {
  // Only presses the keys between the steps, so it works for a route whose fields are filled in
  // already, such as one that is opened again after it was sent.
  for (const step of ['基本信息', '为什么推荐', '照片', '确认提交']) await press(page, `下一步：${step}`)
  await page.getByRole('checkbox').click()
}

test('a route that is offered', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/route-contribute`)
  await press(page, '贡献一条路线')
  await page.getByRole('radio', { name: /用我走过的一段旅程/ }).click()
  await page.getByRole('radio', { name: /魔鬼城环线试车/ }).click()
  // Nobody typed this length: it is taken from the chosen journey, and it has to be there before
  // the form moves on.
  await text(page, '19 公里')
  await press(page, '下一步：基本信息')
  await page.getByRole('radio', { name: /旅游探索/ }).click()
  await fill(page, '名称', '风口半圈')
  await press(page, '越野车')
  await press(page, '下一步：为什么推荐')
  await fill(page, '一句话卖点', '一小时看完风蚀柱')
  await fill(page, '亮点 1', '傍晚逆光最好')
  await press(page, '下一步：照片')
  await press(page, '下一步：确认提交')
  await fill(page, '署名', '山路老张')
  await page.getByRole('checkbox').click()
  await loseAnswer(
    page,
    { path: /route-submissions$/ },
    () => press(page, '提交投稿'),
    () => text(page, '已提交'),
  )
  await press(page, '好')
  // The `s` flag lets the dot match line breaks, so the name and the state may stand on different
  // lines of the same key. The pattern serves twice, since the route waits for approval again
  // after the change.
  const one = /风口半圈.*待审核/s
  await page.getByRole('button', { name: one }).click()
  await throughSteps(page)
  // The change goes to an existing entry by PUT, while the first offer was a POST to the path
  // without anything behind it.
  await loseAnswer(
    page,
    { method: 'PUT', path: '/route-submissions/' },
    () => press(page, '改好了，重新提交'),
    () => text(page, '已提交'),
  )
  await press(page, '好')
  await page.getByRole('button', { name: one }).click()
  await throughSteps(page)
  await press(page, '撤回这条投稿')
  await loseAnswer(
    page,
    { path: '/withdraw' },
    () => press(page, '撤回'),
    () => page.getByText('已撤回').waitFor(),
  )
  // One entry after an offer, a change and a withdrawal: the change replaced the first version,
  // and the withdrawn route stays in the list.
  expect(server.state.contributions.list('user-suhe')).toHaveLength(1)
})

test('a walk along a route, the number of a tablet, and a report', async () => {
  const phone = await newPhone()
  // Granted before the page is opened, so that no question about the location stands in the way of
  // the walk.
  await phone.grantPermissions(['geolocation'])
  const page = await openApp(phone)
  await beginSignedIn(page, LINYUAN)
  await goTo(phone, '雅丹营地')
  await page.goto(`${server.url}/explore-start?routeId=route-yadan-sunset`)
  // The proof is a point that reached the server's journey. The phone must therefore have found
  // the journey whose creation it was never told of. The fallback to 0 covers the time before
  // there is one.
  await loseAnswer(
    page,
    { path: /journeys$/ },
    () => setOff(page),
    () => expect.poll(() => server.state.journeys.of('user-linyuan')[0]?.points.size ?? 0).toBeGreaterThan(0),
  )
  await goTo(phone, '舰队出海', -4)
  await loseAnswer(
    page,
    { path: '/checkins' },
    () => press(page, '打卡'),
    () => page.getByPlaceholder('写下你的回答').waitFor(),
  )
  await page.getByPlaceholder('写下你的回答').fill('七艘')
  await loseAnswer(
    page,
    { path: '/task-results' },
    () => press(page, '提交'),
    () => passCard(page),
  )
  await goTo(phone, '落日终点', 3)
  // This check-in runs without a loss; it takes the walk to its last place, so that the finish can
  // be tested.
  await press(page, '打卡')
  await passCard(page)
  await loseAnswer(
    page,
    { path: '/finish' },
    () => finishTrip(page),
    () => text(page, '魔鬼城日落线 · 未完成'),
  )

  await page.goto(`${server.url}/device-asset`)
  await press(page, '绑定')
  await page.getByRole('button', { name: /^RV-T-0101/ }).click()
  await loseAnswer(
    page,
    { path: '/devices/current' },
    () => press(page, '确认'),
    () => text(page, 'RV-T-0101'),
  )

  // The group's id contains a `#`, which would cut the address off there. Encoded it reads
  // `%40TGS%23event-yadan` and arrives whole.
  await page.goto(`${server.url}/chat-info?groupId=${encodeURIComponent('@TGS#event-yadan')}`)
  await page.getByText('举报这个群').click()
  await page.getByRole('radio', { name: '广告、引流' }).click()
  // Armed directly, because the expected text itself speaks of a missing network. `loseAnswer`
  // would take it for a failure that was left on the page.
  server.moods.loseAnswer({ path: '/reports', times: 1 })
  await press(page, '提交举报')
  await text(page, '网络不通，举报可能已经收到了。联网后可以再提交一次。')
})
