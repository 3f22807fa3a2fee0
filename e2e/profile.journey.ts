/*
 * Works through the profile pages as a user would: the avatar, nickname and bio, the onboarding
 * answers, the level, and giving up an account. Every test opens a profile page and signs in
 * before anything else, then finds its way by visible names and roles. Where something is saved,
 * server.state is checked as well as the page. The waits for texts and addresses hold each step
 * back until the page has caught up with the one before.
 */
import { expect, test } from 'vitest'
import { openProfile, openSettings, openTab, PASSWORD, press, seeProfile, server, signIn } from './app'

const SUHE = '13800000002'

test('a new face and a new name, kept through a restart without network', async () => {
  const page = await openProfile()
  await signIn(page, SUHE)

  await press(page, '换头像')
  await page.getByRole('radio', { name: '房车' }).click()
  await page.getByRole('tab', { name: /^图鉴/ }).click()
  await page.getByRole('button', { name: '雪线，未解锁' }).click()
  await page.getByText('「雪线」还没解锁：升到 Lv.6 后解锁').waitFor()
  await page.getByRole('tab', { name: '拼一个' }).click()
  await press(page, '使用这个头像')

  await press(page, '编辑')
  const nickname = page.getByRole('textbox', { name: '昵称' })
  await nickname.fill('官方沙狐')
  await page.getByText('昵称不能含「官方」').waitFor()
  // The outer blanks must go and the double one inside must shrink to one: ' 沙狐  一号 ' becomes '沙狐
  // 一号', both in the heading and on the server.
  await nickname.fill(' 沙狐  一号 ')
  await page.getByRole('textbox', { name: '签名' }).fill('一边开车一边看星星')
  // Calling what unreachable() returns ends the outage. The failed save must leave the form open
  // with its entries, because the second press of 保存 sends them without filling in anything again.
  const reachable = server.moods.unreachable()
  await press(page, '保存')
  await page.getByText('网络不通，联网后再试。').waitFor()
  reachable()
  await press(page, '保存')

  await seeProfile(page)
  await page.getByRole('heading', { name: '沙狐 一号', exact: true }).waitFor()
  expect(server.state.profiles.of('user-suhe')).toMatchObject({
    avatar: { kind: 'composed', vehicle: 'camper' },
    nickname: '沙狐 一号',
    bio: '一边开车一边看星星',
  })
  // This outage is not lifted, so the name and bio after the reload can't come from a fresh answer
  // of the server.
  server.moods.unreachable()
  await page.reload()
  await page.getByRole('heading', { name: '沙狐 一号', exact: true }).waitFor()
  await page.getByText('一边开车一边看星星').waitFor()
})

test('the onboarding asks three things, and the preferences keep the answers', async () => {
  const page = await openProfile()
  await signIn(page, SUHE)
  await page.goto(`${server.url}/preferences?onboarding=1`)
  // The second 徒步 takes that choice back, which leaves 自驾 as the primary mode. The two 下一步 in a
  // row pass the step with 森林, whose choice must have survived the way back. One mode and two tags
  // make the 3 that the preferences button counts.
  for (const name of [
    '徒步',
    '自驾',
    '下一步',
    '森林',
    '上一步',
    '徒步',
    '下一步',
    '下一步',
    '放空',
    '完成，开始探索',
  ]) {
    await press(page, name)
  }
  await page.waitForURL('**/discover')

  await openTab(page, '我的')
  await page.getByText('公路漫游者').waitFor()
  await page.getByRole('button', { name: /出行偏好.*已选 3 个/ }).click()
  await page.locator('[aria-pressed=true]', { hasText: '自驾' }).waitFor()
  await press(page, '两三天')
  await press(page, '保存')
  await seeProfile(page)
  expect(server.state.growth.preferencesOf('user-suhe')).toMatchObject({
    modes: [{ code: 'drive_car', is_primary: true }],
    tags: ['terrain_forest', 'purpose_relax'],
    duration: 'weekend',
    onboarding: 'done',
  })
})

test('the level, from the card to the whole ladder', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  await press(page, '探索等级 Lv.5 开路者')
  await page.getByRole('img', { name: '等级之路：一共 10 级，你在第 5 级' }).waitFor()
  // count() does not wait, so it means something only once the picture of the ladder is there.
  expect(await page.getByText('初行者').count()).toBe(0)
  await press(page, '展开全部 10 级')
  await page.getByText('初行者').waitFor()
  await press(page, '返回')
  await seeProfile(page)
})

test('an account is given up, and taken back at the next sign-in', async () => {
  const page = await openProfile()
  await signIn(page, SUHE)
  await openSettings(page)
  await press(page, '注销账号')
  await page.getByRole('checkbox', { name: '我已了解上述后果' }).click()
  await press(page, '下一步：短信验证')
  await press(page, '获取验证码')
  await page.getByText(/秒后重发$/).waitFor()
  // The countdown shows that a code was asked for, so the server should hold one by now. Read too
  // early, String() would turn a missing code into text and fill that in.
  await page.getByPlaceholder('6 位验证码').fill(String(server.state.deletions.codes.waiting(SUHE)))
  await press(page, '确认注销')
  await press(page, '知道了')
  await page.waitForURL('**/discover')
  expect(server.state.deletions.requestedAt('user-suhe')).not.toBeNull()

  await openTab(page, '我的')
  await page.getByPlaceholder('密码', { exact: true }).fill(PASSWORD)
  await press(page, '继续')
  await press(page, '撤销注销')
  await expect.poll(() => server.state.deletions.requestedAt('user-suhe')).toBeNull()
  // Asked once only.
  await openSettings(page)
  await page.getByRole('button', { name: /^外观/ }).click()
  await page.waitForURL('**/appearance')
})
