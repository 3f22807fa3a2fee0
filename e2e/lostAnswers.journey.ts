import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { agreeToTerms, beginSignedIn, newPhone, openApp, openProfile, openTab, press, seeProfile, server } from './app'
import { loseAnswer } from './lostAnswers'

const LINYUAN = '13800000001'
const SUHE = '13800000002'
const ADMIN = '13800000009'

/** Not in the pages that lie below. */
const text = (page: Page, words: string | RegExp) => page.getByText(words).filter({ visible: true }).first().waitFor()
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().waitFor()
const fill = (page: Page, name: string, words: string) => page.getByRole('textbox', { name, exact: true }).fill(words)

async function signedIn(phone: string): Promise<Page> {
  const page = await openApp(await newPhone())
  await beginSignedIn(page, phone)
  return page
}

test('a code that was sent, and one that was used, are not taken for a missing network', async () => {
  const page = await openProfile()
  await page.getByText('忘记密码？用手机验证码登录').click()
  await page.getByPlaceholder('手机号').fill(SUHE)
  const askForCode = () => press(page, '获取验证码')
  await loseAnswer(
    page,
    { path: '/sms/send-code' },
    async () => {
      await askForCode()
      await agreeToTerms(page)
    },
    () => text(page, '验证码可能已经发出，收到后直接填写。'),
  )
  await page.getByPlaceholder('验证码').fill(String(server.state.accounts.codeFor(SUHE)))
  server.moods.loseAnswer({ path: '/sms/login', times: 1 })
  await press(page, '继续')
  await text(page, '网络不通，联网后再试。')
  await press(page, '继续')
  await text(page, '这个验证码可能已经用过，请重新获取。')
  server.state.accounts.codes.forgetWaits()
  await askForCode()
  await text(page, /^验证码已发送/)
  await page.getByPlaceholder('验证码').fill(String(server.state.accounts.codeFor(SUHE)))
  await press(page, '继续')
  await seeProfile(page)
})

test('what is told of oneself', async () => {
  const page = await signedIn(SUHE)
  await press(page, '换头像')
  await page.getByRole('radio', { name: '房车' }).click()
  await loseAnswer(
    page,
    { method: 'PUT', path: '/profile' },
    () => press(page, '使用这个头像'),
    () => seeProfile(page),
  )
  await press(page, '编辑')
  await fill(page, '昵称', '沙狐')
  await loseAnswer(
    page,
    { method: 'PUT', path: '/profile' },
    () => press(page, '保存'),
    () => text(page, '沙狐'),
  )
  await seeProfile(page)

  await page.getByRole('button', { name: /^出行偏好/ }).click()
  await press(page, '自驾')
  await loseAnswer(
    page,
    { method: 'PUT', path: '/profile/preferences' },
    () => press(page, '保存'),
    () => button(page, /出行偏好.*已选 1 个/),
  )

  await press(page, '报名资料')
  await fill(page, '真实姓名', '苏禾')
  await loseAnswer(
    page,
    { method: 'PUT', path: '/registration-profile' },
    () => press(page, '保存'),
    () => text(page, '已保存'),
  )
  await press(page, '知道了')

  await page.goto(`${server.url}/notification-settings`)
  await page.getByRole('switch', { name: '成绩' }).click()
  await loseAnswer(
    page,
    { method: 'PUT', path: '/notification-preferences' },
    () => press(page, '保存'),
    () => text(page, '已保存'),
  )

  await page.goto(`${server.url}/notifications`)
  await loseAnswer(
    page,
    { path: '/notifications/read' },
    () => press(page, '全部已读'),
    () => page.getByRole('button', { name: '全部已读' }).waitFor({ state: 'detached' }),
  )
})

