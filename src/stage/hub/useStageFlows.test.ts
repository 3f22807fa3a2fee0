// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { navigation, router } from '../../../test/expoRouter'
import { useStageFlows } from './useStageFlows'

vi.mock('@/events/chooseStage', () => ({ chooseStage: async () => true }))

test.each([
  { meanwhile: 'waits for it', isFocused: true, opened: 1 },
  { meanwhile: 'reads another page', isFocused: false, opened: 0 },
])('a roadbook that has been downloaded opens for who $meanwhile', async ({ isFocused, opened }) => {
  router.push.mockClear()
  let arrive = () => {}
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'linyuan' } } as never })
  useWorkbenchStore.setState({
    selectedEventId: 'dunes',
    stageRoadbookCache: {},
    downloadStageRoadbook: () =>
      new Promise<void>((resolve) => {
        arrive = () => {
          useWorkbenchStore.setState({ stageRoadbookCache: { ss1: { currentVersion: { id: 'v1' } } } as never })
          resolve()
        }
      }),
  })
  const { result } = renderHook(useStageFlows)
  await act(async () => void result.current.previewStage({ stage: { id: 'ss1' }, roadbook: {} } as StageTask))
  navigation.isFocused.mockReturnValue(isFocused)
  await act(async () => arrive())
  expect(router.push).toHaveBeenCalledTimes(opened)
})
