// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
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

test.each([
  { what: 'looking at it', flow: 'previewStage', version: 'v1' },
  { what: 'driving it anew', flow: 'startStage', version: 'v2' },
] as const)('an ended stage with unsent data has its roadbook $version after $what', async ({ flow, version }) => {
  const hold = (id: string) =>
    useWorkbenchStore.setState({ stageRoadbookCache: { ss1: { currentVersion: { id } } } } as never)
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'linyuan' } } as never })
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status: 'sync_failed', context: { stageId: 'ss1' } as never },
  }))
  hold('v1')
  useWorkbenchStore.setState({ selectedEventId: 'dunes', downloadStageRoadbook: async () => hold('v2') })
  const { result } = renderHook(useStageFlows)
  const task = { stage: { id: 'ss1' }, roadbook: { versionId: 'v2' }, timeGates: { 'penalty.view': { open: false } } }
  await act(async () => void result.current[flow](task as never))
  expect(useWorkbenchStore.getState().stageRoadbookCache.ss1?.currentVersion.id).toBe(version)
})
