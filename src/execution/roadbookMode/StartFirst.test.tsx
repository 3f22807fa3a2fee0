// @vitest-environment happy-dom
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { router } from '../../../test/expoRouter'
import type { ExecutionStatus } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { RoadbookModeScreen } from './RoadbookModeScreen'

vi.mock('./LiveRoadbook', () => ({ LiveRoadbook: () => 'driving' }))
afterEach(cleanup)

test.each<[ExecutionStatus, string]>([
  ['ready', ''],
  ['running', 'driving'],
])('who comes to the roadbook of a stage that is %s finds “%s”', (status, shown) => {
  router.replace.mockClear()
  useWorkbenchStore.setState({ selectedEventId: 'rocks', selectedStageId: 'rocks-1' })
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status, context: { eventId: 'dunes', stageId: 'dunes-1' } as never },
  }))
  const { container } = render(<RoadbookModeScreen preview={false} />)
  expect(container.textContent).toBe(shown)
  // A stage starts on its own page, whichever is selected.
  const isSentThere = status === 'ready'
  expect(router.replace.mock.calls).toEqual(isSentThere ? [['/stage-start']] : [])
  expect(useWorkbenchStore.getState().selectedStageId).toBe(isSentThere ? 'dunes-1' : 'rocks-1')
})
