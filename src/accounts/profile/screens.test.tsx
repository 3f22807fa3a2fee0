// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { AvatarScreen } from '@/accounts/avatar/AvatarScreen'
import { useAvatarStore } from '@/accounts/avatar/avatarStore'
import { useGrowthStore } from '@/accounts/growth/growthStore'
import { useAuthStore } from '@/accounts/session/authStore'
import { useDialogStore } from '@/frame/alerts/dialogs'
import { usePrivacyStore } from '@/frame/consent/privacyStore'
import { devServer } from '../../../test/devServer'
import { router } from '../../../test/expoRouter'
import { secrets } from '../../../test/platform/secureStore'
import { ProfileEditScreen } from './ProfileEditScreen'
import { saveMyAvatar, saveMyProfileText } from './profileApi'
import { SignedInProfile } from './SignedInProfile'

const LINYUAN = '13800000001'
const SUHE = '13800000002'

/**
 * Goes through the store's real login against the dev server, so a test must await it before
 * rendering what needs a session.
 */
const signIn = (identity: string) => useAuthStore.getState().login({ identity, password: 'ranvik-demo' })
const accessToken = () => useAuthStore.getState().session?.accessToken ?? ''

/**
 * Throws when nothing matches, so each press also asserts that the control is already there. Use
 * `appear` for what arrives after a load.
 */
const press = (name: string | RegExp, role = 'button') => fireEvent.click(screen.getByRole(role, { name }))
const appear = (name: string | RegExp, role = 'button') => screen.findByRole(role, { name })
/**
 * Reads `aria-disabled`, so it reports what assistive technology is told.
 */
const isDisabled = (name: string) => screen.getByRole('button', { name }).getAttribute('aria-disabled') === 'true'
/**
 * Replaces the field's whole value in a single change event; it does not append to what is there.
 */
const type = (field: string, text: string) =>
  fireEvent.change(screen.getByLabelText(field), { target: { value: text } })

// The dev server and the stores outlive a single test, so both are put back first. Passing `true`
// replaces a store's state instead of merging, which also drops keys that a test has added.
beforeEach(() => {
  devServer().state.reset()
  devServer().moods.calm()
  secrets.clear()
  useAuthStore.setState(useAuthStore.getInitialState(), true)
  useAvatarStore.setState(useAvatarStore.getInitialState(), true)
  useGrowthStore.setState(useGrowthStore.getInitialState(), true)
  useDialogStore.setState(useDialogStore.getInitialState(), true)
})
afterEach(() => {
  cleanup()
  // Forgets the recorded calls only; without it, `toHaveBeenCalledOnce` would also count
  // navigation from earlier tests.
  for (const call of Object.values(router)) call.mockClear()
})

describe('the avatar screen', () => {
  it('composes an avatar from parts and leaves with it', async () => {
    await signIn(LINYUAN)
    render(<AvatarScreen />)
    // Waiting for this radio also waits for the options to load, so the presses below find their
    // targets.
    expect((await appear('越野车', 'radio')).getAttribute('aria-checked')).toBe('true')
    expect(screen.queryByRole('radio', { name: '拉力卡车' })).toBeNull()

    press('房车', 'radio')
    press('星夜', 'radio')
    press('使用这个头像')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    // The terrain was never pressed, so its presence shows that a save carries over the parts the
    // user left alone.
    expect(useAvatarStore.getState().avatar).toMatchObject({
      composed: { vehicle: { code: 'camper' }, terrain: { code: 'dunes' }, palette: { code: 'night' } },
    })
  })

  it('opens on the library for who has a library avatar, and keeps it when a locked one is pressed', async () => {
    await signIn(LINYUAN)
    // Saved on the server before the screen mounts, so the library view has to come from loaded
    // data and not from a press.
    await saveMyAvatar(accessToken(), { kind: 'library', avatarId: 'event-yadan' })
    render(<AvatarScreen />)
    await screen.findByText('第一届雅丹穿越的全部完赛者。')

    // The locked state is part of the accessible name, so the press has to include it.
    press('雪线，未解锁')
    screen.getByText('「雪线」还没解锁：升到 Lv.6 后解锁')
    // The description of the previous choice is still there: pressing a locked avatar explains
    // itself but selects nothing.
    screen.getByText('第一届雅丹穿越的全部完赛者。')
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
    // Both renders share one document, so the first must go before the second user's screen is
    // queried.
    cleanup()

    await signIn(LINYUAN)
    render(<AvatarScreen />)
    fireEvent.click(await screen.findByText('不用头像，显示名字首字'))
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    expect(useAvatarStore.getState().avatar).toBeNull()
  })

  it('says why nothing can be chosen or saved, and stays', async () => {
    await signIn(LINYUAN)
    // `times: 1` spends the refusal on the first render, which lets the second one load its
    // options.
    devServer().moods.refuse(503, { path: 'avatar-options', detail: '素材库维护中', times: 1 })
    render(<AvatarScreen />)
    await screen.findByText('素材库维护中')
    expect(isDisabled('使用这个头像')).toBe(true)
    cleanup()

    // Limited to PUT, so loading works and only the save is refused.
    devServer().moods.refuse(409, { method: 'PUT', detail: '这个组合刚刚下架' })
    render(<AvatarScreen />)
    await appear('越野车', 'radio')
    press('使用这个头像')
    await screen.findByText('这个组合刚刚下架')
    // The button is enabled again after a failed save, so the user can retry from the same screen.
    expect(isDisabled('使用这个头像')).toBe(false)
    expect(router.back).not.toHaveBeenCalled()
  })

  it('asks a visitor to sign in', () => {
    render(<AvatarScreen />)
    screen.getByText('登录后才能设置头像。')
  })
})

