/*
 * Walks through the privacy consent on a phone: refusing leaves a basic browsing mode, personal
 * parts ask again, and agreeing lasts over a reload. The second test takes the stored consent from
 * a signed-in phone and counts the requests at the server to see that the session rests until the
 * user agrees.
 */
import { expect, test } from 'vitest'
import { beginSignedIn, newPhone, openApp, press, server } from './app'
import { readFiles } from './appFiles'

test('first start: read, browse, be asked again, agree, and not be asked after a restart', async () => {
  const phone = await newPhone()
  const page = await openApp(phone)
  const guide = page.getByText('个人信息保护指引')
  // Hides the imported helper within this test. The exact name matters, since "同意" is also a part
  // of "不同意".
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const tab = (name: string) => page.getByRole('tab', { name }).click()

  for (const name of ['《用户协议》', '《隐私政策》']) {
    await page.getByRole('link', { name }).first().click()
    await page.getByText('更新 2026-11-12 · 生效 2026-11-12').waitFor()
    await press('我知道了')
  }

  await press('不同意')
  await press('进入基础浏览模式')
  await page.getByText('浏览模式 · 登录、报名需先同意隐私政策').waitFor()

  await tab('行程')
  await guide.waitFor()
  await press('不同意')
  await guide.waitFor({ state: 'detached' })
  await page.waitForURL('**/discover')

  await tab('我的')
  await press('同意')
  await guide.waitFor({ state: 'detached' })
  await page.reload()
  await tab('我的')
  await page.waitForURL('**/profile')
  expect(await guide.count()).toBe(0)
})

test('who refuses a new policy is signed in no more, wherever they browse, until they agree', async () => {
  const page = await openApp(await newPhone())
  await beginSignedIn(page)
  // Away from the app's screens but on the same origin, where its stored files can still be
  // reached.
  await page.goto(`${server.url}/healthz`)
  await readFiles(page, 'secure/ranvik-privacy-consent', { take: true })
  // Forgets the requests of the sign-in, so that the counts below start at zero.
  server.state.requests = []
  await page.goto(`${server.url}/explore-route?routeId=route-yadan-sunset`)
  await press(page, '不同意')
  await press(page, '进入基础浏览模式')
  await press(page, '出发')
  await page.getByText('登录后才能出发。').waitFor()
  await press(page, '登录 / 注册')
  await page.getByText('当前是基础浏览模式').waitFor()
  const personal = () => ['/users/me', '/devices/current'].map((path) => server.state.requestsTo(path).length)
  expect(personal()).toEqual([0, 0])

  await press(page, '去同意')
  await press(page, '同意')
  await page.getByText('出发前').waitFor()
  // No password is entered again: the session was kept, and each of the two is asked exactly once.
  await expect.poll(personal).toEqual([1, 1])
})
