// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { NO_READINGS } from './sampleLoop'
import { useCourse } from './useCourse'

// The order matters: the first check runs before the workbench holds a task for this stage, so the
// roadbook's own 80 counts.
test('the car goes by the limit that the organiser has set last, and by its roadbook’s without one', async () => {
  const roadbook = await demoRoadbook(1)
  const { result } = renderHook(() => useCourse(roadbook, NO_READINGS))
  const listWith = (maxSpeedKph: number | null) =>
    act(() => {
      // A copy of the stage with only the limit changed, so that it is still found as the same
      // stage.
      const task = { stage: { ...roadbook.stage, maxSpeedKph } } as StageTask
      useWorkbenchStore.setState({ stageTasksByEvent: { [roadbook.event.eventId]: [task] } })
    })
  expect(result.current.limit.limitKph).toBe(80)
  listWith(60)
  expect(result.current.limit.limitKph).toBe(60)
  listWith(null)
  // A task with null means that there is no limit, and must not fall back to the roadbook's 80.
  expect(result.current.limit.limitKph).toBeNull()
})
