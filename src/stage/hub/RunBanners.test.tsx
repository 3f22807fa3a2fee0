// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { StageTask } from '@/events/stageTasks'
import { useExecutionStore } from '@/execution/executionStore'
import { RunBanners } from './RunBanners'

afterEach(cleanup)

test.each([
  { stage: 'published', says: '检查已通过，等待发车', waysBack: 1 },
  { stage: 'cancelled', says: '赛段已取消', waysBack: 0 },
])('a checked stage that is $stage: “$says”', ({ stage, says, waysBack }) => {
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, status: 'ready' } }))
  const runningTask = { stage: { stageName: '魔鬼城环线', status: stage } } as StageTask
  const end = { isEnding: false, pending: null } as never
  const nothing = () => {}
  render(<RunBanners {...{ runningTask, end }} onEnd={nothing} onReturnToStart={nothing} onResume={nothing} />)
  screen.getByText(says)
  expect(screen.queryAllByRole('button', { name: '回到发车页' })).toHaveLength(waysBack)
})
