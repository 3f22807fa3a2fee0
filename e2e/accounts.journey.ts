/*
 * Takes accounts through sign-in, sign-out, withdrawn consent and a cancelled deletion, in a real
 * browser. Each test gets a new phone from openProfile, already past the consent and on the
 * profile tab, and a server that was reset beforehand. Where no page can do it, a test goes to the
 * server's state directly: to read a sent code, revoke tokens or request a deletion.
 */
import { expect, test } from 'vitest'
import { agreeToTerms, openProfile, openSettings, openTab, press, seeProfile, server, signIn, signOut } from './app'
import { readFiles } from './appFiles'

test('sign in by password, restart, sign out, sign in as somebody else', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  await page.getByRole('heading', { name: '老林在路上', exact: true }).waitFor()

  await page.reload()
  await page.getByRole('heading', { name: '老林在路上', exact: true }).waitFor()

  await signOut(page)
  await page.getByPlaceholder('邮箱或手机号').waitFor()
  await signIn(page, '13800000002')
  expect(await page.getByText('老林在路上').count()).toBe(0)
  expect(await page.getByText('沙子进过机油').count()).toBe(0)
})

test('a sign-in that an earlier version kept in local storage holds, and ends with a sign-out for good', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  await page.goto(`${server.url}/healthz`)
  // Taking the files also removes them, so the sign-in below can only be found in local storage.
  // This runs on another page of the same server, because storage belongs to the origin.
  const secrets = await readFiles(page, 'secure/', { take: true })
  expect(Object.keys(secrets)).toContain('secure/ranvik-auth-session')
  const asEarlier = () =>
    page.evaluate((texts) => {
      for (const [path, text] of Object.entries(texts)) {
        // For example, secure/ranvik-auth-session becomes ranvik-secure:ranvik-auth-session.
        if (text) localStorage.setItem(path.replace('secure/', 'ranvik-secure:'), text)
      }
    }, secrets)

  await asEarlier()
  await page.goto(`${server.url}/profile`)
  await page.getByRole('heading', { name: '老林在路上', exact: true }).waitFor()
  await signOut(page)
  await page.getByPlaceholder('邮箱或手机号').waitFor()
  // After a crash of the browser local storage has again what was removed from it.
  await asEarlier()
  // The old entry is back although the user has signed out, and it must not sign anybody in.
  await page.reload()
  await page.getByPlaceholder('邮箱或手机号').waitFor()
})

test('every refusal of a sign-in says what is wrong', async () => {
  const page = await openProfile()
  const password = page.getByPlaceholder('密码', { exact: true })
  await page.getByPlaceholder('邮箱或手机号').fill('13800000001')
  await password.fill('falsch')
  await press(page, '继续')
  await agreeToTerms(page)
  await page.getByText('账号或密码错误。').waitFor()

  const reachable = server.moods.unreachable()
  await press(page, '继续')
  await page.getByText(/^登录请求未连接到服务：/).waitFor()
  reachable()

  // One wrong password has been counted before this, and the lock may come at any of these five
  // tries, so each accepts either message. Only the wait after the loop insists on the lock.
  for (let attempt = 0; attempt < 5; attempt += 1) {
    await press(page, '继续')
    await page.getByText(/账号或密码错误。|登录失败次数过多/).waitFor()
  }
  await page.getByText('登录失败次数过多').waitFor()
})

test('a new phone number signs up with the code it was sent', async () => {
  const page = await openProfile()
  await page.getByText('忘记密码？用手机验证码登录').click()
  await page.getByPlaceholder('手机号').fill('139 0000 1234')
  await press(page, '获取验证码')
  await agreeToTerms(page)
  await page.getByText(/分钟/).first().waitFor()
  // The number was typed with spaces, but the server knows it without them.
  const code = server.state.accounts.codeFor('13900001234')
  const field = page.getByPlaceholder(/验证码/)
  // A code that is surely wrong: 000000, unless that happens to be the right one.
  await field.fill(code === '000000' ? '111111' : '000000')
  await press(page, '继续')
  await page.getByText('验证码不正确，请重新输入。').waitFor()
  await field.fill(String(code))
  await press(page, '继续')
  await seeProfile(page)
})

test('a session goes on while the server can not be reached or does not renew it', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  await page.getByRole('heading', { name: '老林在路上', exact: true }).waitFor()

  const reachable = server.moods.unreachable()
  await page.reload()
  await page.getByRole('heading', { name: '老林在路上', exact: true }).waitFor()
  await page.getByText(/离线/).first().waitFor()
  reachable()

  // Unlike the outage above, the server answers now but no longer accepts the tokens. The profile
  // must still show, and the settings offer a new sign-in.
  server.state.accounts.revokeTokens()
  await page.reload()
  await page.getByRole('heading', { name: '老林在路上', exact: true }).waitFor()
  await openSettings(page)
  await press(page, '重新登录')
  await signIn(page, '13800000001')
})

test('withdrawing the consent takes everything signed-in away', async () => {
  const page = await openProfile()
  await signIn(page, '13800000001')
  await openSettings(page)
  await press(page, '撤回隐私政策同意')
  await press(page, '撤回并退出登录')
  await page.getByText('个人信息保护指引').waitFor()
  expect(await page.getByText('老林在路上').count()).toBe(0)
  // The consent is asked for again after the reload, and agreeing must not bring the old session
  // back.
  await page.reload()
  await press(page, '同意')
  await openTab(page, '我的')
  await page.getByPlaceholder('邮箱或手机号').waitFor()
})

test('an account on its way out can be kept, also when the first try fails', async () => {
  server.state.deletions.request('user-suhe')
  const page = await openProfile()
  await signIn(page, '13800000002')
  await page.getByText('账号正在注销中').waitFor()

  const reachable = server.moods.unreachable()
  await press(page, '撤销注销')
  await page.getByText('撤销注销没有成功').waitFor()
  // The failed try must leave the request standing on the server, so that the second one has
  // something to cancel.
  expect(server.state.deletions.requestedAt('user-suhe')).not.toBeNull()
  reachable()

  await press(page, '撤销注销')
  await expect.poll(() => server.state.deletions.requestedAt('user-suhe')).toBeNull()
})
