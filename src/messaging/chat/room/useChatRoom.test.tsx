// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../../../../test/accounts'
import { devServer } from '../../../../test/devServer'
import { useChatStore } from '../chatStore'
import { useChatRoom } from './useChatRoom'

const GROUP = '@TGS#event-yadan'
const { state, moods } = devServer()

beforeEach(async () => {
  moods.calm()
  await useChatStore.getState().reset()
  state.reset()
  await signIn(LINYUAN)
})

async function open() {
  const user = { userId: 'user-linyuan', accessToken: currentAccessToken() ?? '' }
  const page = renderHook(() => useChatRoom(user, GROUP, () => {}))
  await waitFor(() => expect(page.result.current.phase).toBe('ready'))
  return { ...page, room: () => page.result.current }
}

const said = (text: string) => state.chat.newest(GROUP).filter((message) => message.text === text)

test.each([
  ['is still on its way', () => moods.hold({ path: '/messages/' }).letGo],
  [
    'arrived without an answer',
    () => {
      moods.loseAnswer({ path: '/messages/', times: 1 })
      return () => {}
    },
  ],
])('who leaves the page and comes back does not send twice what %s', async (_, disturb) => {
  const first = await open()
  act(() => first.room().setDraft('到东门了'))
  const goOn = disturb()
  const sent = first.room().send()
  first.unmount()

  const { room } = await open()
  await act(() => room().send())
  goOn()
  await act(() => sent)
  await waitFor(() => expect(room()).toMatchObject({ sending: false, draft: '' }))
  await waitFor(() => expect(room().messages.at(-1)?.text).toBe('到东门了'))
  expect(said('到东门了')).toHaveLength(1)
})
