// @vitest-environment happy-dom
import { cleanup, render, screen, within } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useAvatarStore } from '@/accounts/avatar/avatarStore'
import { useGrowthStore } from '@/accounts/growth/growthStore'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, SUHE, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { secrets } from '../../../test/platform/secureStore'
import { SignedInProfile } from './SignedInProfile'

vi.mock('@/capture/recordedDrive', () => ({ isDriveRecorded: () => false }))

const appear = (name: string | RegExp) => screen.findByRole('button', { name })

// The stores outlive a single render, so each is put back to its initial state as a whole; a merge
// would keep fields that the initial state doesn't have.
beforeEach(() => {
  devServer().state.reset()
  devServer().moods.calm()
  secrets.clear()
  useAuthStore.setState(useAuthStore.getInitialState(), true)
  useAvatarStore.setState(useAvatarStore.getInitialState(), true)
  useGrowthStore.setState(useGrowthStore.getInitialState(), true)
})
afterEach(cleanup)

describe('the signed-in profile', () => {
  it('shows who is signed in, and nothing of who was before', async () => {
    await signIn(LINYUAN)
    render(<SignedInProfile onSignInAgain={() => {}} />)
    await screen.findByText('老林在路上')
    await appear(/^探索等级 Lv\.\d+ /)
    screen.getByText('沙子进过机油，心还在路上。')
    const preferences = await appear(/出行偏好/)
    // The count is looked up inside the preferences button, so the same words elsewhere on the
    // page can't satisfy it.
    expect(within(preferences).getByText(/^已选 \d+ 个$/)).toBeTruthy()

    // Only paths with this part fail, so the second sign-in still works while the profile's own
    // data can't be loaded. The name then has to come from the session, and anything left of the
    // first user would show.
    devServer().moods.unreachable({ path: '/mobile/' })
    await signIn(SUHE)
    await screen.findByText('苏禾')
    screen.getByText('还没有签名，点「编辑」写一句')
    expect(screen.queryByText('老林在路上')).toBeNull()
    expect(screen.queryByRole('button', { name: /探索等级|出行偏好/ })).toBeNull()
  })
})
