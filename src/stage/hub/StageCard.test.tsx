// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { fetchStageTasks, type StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { devServer } from '../../../test/devServer'
import { resolveMyStageStatus } from './myStageStatus'
import { StageCard } from './StageCard'

/**
 * Fetches a stage of 'event-yadan' as one account of the dev server sees it and returns a function
 * that draws its card at a given moment. The task is fetched once, so a rerender changes nothing
 * but the time and the clock's offset.
 */
async function cardOf(
  stage: number,
  roadbook: RoadbookDocument | null = null,
  change: (task: StageTask) => Partial<StageTask> = () => ({}),
) {
  const { accounts } = devServer().state
  const token = accounts.issueTokens(accounts.byId('user-linyuan') as never).access_token
  const found = (await fetchStageTasks(token, 'event-yadan')).find(({ stage: { stageNo } }) => stageNo === stage)
  if (!found) throw new Error(`no stage ${stage}`)
  // The merge is shallow: a change to stage or myProgress has to carry the other fields along.
  const task = { ...found, ...change(found) }
  const nothing = vi.fn()
  // With no run on the phone, the crew's status rests on the progress from the server.
  const local = { status: 'not_downloaded' as const, stageId: null }
  return (now: number, clockOffsetMs = 0) => (
    <StageCard
      task={{ ...task, clockOffsetMs }}
      roadbook={roadbook}
      cached={false}
      downloading={false}
      myStatus={resolveMyStageStatus({ stageId: task.stage.id, progress: task.myProgress, local })}
      now={now}
      onPreview={nothing}
      onUpdateRoadbook={async () => null}
      onViewPenalties={nothing}
      onViewResult={nothing}
      onResume={nothing}
      onStart={nothing}
    />
  )
}

/**
 * Matches just the beginning, because a locked button goes on with the minutes left.
 */
const startButton = () => screen.getByRole('button', { name: /^开始赛事/ }) as HTMLButtonElement

test('a locked stage unlocks by itself, by the clock of the server', async () => {
  const card = await cardOf(3)
  const { rerender } = render(card(Date.now()))
  expect(startButton().textContent).toMatch(/分钟后解锁$/)
  expect(startButton().disabled).toBe(true)
  // Only the time given to the card moves, with no new fetch. The dev server's stage has to open
  // within these six minutes.
  rerender(card(Date.now() + 6 * 60_000))
  expect(startButton().disabled).toBe(false)
  // A phone that is an hour ahead isn't there yet.
  rerender(card(Date.now() + 60 * 60_000, -60 * 60_000))
  // The hour ahead and the offset of minus an hour cancel out, 60 - 60 = 0 minutes, so the card is
  // back at the present, when the stage is still locked.
  expect(startButton().disabled).toBe(true)
})

test('a roadbook that does not tell its number is outdated all the same', async () => {
  // The version is there but has no number, which is what puts the question mark in the text.
  const roadbook = { currentVersion: {}, items: [] as unknown } as RoadbookDocument
  const card = await cardOf(3, roadbook)
  render(card(Date.now()))
  screen.getByText(/（本机是 V\?），点此更新$/)
})

test('a crew that is given another run finds its finished stage open, until the event is cancelled', async () => {
  const rerunFrom = new Date().toISOString()
  // The stage's own status is 'finished', so it is rerunFrom that keeps the start open.
  const card = await cardOf(1, null, ({ stage, myProgress }) => ({
    stage: { ...stage, status: 'finished' },
    myProgress: { ...myProgress, rerunFrom },
  }))
  const { rerender } = render(card(Date.now()))
  expect(startButton().disabled).toBe(false)
  screen.getByText(/^距发车/)
  // The cancellation arrives through the workbench store while the task stays as it was, so the
  // card has to let the blocked event outweigh the other run. act applies the store's update
  // before the checks.
  act(() => useWorkbenchStore.setState({ blockedEvents: { 'event-yadan': 'cancelled' } }))
  rerender(card(Date.now()))
  expect(screen.queryByRole('button', { name: /^开始赛事/ })).toBeNull()
  expect(screen.queryByText(/^距发车/)).toBeNull()
  screen.getByText('活动已取消')
})
