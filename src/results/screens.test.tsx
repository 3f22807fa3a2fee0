// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, SUHE, signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { router } from '../../test/expoRouter'
import { secrets } from '../../test/platform/secureStore'
import { ResultsArchiveScreen } from './archive/ResultsArchiveScreen'
import { ResultEventScreen } from './event/ResultEventScreen'
import { useResultsSeenStore } from './resultsSeenStore'
import { ResultStageScreen } from './stage/ResultStageScreen'
import { GroupStandingsPanel } from './standings/GroupStandingsPanel'

// Vitest hoists this call above the imports, so the screens load the stub in place of the real
// module.
vi.mock('@/capture/recordedDrive', () => ({ doesSelectionEndDrive: () => false }))

const { state, moods } = devServer()
const EVENT = 'event-yadan'
const STAGE = 'stage-yadan-1'

beforeEach(() => {
  state.reset()
  moods.calm()
  secrets.clear()
  // The second argument replaces the whole state instead of merging into it, so no session of an
  // earlier test is left over.
  useAuthStore.setState({ ...useAuthStore.getInitialState(), isHydrated: true }, true)
  // The store lives in its module and outlasts a single test, unlike the rendered pages.
  useResultsSeenStore.getState().reset()
})
afterEach(cleanup)

/**
 * One element serves several tests; each render mounts it anew.
 */
const stagePage = <ResultStageScreen eventId={EVENT} stageId={STAGE} />

it("waits for the publication in the server's words, then shows the result", async () => {
  await signIn(LINYUAN)
  render(stagePage)
  await screen.findByText('成绩未公布')
  // A locked stage is refused with a message of the server. The page has to show that message
  // itself, and not just its own title.
  state.results.release(STAGE, 'locked')
  fireEvent.click(screen.getByText('刷新'))
  await screen.findByText('成绩暂未公开')
  screen.getByText('成绩已经算好，今晚八点的车手会后公开。')

  state.results.release(STAGE, 'final')
  fireEvent.click(screen.getByText('刷新'))
  await screen.findByText('魔鬼城环线')
  screen.getByText('2 项')
  fireEvent.click(screen.getByRole('button', { name: '生成成绩分享图' }))
  // Both ids go along, so the card is about this stage and not about the total of the event.
  expect(router.push).toHaveBeenLastCalledWith({
    pathname: '/share-card',
    params: { eventId: EVENT, stageId: STAGE },
  })
})

it('shows a result that comes out while its driver waits before the page', async () => {
  await signIn(LINYUAN)
  // The fake clock also moves on with real time; otherwise the waiting inside findByText could
  // stall.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  // Registered at once, so that the real timers return even when an assertion below fails.
  onTestFinished(() => void vi.useRealTimers())
  render(stagePage)
  await screen.findByText('成绩未公布')
  state.results.release(STAGE, 'final')
  // Nobody presses refresh here: within this minute of fake time the page has to ask again by
  // itself.
  await vi.advanceTimersByTimeAsync(60_000)
  await screen.findByText('魔鬼城环线')
})

it('shows nothing of the user before, and the way to sign in without one', async () => {
  state.results.release(STAGE, 'final')
  await signIn(LINYUAN)
  render(stagePage)
  await screen.findByText('林远')
  // The second user's result is refused, so no new data can cover the old. The first user's name
  // has to vanish because the user changed.
  moods.refuse(500, { path: '/results/me' })
  await act(() => signIn(SUHE))
  expect(screen.queryByText('林远')).toBeNull()
  await screen.findByText('赛段成绩加载失败')
  await act(() => useAuthStore.getState().logout())
  screen.getByText('登录后查看你的成绩与组内排名。')
})

// The first two cases lack the event, the third has an event but no stage. The first column fills
// both the test's name and the expected text.
it.each([
  ['活动', <ResultEventScreen key="event" />],
  ['活动', <ResultStageScreen key="stage" stageId={STAGE} />],
  ['赛段', <ResultStageScreen key="none" eventId={EVENT} />],
])('says that no %s is given', async (what, page) => {
  await signIn(LINYUAN)
  render(page)
  // getByText doesn't wait, so the message has to be there right after the first render.
  screen.getByText(`没有指定${what}`)
})

it('an event shows its total and stages, or that a service vehicle has none', async () => {
  await signIn(LINYUAN)
  const { rerender } = render(<ResultEventScreen eventId="event-past-57" />)
  // Any place will do: the pattern checks that a rank is shown, not which one.
  await screen.findByText(/第 \d+ 名$/)
  screen.getByText('已发布赛段')
  screen.getByRole('button', { name: '生成成绩分享图' })
  fireEvent.click(screen.getByText('SS1'))
  expect(router.push).toHaveBeenLastCalledWith({
    pathname: '/result-stage',
    params: { eventId: 'event-past-57', stageId: 'event-past-57-ss1' },
  })
  // The same mounted screen gets another event, so the share button of the first one also has to
  // disappear.
  rerender(<ResultEventScreen eventId="event-past-54" />)
  await screen.findByText('工作车辆 · 媒体')
  expect(screen.queryByRole('button', { name: '生成成绩分享图' })).toBeNull()
})

it('hands out the own line of the board in sight, and none where there is no board', async () => {
  state.results.release(STAGE, 'final')
  await signIn(SUHE)
  const onMyRow = vi.fn()
  const panel = (stageId: string, refreshKey?: number) => (
    <GroupStandingsPanel eventId={EVENT} stageId={stageId} refreshKey={refreshKey} onMyRow={onMyRow} />
  )
  const { container, rerender } = render(panel(STAGE))
  // The parent is told at once that there is no own line, before the board has loaded.
  expect(onMyRow).toHaveBeenLastCalledWith(null, null)
  await waitFor(() => expect(onMyRow.mock.lastCall?.[0]).toMatchObject({ displayName: '苏禾', isMe: true }))
  // The usual search by role looks at all styles above each of them, for seconds.
  await waitFor(() => expect(container.querySelectorAll('[role=listitem]')).toHaveLength(300))
  screen.getByText('未完赛')
  // Counts the requests for standings so far, so that the reload below can be told from the first
  // load.
  const loaded = () => state.requestsTo('/standings').length
  const before = loaded()
  // Only refreshKey differs, and that alone must cause exactly one more request.
  rerender(panel(STAGE, 1))
  await waitFor(() => expect(loaded()).toBe(before + 1))

  rerender(panel('stage-of-others'))
  screen.getByText('没有可看的组别榜')
  // The line of the board before has to be withdrawn, or the parent would go on holding a row that
  // is no longer in sight.
  expect(onMyRow).toHaveBeenLastCalledWith(null, null)
})

it('the archive leads from the newest result to all others, and says what is still to come', async () => {
  state.results.release(STAGE, 'preliminary')
  await signIn(SUHE)
  render(<ResultsArchiveScreen />)
  await screen.findByText('看个人成绩与组别排名')
  // One of four stages is out, which leaves the three that the next line counts as waiting.
  screen.getByText('活动总成绩 · 1 / 4 段已公布')
  expect(screen.getAllByText('待公布')).toHaveLength(3)
  // Without this the second screen would stand beside the first, and its texts could be found
  // twice.
  cleanup()

  state.results.release(STAGE, 'waiting')
  render(<ResultsArchiveScreen />)
  await screen.findByText('还没有跑完的赛段')
})
