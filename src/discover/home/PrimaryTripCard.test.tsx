// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { MyEvent } from '@/events/myEvents'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { ExecutionStatus } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import { currentAccessToken } from '@/session/signedInUser'
import { beijingClock } from '@/ui/texts/beijingTime'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { PrimaryTripCard } from './PrimaryTripCard'

/**
 * Vitest moves vi.mock above the imports, so its factory can't use an ordinary constant of this
 * module; vi.hoisted creates the set early enough.
 */
const app = vi.hoisted(() => ({ listeners: new Set<(state: string) => void>() }))
// Keeps the listeners that the app registers, so that a test can play the return to the foreground
// by calling them. Each subscription returns its own removal, as the real effect cleanup expects.
vi.mock('@/platform/appState', () => ({
  isAppActive: () => true,
  onAppStateChange: (listener: (state: string) => void) => {
    app.listeners.add(listener)
    return () => app.listeners.delete(listener)
  },
}))

afterEach(cleanup)

/**
 * Signs in and fills the shared store in order: the events first, then the stages of the one
 * event. Tests can thus render the card with data that is already loaded.
 */
async function openEvent() {
  await signIn(LINYUAN)
  const accessToken = currentAccessToken() ?? ''
  const { loadEvents, loadStageTasks } = useWorkbenchStore.getState()
  await loadEvents(accessToken)
  await loadStageTasks(accessToken, 'event-qilian')
  // The state is read again because the snapshot taken before the loads doesn't contain what they
  // brought.
  const { events, stageTasksByEvent } = useWorkbenchStore.getState()
  const event = events.find(({ eventId }) => eventId === 'event-qilian') as MyEvent
  return { user: { userId: 'user-linyuan', accessToken }, event, tasks: stageTasksByEvent[event.eventId] ?? [] }
}

test('a start that was moved while the phone lay in the pocket is there when the app comes back', async () => {
  const { user, event } = await openEvent()
  render(<PrimaryTripCard user={user} event={event} isLocal={false} />)
  await screen.findByText('下一段')

  const task = useWorkbenchStore.getState().stageTasksByEvent[event.eventId]?.[0]
  // 47 minutes, or 2,820,000 ms, after the stored start.
  const moved = Date.parse(task?.schedule.startTime ?? '') + 47 * 60_000
  // Only the server learns of the new time. The card can show it only by asking again, which the
  // listeners below set off.
  devServer().state.events.moveStart(task?.stage.id ?? '', moved)
  act(() => {
    for (const listener of app.listeners) listener('active')
  })
  // The new plan arrives asynchronously, so the test waits for it instead of looking once.
  await screen.findByText(new RegExp(beijingClock(moved)))
})

// isLocal alone, with no stage set as running here, must be enough for the roadbook button and the
// 进行中 tag.
test('an event is on for whoever drives in it, whatever its dates say', async () => {
  const { user, event } = await openEvent()
  render(<PrimaryTripCard user={user} event={event} isLocal />)
  await screen.findByText('继续路书')
  expect(screen.queryByText('未开始')).toBeNull()
  screen.getByText('进行中')
})

/** What this phone does with a stage of the event. */
function runHere(status: ExecutionStatus, task: StageTask | undefined): void {
  // Only the ids are filled in, and the cast lets this partial context pass the type check.
  const context = { userId: 'user-linyuan', eventId: 'event-qilian', stageId: task?.stage.id } as never
  // setState merges only the top level, so the rest of execution has to be spread by hand. A flag
  // such as isHandedOver therefore survives this call.
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, status, context } }))
}

// The flag is the card's isLocal and also the number of upload warnings expected: Number(true) is
// 1, Number(false) is 0.
test.each<[ExecutionStatus, boolean]>([
  ['sync_failed', true],
  ['completed', false],
])('a stage that has ended makes way for the next start before the server has said so: %s', async (status, isLocal) => {
  const { user, event, tasks } = await openEvent()
  const [first, second] = tasks
  runHere(status, first)
  render(<PrimaryTripCard user={user} event={event} isLocal={isLocal} />)
  await screen.findByText('下一段')
  screen.getByText(second?.stage.stageCode ?? '')
  screen.getByText(/^已完成 1 /)
  expect(screen.queryAllByText(/^上一段已结束，数据待补传/)).toHaveLength(Number(isLocal))

  // Without this the first card would stay in the document, and its 下一段 would break the last
  // check.
  cleanup()
  render(<PrimaryTripCard user={user} event={{ ...event, status: 'cancelled' }} isLocal />)
  await screen.findByText('活动已取消')
  expect(screen.queryByText('下一段')).toBeNull()
})