test('what is written to the operator arrives once', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/my-feedback`)
  await press(page, '再反馈')
  await press(page, '新功能')
  await fill(page, '描述', '希望成绩页能按车型筛选一下。')
  await loseAnswer(
    page,
    { path: '/feedback' },
    () => press(page, '提交'),
    () => text(page, '已收到，谢谢你'),
  )
  await press(page, '知道了')
  await text(page, '希望成绩页能按车型筛选一下。')
  expect(server.state.feedback.listOf('user-suhe').items).toHaveLength(1)

  await page.goto(`${server.url}/profile`)
  await page.getByRole('button', { name: /^我想办活动/ }).click()
  // In its middle stands the link.
  await page.getByRole('checkbox').click({ position: { x: 12, y: 20 } })
  await loseAnswer(
    page,
    { path: '/leads' },
    () => press(page, '提交'),
    () => text(page, '已收到你的想法'),
  )
  expect(server.state.feedback.leads).toHaveLength(1)
})

test('an account is given up and kept', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/account-delete`)
  await page.getByRole('checkbox', { name: '我已了解上述后果' }).click()
  await press(page, '下一步：短信验证')
  await loseAnswer(
    page,
    { path: '/deletion/send-code' },
    () => press(page, '获取验证码'),
    () => text(page, '验证码可能已经发出，收到后直接填写。'),
  )
  await page.getByPlaceholder('6 位验证码').fill(String(server.state.deletions.codes.waiting(SUHE)))
  await loseAnswer(
    page,
    { path: /\/deletion$/ },
    () => press(page, '确认注销'),
    () => text(page, /^7 天冷静期后（\d+月\d+日）正式注销。/),
  )
  await page.reload()
  await text(page, '账号正在注销中')
  await loseAnswer(
    page,
    { method: 'DELETE', path: /\/deletion$/ },
    () => press(page, '撤销注销'),
    () => page.getByText('账号正在注销中').waitFor({ state: 'detached' }),
  )
  expect(server.state.deletions.requestedAt('user-suhe')).toBeNull()
})

async function fillRaceForm(page: Page): Promise<void> {
  await press(page, '报名')
  await fill(page, '姓名', '苏禾')
  await fill(page, '身份证号（主办方统一投保用）', '622821199508153321')
  await page.getByRole('checkbox', { name: /仅用于为我办理本次活动的保险/ }).click()
  await fill(page, '紧急联系人', '苏父')
  await fill(page, '联系人电话', '13900002222')
}

test('who takes part in what', async () => {
  const page = await signedIn(SUHE)
  const open = (path: string) => page.goto(server.url + path)

  await open('/event-detail?eventId=event-qilian')
  await fillRaceForm(page)
  await fill(page, '车辆类型', '燃油越野车')
  await press(page, '没去过')
  await press(page, '拖车绳')
  await fill(page, '血型', 'O')
  await press(page, '汽车组')
  await page.getByRole('checkbox', { name: /已阅读并同意/ }).click({ position: { x: 12, y: 20 } })
  await loseAnswer(
    page,
    { path: '/registration' },
    () => press(page, '提交报名'),
    () => text(page, '报名已提交'),
  )
  await press(page, '知道了')
  await text(page, '已报名 · 等待审核')
  await press(page, '取消报名')
  await loseAnswer(
    page,
    { method: 'DELETE', path: '/registration' },
    () => page.getByRole('alert').getByRole('button', { name: '取消报名' }).click(),
    () => button(page, '报名'),
  )

  await open('/event-detail?eventId=event-mingsha')
  await loseAnswer(
    page,
    { path: '/demo-join' },
    () => press(page, '加入活动'),
    () => text(page, '已加入'),
  )
  await press(page, '稍后')
  await text(page, '你已加入')

  await open('/explore-activity?activityId=activity-corridor')
  await press(page, '报名')
  await fill(page, '姓名', '苏禾')
  await loseAnswer(
    page,
    { path: '/registration' },
    () => press(page, '提交报名'),
    () => text(page, '报名已提交'),
  )
  await press(page, '知道了')
  await press(page, '取消报名')
  await loseAnswer(
    page,
    { method: 'DELETE', path: '/registration' },
    () => page.getByRole('alert').getByRole('button', { name: '取消报名' }).click(),
    () => button(page, '报名'),
  )

  server.state.registrations.nameNavigator('event-kumtag', 'user-linyuan', SUHE)
  server.state.registrations.nameNavigator('event-badain', 'user-linyuan', SUHE)
  await open('/trips')
  await press(page, '跳过')
  await openTab(page, '行程')
  await loseAnswer(
    page,
    { path: '/navigator/confirm' },
    () => page.getByRole('button', { name: '确认，我是这台车的领航员' }).first().click(),
    () => button(page, /库木塔格星空夜航训练/),
  )
  expect(await page.getByText('你被登记为领航员').count()).toBe(1)
  await loseAnswer(
    page,
    { path: '/navigator/decline' },
    () => press(page, '不是我'),
    () => page.getByText('你被登记为领航员').waitFor({ state: 'detached' }),
  )
})