describe('the profile editing screen', () => {
  it('saves what was typed, once it follows the rules', async () => {
    await signIn(LINYUAN)
    render(<ProfileEditScreen />)
    await screen.findByDisplayValue('老林在路上')
    // Nothing differs from the saved profile yet, so there is nothing to send.
    expect(isDisabled('保存')).toBe(true)
    // One character is below the minimum of two, and the button must stay disabled for that reason
    // although the text did change.
    type('昵称', '林')
    screen.getByText('昵称要 2～16 个字')
    expect(isDisabled('保存')).toBe(true)
    type('昵称', ' 沙狐  一号')
    press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    // The leading blank is gone and the double one is single, and the rename has used up one
    // change.
    expect(useAvatarStore.getState().profile).toMatchObject({ nickname: '沙狐 一号', nicknameChangesLeft: 2 })
  })

  it('does not clear the nickname when the profile arrives after the first keystroke', async () => {
    await signIn(LINYUAN)
    // Holds back the profile so that the signature is typed while the nickname is still unknown.
    // Were the untouched nickname treated as typed, the save would send it empty and clear it.
    devServer().moods.slow(50, { path: '/profile', method: 'GET' })
    render(<ProfileEditScreen />)
    type('签名', '先写签名')
    await screen.findByDisplayValue('老林在路上')
    screen.getByDisplayValue('先写签名')
    press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
    expect(useAvatarStore.getState().profile).toMatchObject({ nickname: '老林在路上', bio: '先写签名' })
  })

  it('lets the signature be changed when the nickname may not', async () => {
    await signIn(LINYUAN)
    // Saved one after another, as each rename uses up one of the three changes that the account
    // has after a reset.
    for (const nickname of ['一号', '二号', '三号']) await saveMyProfileText(accessToken(), { nickname })
    render(<ProfileEditScreen />)
    // A pattern, because the date depends on the day of the run.
    await screen.findByText(/^改名次数已用完，\d+ 月 \d+ 日后可以再改$/)
    expect(screen.getByLabelText('昵称').hasAttribute('readonly')).toBe(true)
    type('签名', '还在路上')
    press('保存')
    await waitFor(() => expect(router.back).toHaveBeenCalledOnce())
  })

  it('does not take who has left one screen further back', async () => {
    await signIn(LINYUAN)
    // Keeps the save under way long enough for the unmount below to happen before the answer.
    devServer().moods.slow(40, { method: 'PUT' })
    render(<ProfileEditScreen />)
    await screen.findByDisplayValue('老林在路上')
    type('签名', '还在路上')
    press('保存')
    cleanup()
    // The save still reaches the store after the screen is gone. Waiting for it matters: checked
    // earlier, the absence of a `back` call would prove nothing.
    await waitFor(() => expect(useAvatarStore.getState().profile?.bio).toBe('还在路上'))
    expect(router.back).not.toHaveBeenCalled()
  })
})

describe('the signed-in profile', () => {
  it('shows who is signed in, and nothing of who was before', async () => {
    await signIn(LINYUAN)
    render(<SignedInProfile />)
    await screen.findByText('老林在路上')
    await appear(/^探索等级 Lv\.\d+ /)
    screen.getByText('沙子进过机油，心还在路上。')
    const preferences = await appear(/出行偏好/)
    expect(within(preferences).getByText(/^已选 \d+ 个$/)).toBeTruthy()

    // From here the second user's profile data can't load, so any detail beyond the login's own
    // could only be left over from the first user.
    devServer().moods.unreachable({ path: '/mobile/' })
    // The screen stays mounted on purpose, since changing accounts in place is the case under
    // test.
    await signIn(SUHE)
    await screen.findByText('苏禾')
    screen.getByText('还没有签名，点「编辑」写一句')
    expect(screen.queryByText('老林在路上')).toBeNull()
    expect(screen.queryByRole('button', { name: /探索等级|出行偏好/ })).toBeNull()
  })

  it('leads to a new sign-in when the login has run out', async () => {
    await signIn(LINYUAN)
    render(<SignedInProfile />)
    devServer().state.accounts.revokeTokens()
    // Revoking alone changes nothing on the phone; this asks the server and lets the store learn
    // that the token no longer counts.
    await useAuthStore.getState().revalidate()
    fireEvent.click(await screen.findByText('登录已过期，点这里重新登录'))
    await waitFor(() => expect(useAuthStore.getState().session).toBeNull())
  })

  it('signs out before the consent is withdrawn, after a question', async () => {
    await signIn(LINYUAN)
    await usePrivacyStore.getState().agree()
    render(<SignedInProfile />)
    press('撤回隐私政策同意')
    // No dialog host is rendered here, so the question is read from the store's queue and its
    // button is called directly.
    const [dialog] = useDialogStore.getState().queue
    expect(dialog?.title).toBe('撤回隐私政策同意？')
    dialog?.buttons?.find(({ text }) => text === '撤回并退出登录')?.onPress?.()
    await waitFor(() => expect(usePrivacyStore.getState().status).toBe('needed'))
    // Checked without waiting: once the consent is 'needed' again, the session must already be
    // gone, which is what proves the order.
    expect(useAuthStore.getState().session).toBeNull()
    expect([...secrets.keys()]).not.toContain('ranvik-auth-session')
  })

  it('shows the device page to those who look after devices only', async () => {
    await signIn(LINYUAN)
    render(<SignedInProfile />)
    // The first user lacks the role, so this absence is the baseline for the row that appears
    // after the change of account.
    expect(screen.queryByText('本机资产编号')).toBeNull()
    await signIn('13800000009')
    fireEvent.click(await screen.findByText('本机资产编号'))
    expect(router.push).toHaveBeenCalledWith('/device-asset')
    // The role label comes from the platform role in the session.
    screen.getByText('平台管理员')
  })
})
