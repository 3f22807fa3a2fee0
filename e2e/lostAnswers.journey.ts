/*
 * Puts a user's own settings, messages to the operator and sign-ups through changes that the
 * server has made but whose answer is lost. Most steps hand `loseAnswer` the request to hit, the
 * press that sends it and the sight that proves the result. It arms the loss before the press and
 * afterwards demands that no failure text is left. Steps within a test build on the state left by
 * earlier ones, so their order counts. Reads of `server.state` supply codes and show that a
 * repeated request was not stored twice.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { agreeToTerms, openProfile, openTab, press, seeProfile, server } from './app'
import { button, fill, loseAnswer, signedIn, text } from './lostAnswers'

// What a user arranges for themselves. What they send to others is in lostPosts.journey.ts.

const SUHE = '13800000002'

test('a code that was sent, and one that was used, are not taken for a missing network', async () => {
  const page = await openProfile()
  await page.getByText('忘记密码？用手机验证码登录').click()
  await page.getByPlaceholder('手机号').fill(SUHE)
  const askForCode = () => press(page, '获取验证码')
  // Agreeing to the terms belongs to the act, since `loseAnswer` begins to wait for the loss to be
  // used up as soon as the act resolves.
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
  // Armed directly, because this loss ends in a message and not in a signed-in page. The first
  // press spends the code on the server, and the second sends the same code again and learns that
  // it may be used up.
  server.moods.loseAnswer({ path: '/sms/login', times: 1 })
  await press(page, '继续')
  await text(page, /^登录请求未连接到服务：/)
  await press(page, '继续')
  await text(page, '这个验证码可能已经用过，请重新获取。')
  // Has to come before the next request, which must bring a fresh code now that the first one is
  // spent.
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
  // The picture and the nickname below go to the same path. Each call arms a single loss and waits
  // until it is used up, so the first cannot spill over into the second.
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
  // One preference was chosen, so the key on the profile has to say 1. This shows that the choice
  // was kept, and not just that the form was closed.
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
  // The proof here is an absence: the key for reading everything has to leave the page.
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
  // The text on the page would look the same if a second copy had been stored behind it, so the
  // server's list is counted.
  expect(server.state.feedback.listOf('user-suhe').items).toHaveLength(1)

  await page.goto(`${server.url}/profile`)
  await page.getByRole('button', { name: /^我想办活动/ }).click()
  await page.getByRole('checkbox').click()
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
  // Codes for giving up an account are kept apart from those for signing in, so this one is not
  // read through `accounts.codeFor`.
  await page.getByPlaceholder('6 位验证码').fill(String(server.state.deletions.codes.waiting(SUHE)))
  // The pattern ends in `$`, so it matches `/deletion` at the end of a path but not
  // `/deletion/send-code`, which was used just before.
  await loseAnswer(
    page,
    { path: /\/deletion$/ },
    () => press(page, '确认注销'),
    () => text(page, /^7 天冷静期后（\d+月\d+日）正式注销。/),
  )
  // After a reload nothing is left of what the page held in memory, so the notice has to come from
  // what was stored.
  await page.reload()
  await text(page, '账号正在注销中')
  await loseAnswer(
    page,
    { method: 'DELETE', path: /\/deletion$/ },
    () => press(page, '撤销注销'),
    () => page.getByText('账号正在注销中').waitFor({ state: 'detached' }),
  )
  // Null stands for an account without a pending request. The notice leaving the page would not
  // prove that by itself.
  expect(server.state.deletions.requestedAt('user-suhe')).toBeNull()
})

/**
 * Opens the form and fills in the person, the consent for the insurance and the emergency contact.
 * It does not send anything: the caller adds what its event asks for besides and goes on to
 * `signUpAndWithdraw`.
 */
async function fillRaceForm(page: Page): Promise<void> {
  await press(page, '报名')
  await fill(page, '姓名', '苏禾')
  await fill(page, '身份证号（主办方统一投保用）', '622821199508153321')
  await page.getByRole('checkbox', { name: /仅用于为我办理本次活动的保险/ }).click()
  await fill(page, '紧急联系人', '苏父')
  await fill(page, '联系人电话', '13900002222')
}

/** The form is filled in; `state` is what the page says of a registration that was sent. */
async function signUpAndWithdraw(page: Page, state = '取消报名'): Promise<void> {
  await loseAnswer(
    page,
    { path: '/registration' },
    () => press(page, '提交报名'),
    () => text(page, '报名已提交'),
  )
  await press(page, '知道了')
  await text(page, state)
  await press(page, '取消报名')
  // The press before this one opens a question whose key has the same name as the one on the page.
  // The search is therefore limited to the alert, and the request goes out with this second press.
  await loseAnswer(
    page,
    { method: 'DELETE', path: '/registration' },
    () => page.getByRole('alert').getByRole('button', { name: '取消报名' }).click(),
    () => button(page, '报名'),
  )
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
  await page.getByRole('checkbox', { name: /已阅读并同意/ }).click()
  // This event holds a registration for approval, so the page shows that state in place of the
  // default one. The key for withdrawing is there all the same.
  await signUpAndWithdraw(page, '已报名 · 等待审核')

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
  await signUpAndWithdraw(page)

  // Two entries name this user as navigator, one to confirm and one to decline. Both are made
  // before the trips page is opened, so that it finds them on loading.
  server.state.registrations.nameNavigator('event-kumtag', 'user-linyuan', SUHE)
  server.state.registrations.nameNavigator('event-badain', 'user-linyuan', SUHE)
  await open('/trips')
  await loseAnswer(
    page,
    { path: '/onboarding' },
    () => press(page, '跳过'),
    () => openTab(page, '行程'),
  )
  await loseAnswer(
    page,
    { path: '/navigator/confirm' },
    () => page.getByRole('button', { name: '确认，我是这台车的领航员' }).first().click(),
    () => button(page, /库木塔格星空夜航训练/),
  )
  // Of the two entries one has been confirmed, so exactly one is left. A count of 0 would mean
  // that the confirmation had taken the other along, and there would be nothing to decline.
  expect(await page.getByText('你被登记为领航员').count()).toBe(1)
  await loseAnswer(
    page,
    { path: '/navigator/decline' },
    () => press(page, '不是我'),
    () => page.getByText('你被登记为领航员').waitFor({ state: 'detached' }),
  )
})

test('when nothing comes through for a while, the page finds out by itself what became of a change', async () => {
  const page = await signedIn(SUHE)
  await page.goto(`${server.url}/event-detail?eventId=event-mingsha`)
  // The key is awaited first, so that the page has loaded before answers begin to be lost.
  await button(page, '加入活动')
  // Without a path or a number of times the loss is not tied to one request. It lasts until the
  // returned function is called.
  const isDown = server.moods.loseAnswer()
  await press(page, '加入活动')
  await text(page, '没有加入成功')
  isDown()
  // Nothing is pressed between the end of the outage and this line, so the page has to learn by
  // itself that the user has joined.
  await text(page, '去「行程」下载路书、查看罚规，到发车点就能出发。')
  await press(page, '稍后')
  await text(page, '你已加入')
  // The earlier failure text has to be taken back too, or the page would say both that joining
  // failed and that it was done.
  expect(await page.getByText('没有加入成功').count()).toBe(0)
})
