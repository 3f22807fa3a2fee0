// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, SUHE, signIn } from '../../test/accounts'

// Importing is enough and nothing is rendered: the module hands its handler to changeUserBy as it
// loads.
test('wherever somebody else signs in, the user before is asked what would be lost', async () => {
  await signIn(LINYUAN)
  await import('./RootLayout')
  const { login } = useAuthStore.getState()
  // Not awaited yet: login settles only after the dialog is answered, so awaiting it here would
  // hang before the button is pressed.
  const signsIn = login({ identity: SUHE, password: 'ranvik-demo' })
  await vi.waitFor(() => expect(useDialogStore.getState().queue[0]?.title).toBe('现在退出登录？'))
  useDialogStore.getState().queue[0]?.buttons?.[0]?.onPress?.()
  await expect(signsIn).rejects.toThrow('登录已取消。')
  expect(useAuthStore.getState().session?.user.id).toBe('user-linyuan')
})