// The second stage is the one made ready, so a card that simply took the first open stage would
// fail.
test('a stage that was checked and waits for its start isn’t under way, whichever comes first in the event', async () => {
  const { user, event, tasks } = await openEvent()
  const [first, second] = tasks
  runHere('ready', second)
  render(<PrimaryTripCard user={user} event={event} isLocal />)
  await screen.findByText('下一段')
  screen.getByText(second?.stage.stageCode ?? '')
  screen.getByText('继续路书')
  expect(screen.queryByText('执行中')).toBeNull()

  // Replaces only the second stage, found by identity, so tasks itself stays unchanged and can be
  // put back later.
  const cancelled = tasks.map((task) =>
    task === second ? { ...task, stage: { ...task.stage, status: 'cancelled' } } : task,
  )
  // With the awaited stage cancelled, the card must move on to the first one, and its button must
  // no longer lead into the roadbook.
  act(() => useWorkbenchStore.setState({ stageTasksByEvent: { [event.eventId]: cancelled } }))
  screen.getByText(first?.stage.stageCode ?? '')
  screen.getByText('我的赛段')

  // The organiser puts it back, and takes all stages off the list.
  act(() => useWorkbenchStore.setState({ stageTasksByEvent: { [event.eventId]: tasks } }))
  screen.getByText('继续路书')
  // Here no task is left to carry a cancelled status, so withdrawnStages is the only sign that the
  // stage was called off.
  act(() => useWorkbenchStore.setState({ stageTasksByEvent: {}, withdrawnStages: [second?.stage.id ?? ''] }))
  screen.getByText('我的赛段')
  // The store outlives the test, so the withdrawal is taken back.
  act(() => useWorkbenchStore.setState({ withdrawnStages: [] }))
})

test('before its start a stage that is in its roadbook counts down, by the latest plan, and its key stays', async () => {
  const { user, event, tasks } = await openEvent()
  // Plans each stage the given number of minutes from now. With -1 the start is a minute past and
  // the stage is running; with 12 it lies ahead, and the same execution status must give a
  // countdown.
  const starts = (minutes: number) =>
    tasks.map((task) => ({
      ...task,
      assignment: { ...task.assignment, plannedStartTime: new Date(Date.now() + minutes * 60_000).toISOString() },
    })) as StageTask[]
  const plan = (minutes: number) =>
    useWorkbenchStore.setState({ stageTasksByEvent: { [event.eventId]: starts(minutes) } })
  runHere('running', tasks[0])
  plan(-1)
  render(<PrimaryTripCard user={user} event={event} isLocal />)
  screen.getByText('正在跑')
  act(() => plan(12))
  screen.getByText('下一段')
  screen.getByText('继续路书')
  expect(screen.queryByText('执行中')).toBeNull()

  // Beside another stage’s name the key must not lead into the roadbook of the cancelled one.
  const [first, ...others] = starts(12) as [StageTask, ...StageTask[]]
  // Only the stage that this phone holds is cancelled. The others keep their start in 12 minutes,
  // so one of them becomes the next stage.
  const cancelled = { ...first, stage: { ...first.stage, status: 'cancelled' } }
  act(() => useWorkbenchStore.setState({ stageTasksByEvent: { [event.eventId]: [cancelled, ...others] } }))
  screen.getByText(others[0]?.stage.stageCode ?? '')
  screen.getByText('我的赛段')
})

test('a stage that another phone has taken over is neither under way nor next, and done only when the server says so', async () => {
  const { user, event, tasks } = await openEvent()
  const [first, second] = tasks
  runHere('sync_failed', first)
  // Set after runHere, and added to the status and context stored there. The same sync_failed
  // status counted as one finished stage in the earlier test; handed over, it must leave the count
  // at 0.
  useExecutionStore.setState(({ execution }) => ({ execution: { ...execution, isHandedOver: true } }))
  render(<PrimaryTripCard user={user} event={event} isLocal />)
  await screen.findByText('下一段')
  screen.getByText(second?.stage.stageCode ?? '')
  screen.getByText(/^已完成 0 /)
  expect(screen.queryByText('正在跑')).toBeNull()
})
