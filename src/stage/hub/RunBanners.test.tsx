// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { StageTask } from '@/events/stageTasks'
import type { ExecutionStatus } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { RunBanners } from './RunBanners'

// Banners left over from one row would add their texts and buttons to what the next one finds.
afterEach(cleanup)

/**
 * RunBanners just asks whether an end is pending, so the deadline's value plays no part.
 */
const pending = { deadline: 0 }

// The run's status and the stage's are set apart, as the banner weighs both: a cancelled stage
// takes the start away, but a run being driven keeps its two buttons. The stage is 'published'
// where a row doesn't say.
test.each<{ status: ExecutionStatus; stage?: string; says: string; buttons: string[]; pending?: object }>([
  { status: 'ready', says: '检查已通过，等待发车', buttons: ['回到发车页'] },
  { status: 'ready', stage: 'cancelled', says: '赛段已取消', buttons: [] },
  { status: 'running', stage: 'finished', says: '赛段执行中', buttons: ['继续路书', '提前结束…'] },
  { status: 'running', stage: 'cancelled', says: '赛段已取消', buttons: ['继续路书', '提前结束…'] },
  { status: 'finish_armed', says: '赛段执行中', buttons: ['继续路书', '结束赛段'] },
  { status: 'finish_armed', pending, says: '赛段执行中', buttons: ['继续路书'] },
  { status: 'syncing', stage: 'cancelled', says: '正在结束赛段', buttons: ['结束中…'] },
  { status: 'sync_failed', says: '赛段已结束，数据待补传', buttons: ['立即补传'] },
  { status: 'completed', says: '有 3 条没有被接受', buttons: [] },
])('a run that is $status on a stage that is $stage: “$says”', ({ status, stage = 'published', pending, ...shown }) => {
  // The reason is shown word for word, so the expected text itself goes in.
  const lastBlockReason = status === 'completed' ? shown.says : null
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, status, lastBlockReason } }))
  // A run in either of these states has ended, so it is drawn without a running task.
  const isRun = status !== 'sync_failed' && status !== 'completed'
  const runningTask = isRun
    ? ({ stage: { stageName: '魔鬼城环线', status: stage }, myProgress: {} } as StageTask)
    : null
  const end = { isEnding: false, pending: pending ?? null } as never
  const nothing = () => {}
  render(<RunBanners {...{ runningTask, end }} onEnd={nothing} onReturnToStart={nothing} onResume={nothing} />)
  screen.getByText(shown.says)
  // Icons are letters of a font.
  const labels = screen.queryAllByRole('button').map(({ textContent }) => textContent?.replace(/\p{Co}/gu, ''))
  // Compares the order too, and an empty list proves that no button is offered.
  expect(labels).toEqual(shown.buttons)
})
