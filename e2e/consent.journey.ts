import { expect, test } from 'vitest'
import { newPhone, openApp } from './app'

test('first start: read, browse, be asked again, agree, and not be asked after a restart', async () => {
  const phone = await newPhone()
  const page = await openApp(phone)
  const guide = page.getByText('个人信息保护指引')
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
