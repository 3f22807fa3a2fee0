// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { NormalizedPoint } from '@/capture/trackPoint'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { useAuthStore } from '@/session/authStore'
import { STAGE_ROUTE } from '../../../dev-server/events/stageRoute'
import { SUHE, signIn } from '../../../test/accounts'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { devServer } from '../../../test/devServer'
import { driveAlong } from '../../../test/stageDrive'
import { StageStartScreen } from './StageStartScreen'
import { bindSelectedStage, startRun } from './stageRun'

const { state } = devServer()
const [EVENT, STAGE] = ['event-yadan', 'stage-yadan-1']

beforeEach(() => signIn(SUHE))
afterEach(cleanup)

/** The stage is in its roadbook, with that long until its start. */
async function enterRoadbook(until: number): Promise<void> {
  const roadbook = await demoRoadbook(1)
  useWorkbenchStore.setState({
    selectedEventId: EVENT,
    selectedStageId: STAGE,
    stageRoadbookCache: { [STAGE]: roadbook },
  })
  await moveStart(until)
  useExecutionStore.setState({ nodePassQueueUserId: 'user-suhe' })
  bindSelectedStage()
  useExecutionStore.getState().dispatch({ type: 'precheck_passed' })
  startRun()
  expect(useExecutionStore.getState().execution.status).toBe('running')
}

async function moveStart(until: number): Promise<void> {
  state.events.moveStart(STAGE, Date.now() + until)
  await useWorkbenchStore.getState().loadStageTasks(useAuthStore.getState().session?.accessToken ?? '', EVENT)
}

test.each([
  { until: 6 * 60_000, countdown: 1 },
  { until: -60_000, countdown: 0 },
])('in the roadbook $until ms before the start: $countdown countdowns', async ({ until, countdown }) => {
  await enterRoadbook(until)
  render(<StageStartScreen />)
  screen.getByRole('button', { name: '继续路书' })
  expect(screen.queryAllByRole('timer')).toHaveLength(countdown)
})

test.each([
  { car: 'in the queue', metresNorth: 5, until: 3 * 60_000, cards: 1 },
  { car: 'on its way', metresNorth: 3000, until: 3 * 60_000, cards: 0 },
  { car: 'at the line after the new start', metresNorth: 5, until: -60_000, cards: 0 },
])('a start is moved under the roadbook of a car $car: $cards cards', async ({ metresNorth, until, cards }) => {
  await enterRoadbook(6 * 60_000)
  const [atLine] = driveAlong(STAGE_ROUTE, { fixesPerSecond: 1 }) as [NormalizedPoint]
  useIngestionStore.setState({ lastPoint: { ...atLine, lat: atLine.lat + metresNorth / 111_320 } })
  render(<StageStartScreen />)
  await act(() => moveStart(until))
  expect(screen.queryAllByText('发车安排已调整')).toHaveLength(cards)
})