test('the group of an event', async () => {
  const page = await signedIn(ADMIN)
  await openTab(page, '消息')
  await press(page, '创建活动群')
  await loseAnswer(
    page,
    { path: '/chat/events/' },
    () => page.getByRole('alert').getByRole('button', { name: '创建活动群' }).click(),
    () => button(page, /^祁连山高原探索拉力/),
  )
  expect(await page.getByRole('button', { name: '创建活动群' }).count()).toBe(0)

  await page.getByRole('button', { name: /^雅丹魔鬼城穿越体验赛/ }).click()
  await page.getByPlaceholder('说点什么…').fill('东门集合')
  await loseAnswer(
    page,
    { path: '/messages/' },
    () => press(page, '发送'),
    () => text(page, '东门集合'),
  )
  expect(await page.getByPlaceholder('说点什么…').inputValue()).toBe('')

  await page.getByRole('button', { name: '群信息' }).last().click()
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
  await loseAnswer(
    page,
    { path: '/manage' },
    () => page.getByText('按名单同步成员').click(),
    () => text(page, /^已按名单同步/),
  )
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
  await loseAnswer(
    page,
    { path: '/share-captions' },
    () => press(page, '获取朋友圈配文'),
    () => text(page, '今天还能生成 4 次'),
  )

  await page.goto(`${server.url}/story-compose?eventId=event-yadan&stageId=stage-yadan-1`)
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
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '图片')])
      await chooser.setFiles('docs/desk.png')
    },
    () => page.getByRole('textbox', { name: '图片说明' }).waitFor(),
  )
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
  await loseAnswer(
    page,
    { path: '/withdraw' },
    () => press(page, '撤回'),
    () => button(page, '重新投稿'),
  )
  await press(page, '返回')

  await press(page, '更多')
  await page.getByRole('menuitem', { name: '删除这篇故事' }).click()
  await loseAnswer(
    page,
    { method: 'DELETE', path: '/stories/' },
    () => page.getByRole('alert').getByRole('button', { name: '删除' }).click(),
    () => page.waitForURL((url) => !url.pathname.startsWith('/story')),
  )
})

/** From the first step of a route's form to the last. */
async function throughSteps(page: Page): Promise<void> {
  for (const step of ['基本信息', '为什么推荐', '照片', '确认提交']) await press(page, `下一步：${step}`)
  await page.getByRole('checkbox').click()
}

test('a route that is offered', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/route-contribute`)
  await press(page, '贡献一条路线')
  await page.getByRole('radio', { name: /用我走过的一段旅程/ }).click()
  await page.getByRole('radio', { name: /魔鬼城环线试车/ }).click()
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
  const one = /风口半圈.*待审核/s
  await page.getByRole('button', { name: one }).click()
  await throughSteps(page)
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
  expect(server.state.contributions.list('user-suhe')).toHaveLength(1)
})

test('when nothing comes through for a while, the page finds out by itself what became of a change', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/event-detail?eventId=event-mingsha`)
  await button(page, '加入活动')
  const isDown = server.moods.loseAnswer()
  await press(page, '加入活动')
  await text(page, '没有加入成功')
  isDown()
  await text(page, '去「行程」下载路书、查看罚规，到发车点就能出发。')
  await press(page, '稍后')
  await text(page, '你已加入')
  expect(await page.getByText('没有加入成功').count()).toBe(0)
})
