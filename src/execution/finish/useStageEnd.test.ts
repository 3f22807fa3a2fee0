// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { router } from '../../../test/expoRouter'
import { useExecutionStore } from '../executionStore'
import { stageEnds } from './confirmedEnd'
import { useStageEnd } from './useStageEnd'

/** Sends until it is told to end. */
const sending = vi.hoisted(() => ({ end: () => {} }))
// The sending stays open until a test calls sending.end(), which leaves room to unmount the page
// or change the user in between.
vi.mock('./finishStage', () => ({
  finishCurrentStage: () =>
    new Promise<void>((resolve) => {
      sending.end = resolve
    }),
}))

const signIn = (id: string) =>
  useAuthStore.setState({ session: { accessToken: `token of ${id}`, user: { id } } as never })
const setStatus = (status: 'finish_armed' | 'completed') =>
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, status } }))
const loadStageTasks = vi.fn(async () => {})

// The router's recorded calls would otherwise carry over and upset the case that expects none.
beforeEach(() => {
  vi.clearAllMocks()
  signIn('linyuan')
  setStatus('finish_armed')
  useWorkbenchStore.setState({ selectedEventId: 'dunes', loadStageTasks })
})
afterEach(cleanup)

/**
 * The order matters: confirmFinish notes at its start whether the stage is still active, and reads
 * the status again once sending resolves, so 'completed' is set in between. The void keeps act
 * from waiting for a promise that only the last line lets settle.
 */
async function finish(meanwhile: (page: { unmount: () => void }) => void) {
  const page = renderHook(() => useStageEnd({ leadOn: 'replace' }))
  await act(async () => void page.result.current.confirmFinish())
  meanwhile(page)
  setStatus('completed')
  await act(async () => sending.end())
}

test('the end of a stage leads on to its summary', async () => {
  await finish(() => {})
  expect(router.replace).toHaveBeenCalledWith(expect.objectContaining({ pathname: '/stage-complete' }))
})

test('who has left the page while the rest was sent stays where they are', async () => {
  await finish(({ unmount }) => unmount())
  expect(router.replace).not.toHaveBeenCalled()
})

test("the next user's stages are asked for in their own name", async () => {
  // The token is read anew after the sending, so the reload carries the token of suhe although
  // linyuan began the finish.
  await finish(() => signIn('suhe'))
  expect(loadStageTasks).toHaveBeenCalledWith('token of suhe', 'dunes')
})

test('who signs out before a confirmed end counts has it at the next sign-in', async () => {
  const context = { trackId: 'track-1' } as never
  // The hook keeps an end only under a track id, so the context must be there before the press.
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, context } }))
  const page = renderHook(() => useStageEnd({ leadOn: 'replace' }))
  await act(async () => page.result.current.schedule({ early: true, reason: '车辆故障' }))
  useAuthStore.setState({ session: null })
  // Unmounting makes the finish count at once, but without a token confirmFinish returns early and
  // nothing drops the kept end.
  await act(async () => page.unmount())
  expect(await stageEnds.leftOf('track-1')).toMatchObject({ note: { reason: '车辆故障' } })
})
