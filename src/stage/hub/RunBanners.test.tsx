// @vitest-environment happy-dom
import { cleanup, render, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { StageInfo } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { RunBanners, useRunningStage } from './RunBanners'

afterEach(cleanup)

test.each([
  { stage: 'published', says: '检查已通过，等待发车', waysBack: 1 },
  { stage: 'cancelled', says: '赛段已取消', waysBack: 0 },
])('a checked stage that is $stage: “$says”', ({ stage, says, waysBack }) => {
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, status: 'ready' } }))
  const runningStage = { stageName: '魔鬼城环线', status: stage } as StageInfo
  const end = { isEnding: false, pending: null } as never
  const nothing = () => {}
  render(<RunBanners {...{ runningStage, end }} onEnd={nothing} onReturnToStart={nothing} onResume={nothing} />)
  screen.getByText(says)
  expect(screen.queryAllByRole('button', { name: '回到发车页' })).toHaveLength(waysBack)
})

test.each([
  { status: 'running', eventId: 'dunes', shown: '魔鬼城环线' },
  { status: 'ready', eventId: 'dunes', shown: undefined },
  { status: 'running', eventId: 'forest', shown: undefined },
] as const)('a stage that was taken off the list, $status, has on the page of $eventId: $shown', (run) => {
  const context = { eventId: 'dunes', stageId: 'ss1' } as never
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, status: run.status, context } }))
  useWorkbenchStore.setState({ stageRoadbookCache: { ss1: { stage: { stageName: '魔鬼城环线' } } as never } })
  expect(renderHook(() => useRunningStage(run.eventId, [])).result.current?.stageName).toBe(run.shown)
})
