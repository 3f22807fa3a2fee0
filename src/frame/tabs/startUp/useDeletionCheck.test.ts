// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { SUHE, signIn } from '../../../../test/accounts'
import { devServer } from '../../../../test/devServer'
import { useDeletionCheck } from './useDeletionCheck'

vi.mock('@/capture/recordedDrive', () => ({ isDriveRecorded: () => false }))

test('who signs in again is asked whether to keep an account that is about to go', async () => {
  // Agreed before the hook is rendered, because the hook reads the consent once per token and
  // doesn't follow its changes.
  usePrivacyStore.setState({ status: 'agreed' })
  await signIn(SUHE)
  renderHook(useDeletionCheck)
  // Waits for the first check to reach the server, so the deletion requested next can't be what
  // set it off.
  await vi.waitFor(() => expect(devServer().state.requestsTo('/account/deletion')).toHaveLength(1))
  devServer().state.deletions.request('user-suhe')
  // The same user again: only the new access token makes the hook look a second time.
  await signIn(SUHE)
  await vi.waitFor(() => expect(useDialogStore.getState().queue).toMatchObject([{ title: '账号正在注销中' }]))
})
