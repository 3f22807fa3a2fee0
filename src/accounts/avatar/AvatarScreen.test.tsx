// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { saveMyAvatar } from '../profile/profileApi'
import { AvatarScreen } from './AvatarScreen'
import { useAvatarStore } from './avatarStore'

/**
 * Throws when the element isn't there yet, so a test first waits with the helper below for what
 * loads.
 */
const press = (name: string | RegExp, role = 'button') => fireEvent.click(screen.getByRole(role, { name }))
const appear = (name: string | RegExp, role = 'button') => screen.findByRole(role, { name })
/**
 * A button without the attribute counts as enabled.
 */
const isDisabled = (name: string) => screen.getByRole('button', { name }).getAttribute('aria-disabled') === 'true'

// The server and both stores outlive a single test, so each is put back. The second argument
// replaces the whole state instead of merging, which also drops keys that a test has added.
beforeEach(() => {
  devServer().state.reset()
  devServer().moods.calm()
  useAuthStore.setState(useAuthStore.getInitialState(), true)
  useAvatarStore.setState(useAvatarStore.getInitialState(), true)
})
afterEach(() => {
  cleanup()
  // Clears the recorded calls, so that "called once" counts those of one test.
  for (const call of Object.values(router)) call.mockClear()
})

it('composes an avatar from parts and leaves with it', async () => {
  await signIn(LINYUAN)
  render(<AvatarScreen />)
  expect((await appear('越野车', 'radio')).getAttribute('aria-checked')).toBe('true')
  expect(screen.queryByRole('radio', { name: '拉力卡车' })).toBeNull()

  press('房车', 'radio')
  press('星夜', 'radio')
  press('使用这个头像')
  // Going back is the sign that saving is done, so the store is read only after it.
  await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
  // The terrain was never pressed: it is kept from the avatar that the user had at the start.
  expect(useAvatarStore.getState().avatar).toMatchObject({
    composed: { vehicle: { code: 'camper' }, terrain: { code: 'dunes' }, palette: { code: 'night' } },
  })
})

it('opens on the library for who has a library avatar, and keeps it when a locked one is pressed', async () => {
  await signIn(LINYUAN)
  // Saved through the API before the screen is rendered, so the screen meets a library avatar when
  // it opens.
  await saveMyAvatar(useAuthStore.getState().session?.accessToken ?? '', { kind: 'library', avatarId: 'event-yadan' })
  render(<AvatarScreen />)
  // This description belongs to the saved avatar, so seeing it shows that its preview is open.
  await screen.findByText('第一届雅丹穿越的全部完赛者。')

  press('雪线，未解锁')
  screen.getByText('「雪线」还没解锁：升到 Lv.6 后解锁')
  // The preview still shows the earlier choice: the locked one only brought up its reason.
  screen.getByText('第一届雅丹穿越的全部完赛者。')
  // Choosing an avatar that the user owns also takes the reason away.
  press('一千公里')
  expect(screen.queryByText(/还没解锁/)).toBeNull()
  press('使用这个头像')
  await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
  expect(useAvatarStore.getState().avatar).toMatchObject({ library: { id: 'far-1000' } })
})

it('offers the way back to the initial letter only to who has an avatar', async () => {
  await signIn(SUHE)
  render(<AvatarScreen />)
  await appear('越野车', 'radio')
  expect(screen.queryByText('不用头像，显示名字首字')).toBeNull()
  // Takes the first screen away, so that the queries below can't find its elements beside those of
  // the second user.
  cleanup()

  await signIn(LINYUAN)
  render(<AvatarScreen />)
  fireEvent.click(await screen.findByText('不用头像，显示名字首字'))
  await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
  expect(useAvatarStore.getState().avatar).toBeNull()
})

it('says why nothing can be chosen or saved, and stays', async () => {
  await signIn(LINYUAN)
  // Refuses one request only, so the second half of the test can load its options.
  devServer().moods.refuse(503, { path: 'avatar-options', detail: '素材库维护中', times: 1 })
  render(<AvatarScreen />)
  await screen.findByText('素材库维护中')
  expect(isDisabled('使用这个头像')).toBe(true)
  cleanup()

  // Limited to PUT: the options still load, and only saving fails.
  devServer().moods.refuse(409, { method: 'PUT', detail: '这个组合刚刚下架' })
  render(<AvatarScreen />)
  fireEvent.click(await screen.findByRole('radio', { name: '房车' }))
  press('使用这个头像')
  await screen.findByText('这个组合刚刚下架')
  // After a failed save the button stays usable for another try, while without options it was
  // disabled.
  expect(isDisabled('使用这个头像')).toBe(false)
  expect(router.back).not.toHaveBeenCalled()
})

it('asks a visitor to sign in', () => {
  // Only the flag is set, so the screen knows that the session has been read and that there is
  // none.
  useAuthStore.setState({ isHydrated: true })
  render(<AvatarScreen />)
  screen.getByText('登录后才能设置头像。')
})
