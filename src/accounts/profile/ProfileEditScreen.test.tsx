// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { failing, secrets } from '../../../test/platform/secureStore'
import { useAvatarStore } from '../avatar/avatarStore'
import { useGrowthStore } from '../growth/growthStore'
import { ProfileEditScreen } from './ProfileEditScreen'
import { saveMyProfileText } from './profileApi'

// Vitest lifts this call above the imports, so modules that load the drive recording get the stub
// from the start.
vi.mock('@/capture/recordedDrive', () => ({ isDriveRecorded: () => false }))

/**
 * Read at the time of the call, because the token exists only after `signIn`.
 */
const accessToken = () => useAuthStore.getState().session?.accessToken ?? ''

const press = (name: string | RegExp, role = 'button') => fireEvent.click(screen.getByRole(role, { name }))
const isDisabled = (name: string) => screen.getByRole('button', { name }).getAttribute('aria-disabled') === 'true'
const type = (field: string, text: string) =>
  fireEvent.change(screen.getByLabelText(field), { target: { value: text } })

// The stores and the dev server outlive a single test. Passing `true` replaces a store's state
// instead of merging into it, so keys a former test added go too.
beforeEach(() => {
  devServer().state.reset()
  devServer().moods.calm()
  secrets.clear()
  failing.delete = false
  useAuthStore.setState(useAuthStore.getInitialState(), true)
  useAvatarStore.setState(useAvatarStore.getInitialState(), true)
  useGrowthStore.setState(useGrowthStore.getInitialState(), true)
  useDialogStore.setState(useDialogStore.getInitialState(), true)
})
// The router's calls are cleared as well, or `toHaveBeenCalledOnce` would count those of earlier
// tests.
afterEach(() => {
  cleanup()
  for (const call of Object.values(router)) call.mockClear()
})

describe('the profile editing screen', () => {
  it('saves what was typed, once it follows the rules', async () => {
    await signIn(LINYUAN)
    render(<ProfileEditScreen />)
    await screen.findByDisplayValue('老林在路上')
    // Nothing differs from the stored profile yet, so there is nothing to send.
    expect(isDisabled('保存')).toBe(true)
    type('昵称', '林')
    screen.getByText('昵称要 2～16 个字')
    expect(isDisabled('保存')).toBe(true)
    type('昵称', ' 沙狐  一号')
    press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    // The outer spaces are gone, the two inner ones became one, and the rename took one of the
    // three changes.
    expect(useAvatarStore.getState().profile).toMatchObject({ nickname: '沙狐 一号', nicknameChangesLeft: 2 })
  })

  it('does not clear the nickname when the profile arrives after the first keystroke', async () => {
    await signIn(LINYUAN)
    // The answer is held back until `letGo`, so the signature is typed while the form still has no
    // profile.
    const profile = devServer().moods.hold({ path: '/profile', method: 'GET' })
    render(<ProfileEditScreen />)
    type('签名', '先写签名')
    profile.letGo()
    await screen.findByDisplayValue('老林在路上')
    screen.getByDisplayValue('先写签名')
    press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    expect(useAvatarStore.getState().profile).toMatchObject({ nickname: '老林在路上', bio: '先写签名' })
  })

  it('dims the way to the avatar while a finger is on it', async () => {
    await signIn(LINYUAN)
    render(<ProfileEditScreen />)
    const row = screen.getByRole('button', { name: '换头像' })
    // No mouse-up follows, so the row stays pressed while its opacity is read.
    fireEvent.mouseDown(row)
    await waitFor(() => expect(getComputedStyle(row).opacity).toBe('0.72'))
  })

  it('lets the signature be changed when the nickname may not', async () => {
    await signIn(LINYUAN)
    // Saved one after another, these three renames use up the whole quota before the screen is
    // shown.
    for (const nickname of ['一号', '二号', '三号']) await saveMyProfileText(accessToken(), { nickname })
    render(<ProfileEditScreen />)
    await screen.findByText(/^改名次数已用完，\d+ 月 \d+ 日后可以再改$/)
    expect(screen.getByLabelText('昵称').hasAttribute('readonly')).toBe(true)
    type('签名', '还在路上')
    press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
  })

  it('does not take who has left one screen further back', async () => {
    await signIn(LINYUAN)
    // Holding the PUT keeps the save under way while `cleanup` unmounts the screen, as when the
    // user leaves by hand.
    const answer = devServer().moods.hold({ method: 'PUT' })
    render(<ProfileEditScreen />)
    await screen.findByDisplayValue('老林在路上')
    type('签名', '还在路上')
    press('保存')
    cleanup()
    answer.letGo()
    // The store has to show the new signature first; checked any sooner, the router would be
    // untouched simply because the save had not finished.
    await waitFor(() => expect(useAvatarStore.getState().profile?.bio).toBe('还在路上'))
    expect(router.back).not.toHaveBeenCalled()
  })
})
