// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { ADMIN, LINYUAN, restoreDrives, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { failing, secrets } from '../../../test/platform/secureStore'
import { maskIdentity } from './maskIdentity'
import { SettingsScreen } from './SettingsScreen'

// Vitest lifts this above the imports, so the screen's sign-out finds no drive to ask about. The
// factory supplies one export; reading another from this module would throw.
vi.mock('@/capture/recordedDrive', () => ({ isDriveRecorded: () => false }))

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))

beforeEach(() => {
  devServer().state.reset()
  devServer().moods.calm()
  secrets.clear()
  failing.delete = false
  // The second argument replaces the whole state instead of merging into it, so nothing that an
  // earlier test added survives.
  useAuthStore.setState(useAuthStore.getInitialState(), true)
  useDialogStore.setState(useDialogStore.getInitialState(), true)
})
afterEach(() => {
  cleanup()
  for (const call of Object.values(router)) call.mockClear()
})

test('signs out before the consent is withdrawn, after a question', async () => {
  await signIn(LINYUAN)
  await restoreDrives('user-linyuan')
  await usePrivacyStore.getState().agree()
  render(<SettingsScreen />)
  press('撤回隐私政策同意')
  // No dialog host is rendered, so the test takes the question from the queue and calls the
  // button's handler itself.
  const [dialog] = useDialogStore.getState().queue
  expect(dialog?.title).toBe('撤回隐私政策同意？')
  dialog?.buttons?.find(({ text }) => text === '撤回并退出登录')?.onPress?.()
  // withdrawConsent revokes only after signOut has resolved to true. Once the status is 'needed',
  // the session must therefore be gone already, which the next lines check without waiting.
  await waitFor(() => expect(usePrivacyStore.getState().status).toBe('needed'))
  expect(useAuthStore.getState().session).toBeNull()
  expect([...secrets.keys()]).not.toContain('ranvik-auth-session')
})

test('says so when the phone does not let go of the session', async () => {
  await signIn(LINYUAN)
  await restoreDrives('user-linyuan')
  render(<SettingsScreen />)
  failing.delete = true
  press('退出登录')
  await waitFor(() => expect(useDialogStore.getState().queue[0]?.title).toBe('退出登录没有成功'))
  expect(useAuthStore.getState().session).not.toBeNull()
})

test('shows the device pages to those who look after devices only', async () => {
  await signIn(LINYUAN)
  render(<SettingsScreen />)
  expect(screen.queryByText(/^本机/)).toBeNull()
  // The screen stays mounted while the user changes, so the rows have to follow the store.
  await signIn(ADMIN)
  fireEvent.click(await screen.findByText('本机未上传数据'))
  expect(router.push).toHaveBeenCalledWith('/offline-data')
})

// With 86 in front, 13 digits remain after the spaces are removed, and the last 11 are masked. Ten
// digits are too few for a phone number and have no @, so they come back unchanged.
test.each([
  ['13800000001', '138****0001'],
  ['+8613800000001', '138****0001'],
  ['86 138 0000 0001', '138****0001'],
  ['linyuan@ranvik.example', 'li***@ranvik.example'],
  ['1380000000', '1380000000'],
  ['', '—'],
])('the account %s is shown as %s', (identity, shown) => {
  expect(maskIdentity(identity)).toBe(shown)
})
