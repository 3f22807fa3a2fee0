// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { useAuthStore } from '@/session/authStore'
import { SUHE, signIn } from '../../../test/accounts'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { devServer } from '../../../test/devServer'
import { StageStartScreen } from './StageStartScreen'
import { bindSelectedStage, startRun } from './stageRun'

const { state } = devServer()
const [EVENT, STAGE] = ['event-yadan', 'stage-yadan-1']

beforeEach(() => signIn(SUHE))
afterEach(cleanup)

test.each([
  { until: 6 * 60_000, countdown: 1 },
  { until: -60_000, countdown: 0 },
])('in the roadbook $until ms before the start: $countdown countdowns', async ({ until, countdown }) => {
  state.events.moveStart(STAGE, Date.now() + until)
  const roadbook = await demoRoadbook(1)
  useWorkbenchStore.setState({
    selectedEventId: EVENT,
    selectedStageId: STAGE,
    stageRoadbookCache: { [STAGE]: roadbook },
  })
  await useWorkbenchStore.getState().loadStageTasks(useAuthStore.getState().session?.accessToken ?? '', EVENT)
  useExecutionStore.setState({ nodePassQueueUserId: 'user-suhe' })
  bindSelectedStage()
  useExecutionStore.getState().dispatch({ type: 'precheck_passed' })
  startRun()
  expect(useExecutionStore.getState().execution.status).toBe('running')
  render(<StageStartScreen />)
  screen.getByRole('button', { name: '继续路书' })
  expect(screen.queryAllByRole('timer')).toHaveLength(countdown)
})
