// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import * as links from '@/platform/otherApps/links'
import { PermissionRationaleHost } from './PermissionRationaleHost'
import { usePermissionPrompt } from './permissionPrompt'

vi.mock('@/platform/otherApps/links', () => ({ openAppSettings: vi.fn(async () => {}) }))
afterEach(cleanup)

/**
 * The promise is wrapped in an object because awaiting `act` would unwrap a bare one, and the test
 * would then wait for an answer before it could press the button that gives it.
 */
const ask = (...question: Parameters<ReturnType<typeof usePermissionPrompt.getState>['ask']>) => {
  render(<PermissionRationaleHost />)
  return act(() => ({ answer: usePermissionPrompt.getState().ask(...question) }))
}

test.each([
  ['好的，去授权', true],
  ['暂不', false],
  ['关闭', false],
])('"%s" on the explanation answers %j and closes it', async (label, accepted) => {
  const { answer } = await ask('location', 'explain')
  screen.getByRole('heading', { name: '需要使用你的位置' })
  // This text comes from the `note` of the location entry, so the check covers the optional line
  // too.
  screen.getByText(/计时中请保持屏幕常亮/)
  fireEvent.click(screen.getByRole('button', { name: label }))
  expect(await answer).toBe(accepted)
  expect(screen.queryByText('需要使用你的位置')).toBeNull()
})

test.each([
  ['取消', 0],
  ['去设置', 1],
])('"%s" on the settings card answers false and opens the settings %d times', async (label, times) => {
  // The rejection shows that a settings page that fails to open neither changes the answer nor
  // surfaces as an error. The calls are cleared because both rows count on the same mock.
  vi.mocked(links.openAppSettings).mockClear().mockRejectedValue(new Error('no such page'))
  const { answer } = await ask('photos', 'settings')
  screen.getByRole('heading', { name: '相册权限已关闭' })
  fireEvent.click(screen.getByRole('button', { name: label }))
  expect(await answer).toBe(false)
  expect(links.openAppSettings).toHaveBeenCalledTimes(times)
})
