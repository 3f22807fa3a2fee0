import { expect, test } from 'vitest'
import { newPhone, openApp } from './app'

test('first start: read, browse, be asked again, agree, and not be asked after a restart', async () => {
  const phone = await newPhone()
  const page = await openApp(phone)
  await page.getByText('个人信息保护指引').waitFor()

  for (const link of ['《用户协议》', '《隐私政策》']) {
    await page.getByText(link).first().click()
    await page.getByText('更新 2026-11-12 · 生效 2026-11-12').waitFor()
    await page.getByText('我知道了').click()
  }

  await page.getByText('不同意', { exact: true }).click()
  await page.getByText('进入基础浏览模式').click()
  await page.getByText('浏览模式 · 登录、报名需先同意隐私政策').waitFor()

  await page.getByRole('tab', { name: '行程' }).click()
  await page.getByText('个人信息保护指引').waitFor()
  await page.getByText('不同意', { exact: true }).click()
  expect(new URL(page.url()).pathname).toBe('/discover')

  await page.getByRole('tab', { name: '我的' }).click()
  await page.getByText('同意', { exact: true }).click()
  await page.getByText('个人信息保护指引').waitFor({ state: 'detached' })
  await page.reload()
  await page.getByRole('tab', { name: '我的' }).click()
  await page.waitForURL('**/profile')
  await phone.close()
})
