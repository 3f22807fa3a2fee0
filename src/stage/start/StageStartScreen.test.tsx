// @vitest-environment happy-dom
import { act, cleanup, render, renderHook, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import { ingestionRuntime } from '@/capture/track/ingestionRuntime'
import { apartFromTrackId, setApartFrom } from '@/capture/track/trackContext'
import type { NormalizedPoint } from '@/capture/trackPoint'
import type { StageAssignment, StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { forgetOtherRun, useOtherRun } from '@/execution/handover/otherRun'
import { PlanBanner } from '@/execution/roadbookMode/PlanBanner'
import { useAuthStore } from '@/session/authStore'
import { STAGE_ROUTE } from '../../../dev-server/events/stageRoute'
import { SUHE, signIn } from '../../../test/accounts'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { devServer } from '../../../test/devServer'
import { comeBack, navigation, router } from '../../../test/expoRouter'
import { driveAlong } from '../../../test/stageDrive'
import { StageStartScreen } from './StageStartScreen'
import { bindSelectedStage, startRun } from './selectedStage'
import { useStageStart } from './useStageStart'

const { state, moods } = devServer()
const [EVENT, STAGE] = ['event-yadan', 'stage-yadan-1']

beforeEach(() => signIn(SUHE))
// A page left in the document would answer the queries of the next test.
afterEach(cleanup)

/** The check has passed, with that long until the start. */
async function waitForStart(until: number): Promise<void> {
  // The stores outlive a test, so the old run is reset first. Roadbook, tasks and queue user are
  // in place before the stage is bound, and the passed check comes last.
  useExecutionStore.getState().dispatch({ type: 'reset' })
  const roadbook = await demoRoadbook(1)
  useWorkbenchStore.setState({
    selectedEventId: EVENT,
    selectedStageId: STAGE,
    stageRoadbookCache: { [STAGE]: roadbook },
    ownDrives: {},
  })
  await moveStart(until)
  useExecutionStore.setState({ nodePassQueueUserId: 'user-suhe' })
  bindSelectedStage()
  useExecutionStore.getState().dispatch({ type: 'precheck_passed' })
}

/** The stage is in its roadbook, with that long until its start. */
async function enterRoadbook(until: number): Promise<void> {
  await waitForStart(until)
  startRun()
  // Stops at once if the run hasn't begun; later checks for something absent could otherwise pass
  // for the wrong reason.
  expect(useExecutionStore.getState().execution.status).toBe('running')
}

/**
 * The first fix of a drive along the route stands for the start line; park() measures from it.
 */
const [atLine] = driveAlong(STAGE_ROUTE, { fixesPerSecond: 1 }) as [NormalizedPoint]
function park(metresNorth: number): void {
  ingestionRuntime.lastPointAt = 0
  // A degree of latitude is about 111,320 m, so 5 m north adds some 0.000045 degrees and 3000 m
  // some 0.027.
  useIngestionStore.setState({ lastPoint: { ...atLine, lat: atLine.lat + metresNorth / 111_320 } })
}

/**
 * Moves the start on the dev server, then loads the tasks so that the phone hears of it. The time
 * counts from now: 3 * 60_000 is a start in three minutes, -1000 one that passed a second ago.
 */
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

// The card needs both a car near the line and a start still ahead. From six minutes to three it
// shows at 5 m, but not at 3000 m; at 5 m with the new start a minute past it stays away too.
test.each([
  { car: 'in the queue', metresNorth: 5, until: 3 * 60_000, cards: 1 },
  { car: 'on its way', metresNorth: 3000, until: 3 * 60_000, cards: 0 },
  { car: 'at the line after the new start', metresNorth: 5, until: -60_000, cards: 0 },
])('a start is moved under the roadbook of a car $car: $cards cards', async ({ metresNorth, until, cards }) => {
  await enterRoadbook(6 * 60_000)
  park(metresNorth)
  render(<StageStartScreen />)
  await act(() => moveStart(until))
  expect(screen.queryAllByText('发车安排已调整')).toHaveLength(cards)
})

test('who went into the roadbook before the start hears within a minute that it comes sooner', async () => {
  // The fake clock also runs on with the real one, so that waits such as findByText can end.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  await enterRoadbook(9 * 60_000)
  park(5)
  // The start page is not in front, as when the roadbook lies over it.
  navigation.isFocused.mockReturnValue(false)
  onTestFinished(() => void navigation.isFocused.mockReturnValue(true))
  render(<StageStartScreen />)
  // Only the server knows of the move, from nine minutes to four. The test doesn't load the tasks
  // itself, so the card depends on the page asking within the 60 seconds that follow.
  state.events.moveStart(STAGE, Date.now() + 4 * 60_000)
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  await screen.findByText('发车安排已调整')
})

const SHUT = { allowed: false, reason: 'closed_by_organizer', opensAt: null, message: '沙尘暴，暂停发车。' }

test('a stage that is taken off the list at its start can’t be started, and a run under way goes on', async () => {
  await waitForStart(3 * 60_000)
  const { unmount } = render(<StageStartScreen />)
  state.events.changeStage(STAGE, { isWithdrawn: true })
  await act(() => moveStart(-1000))
  screen.getByText('组织方已撤下这个赛段')
  expect(screen.queryByRole('button', { name: '立即发车' })).toBeNull()
  unmount()
  // The stage is still withdrawn, but now its run has begun, so the page has to lead back to the
  // roadbook and not refuse.
  act(startRun)
  render(<StageStartScreen />)
  screen.getByRole('button', { name: '继续路书' })
  // Later tests use the same server state, so the stage is put back on the list.
  state.events.changeStage(STAGE, { isWithdrawn: false })
})

test('a stage that was taken off the list goes on with the other phone of its crew, and isn’t begun anew', async () => {
  await waitForStart(-60_000)
  act(() => useExecutionStore.getState().dispatch({ type: 'reset' }))
  const { stageTasksByEvent, noteDrive } = useWorkbenchStore.getState()
  // The crew's progress says 'running' while this phone's own run was reset: that is how a run on
  // another phone looks from here.
  const running = (task: StageTask) => ({
    ...task,
    myProgress: { ...task.myProgress, trackStatus: 'running' as const },
  })
  // Marked before the stage is withdrawn and the tasks are loaded again, so that the withdrawal
  // meets a run the phone already knows of.
  useWorkbenchStore.setState({ stageTasksByEvent: { [EVENT]: (stageTasksByEvent[EVENT] ?? []).map(running) } })
  state.events.changeStage(STAGE, { isWithdrawn: true })
  await moveStart(-60_000)
  render(<StageStartScreen />)
  screen.getByRole('button', { name: '开始检查' })
  // The check has found no other phone that drives it.
  act(() => noteDrive({ eventId: EVENT, stageId: STAGE }, 'checked'))
  screen.getByText('组织方已撤下这个赛段')
  state.events.changeStage(STAGE, { isWithdrawn: false })
})

/**
 * The third part may be left out, and then no event is blocked.
 */
type Decision = [says: string, change: (task: StageTask) => Partial<StageTask>, blockedEvents?: Record<string, string>]

/**
 * A start can be held up by its gate, its stage or its whole event. The last leaves the tasks as
 * they are and works through blockedEvents alone.
 */
const DECISIONS: Decision[] = [
  ['沙尘暴，暂停发车。', () => ({ timeGates: { 'stage.start': SHUT } })],
  ['赛段已取消', ({ stage }) => ({ stage: { ...stage, status: 'cancelled' } })],
  ['活动已取消', () => ({}), { [EVENT]: 'cancelled' }],
]

/** The organiser decides. Gives what takes that back. */
function decide([, change, blockedEvents = {}]: Decision): () => void {
  // Taking back restores this snapshot, so it also undoes whatever else has changed in the tasks
  // since, and it empties blockedEvents.
  const tasks = useWorkbenchStore.getState().stageTasksByEvent[EVENT] ?? []
  const changed = tasks.map((task) => ({ ...task, ...change(task) }))
  useWorkbenchStore.setState({ stageTasksByEvent: { [EVENT]: changed }, blockedEvents })
  return () => useWorkbenchStore.setState({ stageTasksByEvent: { [EVENT]: tasks }, blockedEvents: {} })
}

test.each(DECISIONS)(
  'a stage that waits at the line doesn’t start by itself under “%s”, and does once that is over',
  async (...decision) => {
    router.push.mockClear()
    await waitForStart(-1000)
    park(5)
    // With the start a second past and the car 5 m from the line, the stage would start by itself.
    // The decision has to be there before the page is rendered, or the page would already have
    // gone to the roadbook.
    const takeBack = decide(decision)
    render(<StageStartScreen />)
    screen.getByText(decision[0])
    expect(router.push).not.toHaveBeenCalled()
    act(takeBack)
    expect(router.push).toHaveBeenCalledWith('/roadbook-mode')
  },
)

test('a stage that comes back waits until the phone sees the car again, which may have driven home', async () => {
  router.push.mockClear()
  await waitForStart(-1000)
  park(5)
  const takeBack = decide(['', ({ stage }) => ({ stage: { ...stage, status: 'cancelled' } })])
  render(<StageStartScreen />)
  // Once tracking has stopped, the position from before no longer counts. Taking the decision back
  // therefore starts nothing, and the fresh fix from park() does.
  await act(() => useIngestionStore.getState().stop())
  act(takeBack)
  expect(router.push).not.toHaveBeenCalled()
  act(() => park(5))
  expect(router.push).toHaveBeenCalledWith('/roadbook-mode')
})

test.each([
  ['at work', () => {}],
  ['in trouble', () => moods.refuse(503)],
])(
  'a car that moves about the edge of its start asks a server %s no more often than one that stands',
  async (_, begin) => {
    await enterRoadbook(-1000)
    // Not earlier, since enterRoadbook needs a server that answers to load the tasks. The load
    // after it then meets the trouble.
    begin()
    onTestFinished(() => moods.calm())
    await useWorkbenchStore.getState().loadStageTasks(useAuthStore.getState().session?.accessToken ?? '', EVENT)
    render(<PlanBanner />)
    // Gives requests from the load and the first render time to go out before fetch is watched, so
    // that they aren't counted.
    await act(() => new Promise((resolve) => setTimeout(resolve, 300)))
    const asked = vi.spyOn(globalThis, 'fetch')
    onTestFinished(() => asked.mockRestore())
    // Crosses between 5 m and 100 m four times. Each move has its own act, so the banner gets to
    // see every position and not just the last.
    for (const metresNorth of [5, 100, 5, 100, 5]) await act(async () => park(metresNorth))
    expect(asked).not.toHaveBeenCalled()
  },
)

test.each(DECISIONS)(
  'who is in the roadbook before the start reads “%s” in place of the countdown',
  async (...decision) => {
    await enterRoadbook(6 * 60_000)
    const takeBack = decide(decision)
    render(<StageStartScreen />)
    screen.getByText(decision[0])
    expect(screen.queryByRole('timer')).toBeNull()
    expect(screen.queryByText('赛前检查')).toBeNull()
    screen.getByRole('button', { name: '继续路书' })
    // The page stays mounted, so the countdown and the check have to come back without a new
    // visit.
    act(takeBack)
    screen.getByRole('timer')
    screen.getByText('赛前检查')
  },
)

test('the other phone of a crew may go on in a cancelled event, and a checked one doesn’t begin the stage anew', async () => {
  await waitForStart(-1000)
  park(5)
  router.push.mockClear()
  // Another phone's run may be taken over even in a cancelled event, so the check stays on offer
  // while the start button does not.
  const takeBack = decide([
    '',
    ({ myProgress }) => ({ myProgress: { ...myProgress, trackStatus: 'running' } }),
    { [EVENT]: 'cancelled' },
  ])
  render(<StageStartScreen />)
  screen.getByText('活动已取消')
  screen.getByRole('button', { name: '开始检查' })
  expect(screen.queryByRole('button', { name: '立即发车' })).toBeNull()
  // Unless the driver says so, because the other one is dead and has another roadbook.
  setApartFrom('track-other')
  // The update changes no value, but zustand tells its subscribers all the same, which gives the
  // page a chance to see the mark set just before. The event is still cancelled, so the button
  // appears and nothing starts by itself.
  act(() => useIngestionStore.setState({}))
  screen.getByRole('button', { name: '立即发车' })
  expect(router.push).not.toHaveBeenCalled()
  act(takeBack)
  expect(router.push).toHaveBeenCalledWith('/roadbook-mode')
  // Ends the run that has just begun and takes a new track, so that the next test doesn't begin in
  // the middle of this one.
  useExecutionStore.getState().dispatch({ type: 'reset' })
  useIngestionStore.getState().startNewTrack()
})

test.each(DECISIONS)(
  'a crew that goes on with its other phone, or beside it, reads “%s” at the start: nobody may have driven yet',
  async (...decision) => {
    await waitForStart(3 * 60_000)
    const [says, change, blockedEvents] = decision
    const running = ({ myProgress }: StageTask) => ({ ...myProgress, trackStatus: 'running' as const })
    const takeBack = decide([says, (task) => ({ ...change(task), myProgress: running(task) }), blockedEvents])
    // The first half takes over the other phone's run; the second, after a new track, drives
    // beside it.
    useIngestionStore.getState().setContinuesTrack('track-other')
    const { unmount } = render(<StageStartScreen />)
    screen.getByText(says)
    expect(screen.queryByRole('timer')).toBeNull()
    screen.getByRole('button', { name: '回到路书，接着跑' })
    unmount()
    useIngestionStore.getState().startNewTrack()
    await waitForStart(3 * 60_000)
    // waitForStart has loaded the tasks anew, so the decision is made again on top of them.
    decide([says, (task) => ({ ...change(task), myProgress: running(task) }), blockedEvents])
    setApartFrom('track-other')
    render(<StageStartScreen />)
    screen.getByText(says)
    screen.getByRole('button', { name: '立即发车' })
    takeBack()
    useIngestionStore.getState().startNewTrack()
  },
)

const SIGNED_IN = { userId: 'user-suhe', accessToken: '' }

test('the question at a start that has been moved goes with it', async () => {
  await waitForStart(20 * 60_000)
  park(3000)
  const tasks = useWorkbenchStore.getState().stageTasksByEvent[EVENT] ?? []
  // Both plans are built from the same tasks, so the second differs from the first in its planned
  // time alone.
  const plan = (plannedStartTime: string) =>
    useWorkbenchStore.setState({
      stageTasksByEvent: {
        [EVENT]: tasks.map((task) => ({
          ...task,
          schedule: { ...task.schedule, startMode: 'rolling' },
          assignment: { status: 'assigned', plannedStartTime } as StageAssignment,
        })),
      },
    })
  plan('2026-05-01T09:00:00Z')
  const { result } = renderHook(() => useStageStart(SIGNED_IN, false))
  act(() => result.current.pressStart())
  act(() => plan('2026-05-01T10:00:00Z'))
  // The new time must not close the driver's open question by itself; accepting the change settles
  // both at once.
  expect(result.current).toMatchObject({ isAsking: true, change: { to: '2026-05-01T10:00:00Z' } })
  act(() => result.current.acceptChange())
  expect(result.current).toMatchObject({ isAsking: false, change: null })
})

test('a question about another phone’s run holds up no start, and by another roadbook the driver can begin anew', async () => {
  router.push.mockClear()
  await waitForStart(3 * 60_000)
  const { trackId } = useIngestionStore.getState()
  // Its roadbook version differs from the one on this phone, so the panel offers to begin anew and
  // not to go on with the run.
  const candidate = { trackId: 'track-other', deviceId: 'tablet', roadbookVersionId: 'v0', passedCount: 3 } as never
  render(<StageStartScreen />)
  act(() => useOtherRun.setState({ trackId, answer: 'offered', candidate }))
  screen.getByRole('button', { name: '立即发车' })
  expect(screen.queryByRole('button', { name: '接着跑' })).toBeNull()
  expect(screen.queryByText(/那台自动停/)).toBeNull()
  act(() => screen.getByRole('button', { name: '用这台重新开始' }).click())
  expect(screen.queryByText('这个赛段在另一台设备上还没结束')).toBeNull()
  expect(apartFromTrackId()).toBe('track-other')
  // The same offer comes up again and is left unanswered this time. With the car at the line and
  // the new start a second past, the driver's click on the new time has to be enough to go in.
  act(() => useOtherRun.setState({ trackId, answer: 'offered', candidate }))
  park(5)
  await act(() => moveStart(-1000))
  act(() => screen.getByRole('button', { name: '知道了，按新时间计时' }).click())
  expect(router.push).toHaveBeenCalledWith('/roadbook-mode')
  // The answer is held outside the page, so unmounting wouldn't remove it for the next test.
  act(forgetOtherRun)
})

test('who takes over another phone’s run in the start queue still sees the time until the start', async () => {
  await waitForStart(3 * 60_000)
  // Taking over changes the way in, not the start time, so the countdown has to stay beside the
  // button.
  useIngestionStore.getState().setContinuesTrack('track-of-the-other-phone')
  const { unmount } = render(<StageStartScreen />)
  screen.getByRole('button', { name: '回到路书，接着跑' })
  screen.getByRole('timer')
  unmount()
  useIngestionStore.getState().startNewTrack()
})

test('back from a roadbook leads to the start page while its stage runs, and to the stages once it has ended there', async () => {
  await enterRoadbook(-1000)
  render(<StageStartScreen />)
  act(() => screen.getByRole('button', { name: '继续路书' }).click())
  act(comeBack)
  expect(router.dismissTo).not.toHaveBeenCalled()

  act(() => screen.getByRole('button', { name: '继续路书' }).click())
  // Asking to finish is followed by a settled sync before the run counts as 'completed', and only
  // then does coming back lead on to the stages.
  act(() => useExecutionStore.getState().dispatch({ type: 'finish_requested' }))
  act(() => useExecutionStore.getState().dispatch({ type: 'sync_settled' }))
  act(comeBack)
  expect(router.dismissTo).toHaveBeenCalledWith({ pathname: '/stage-tasks', params: { tab: 'stages' } })
  expect(useExecutionStore.getState().execution.status).toBe('completed')
})

test('who waits for the start hears of a corrected roadbook', async () => {
  await waitForStart(20 * 60_000)
  render(<StageStartScreen />)
  // Shows that the note found at the end comes from publishing and wasn't there before.
  expect(screen.queryByText(/发布了新版路书/)).toBeNull()
  state.events.publishRoadbook(EVENT, STAGE)
  // The start stays about twenty minutes away; the call is needed because it loads the tasks, and
  // with them the news of V2, while the cache still holds V1.
  await act(() => moveStart(20 * 60_000))
  screen.getByText(/^组织方发布了新版路书 V2（本机是 V1）/)
})
