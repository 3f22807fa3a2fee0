// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { RoadbookDocument } from '@/events/roadbook/roadbookDocument'
import { fetchStageTasks } from '@/events/stageTasks'
import { devServer } from '../../../test/devServer'
import { resolveMyStageStatus } from './myStageStatus'
import { StageCard } from './StageCard'

async function cardOf(stage: number, roadbook: RoadbookDocument | null = null) {
  const { accounts } = devServer().state
  const token = accounts.issueTokens(accounts.byId('user-linyuan') as never).access_token
  const task = (await fetchStageTasks(token, 'event-yadan')).find(({ stage: { stageNo } }) => stageNo === stage)
  if (!task) throw new Error(`no stage ${stage}`)
  const nothing = vi.fn()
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

const startButton = () => screen.getByRole('button', { name: /^开始赛事/ }) as HTMLButtonElement

test('a locked stage unlocks by itself, by the clock of the server', async () => {
  const card = await cardOf(3)
  const { rerender } = render(card(Date.now()))
  expect(startButton().textContent).toMatch(/分钟后解锁$/)
  expect(startButton().disabled).toBe(true)
  rerender(card(Date.now() + 6 * 60_000))
  expect(startButton().disabled).toBe(false)
  // A phone that is an hour ahead isn't there yet.
  rerender(card(Date.now() + 60 * 60_000, -60 * 60_000))
  expect(startButton().disabled).toBe(true)
})

test('a roadbook that does not tell its number is outdated all the same', async () => {
  const roadbook = { currentVersion: {}, items: [] as unknown } as RoadbookDocument
  const card = await cardOf(3, roadbook)
  render(card(Date.now()))
  screen.getByText(/（本机是 V\?），点此更新$/)
})
