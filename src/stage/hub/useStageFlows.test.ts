// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { navigation, router } from '../../../test/expoRouter'
import { useStageFlows } from './useStageFlows'

/** Nobody can read them yet. */
const NO_PENALTIES = { 'penalty.view': { allowed: false } }

// Choosing a stage succeeds at once, so the tests below reach the roadbook logic without the real
// selection.
vi.mock('@/events/selection', () => ({ chooseStage: async () => true }))

// The page's focus is what differs between the rows: the download ends the same way, but only a
// focused page is led on to the roadbook.
test.each([
  { meanwhile: 'waits for it', isFocused: true, opened: 1 },
  { meanwhile: 'reads another page', isFocused: false, opened: 0 },
])('a roadbook that has been downloaded opens for who $meanwhile', async ({ isFocused, opened }) => {
  router.push.mockClear()
  // Replaced once the download is asked for; calling it later lets the test decide when the
  // roadbook arrives.
  let arrive = () => {}
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'linyuan' } } as never })
  useWorkbenchStore.setState({
    selectedEventId: 'dunes',
    stageRoadbookCache: {},
    downloadStageRoadbook: () =>
      new Promise<void>((resolve) => {
        // The cache is filled before the promise resolves, because the flow looks into the cache
        // as soon as the download is over.
        arrive = () => {
          useWorkbenchStore.setState({ stageRoadbookCache: { ss1: { currentVersion: { id: 'v1' } } } as never })
          resolve()
        }
      }),
  })
  const { result } = renderHook(useStageFlows)
  // The void keeps act from waiting for the flow, which can't end before arrive is called.
  await act(async () => void result.current.previewStage({ stage: { id: 'ss1' }, roadbook: {} } as StageTask))
  // The focus changes only after the press, as when a driver leaves the page during the download.
  navigation.isFocused.mockReturnValue(isFocused)
  await act(async () => arrive())
  expect(router.push).toHaveBeenCalledTimes(opened)
})

// The phone holds v1 while the task asks for v2. Looking at the stage returns before the download,
// since a run in sync_failed keeps its version; a new start lifts that rule and fetches v2.
test.each([
  { what: 'looking at it', flow: 'previewStage', version: 'v1' },
  { what: 'driving it anew', flow: 'startStage', version: 'v2' },
] as const)('an ended stage with unsent data has its roadbook $version after $what', async ({ flow, version }) => {
  const hold = (id: string) =>
    useWorkbenchStore.setState({ stageRoadbookCache: { ss1: { currentVersion: { id } } } } as never)
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'linyuan' } } as never })
  // The context must name the same stage, or the held version wouldn't be kept.
  useExecutionStore.setState(({ execution }) => ({
    execution: { ...execution, status: 'sync_failed', context: { stageId: 'ss1' } as never },
  }))
  hold('v1')
  useWorkbenchStore.setState({ selectedEventId: 'dunes', downloadStageRoadbook: async () => hold('v2') })
  const { result } = renderHook(useStageFlows)
  // The locked penalty gate lets startStage pass without asking whether the penalties have been
  // read.
  const task = { stage: { id: 'ss1' }, roadbook: { versionId: 'v2' }, timeGates: NO_PENALTIES }
  await act(async () => void result.current[flow](task as never))
  expect(useWorkbenchStore.getState().stageRoadbookCache.ss1?.currentVersion.id).toBe(version)
})

test('while one stage’s roadbook is on its way another stage can be started', async () => {
  router.push.mockClear()
  navigation.isFocused.mockReturnValue(true)
  const book = (id: string) => ({ currentVersion: { id } }) as never
  let arrive = () => {}
  // Clears whatever run the store holds, so that no kept version plays a part in this test.
  useExecutionStore.getState().dispatch({ type: 'reset' })
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'linyuan' } } as never })
  useWorkbenchStore.setState({
    selectedEventId: 'dunes',
    stageRoadbookCache: { ss1: book('v1') },
    // Only ss2 is downloaded here: ss1 already has the v1 that its task asks for, so its start
    // goes straight through.
    downloadStageRoadbook: () =>
      new Promise<void>((resolve) => {
        arrive = () => {
          useWorkbenchStore.setState({ stageRoadbookCache: { ss1: book('v1'), ss2: book('v1') } })
          resolve()
        }
      }),
  })
  const { result } = renderHook(useStageFlows)
  const task = (id: string) => ({ stage: { id }, roadbook: { versionId: 'v1' }, timeGates: NO_PENALTIES }) as never
  // This preview stays pending. Starting ss1 then takes over as the latest wish, which is a
  // different stage and so isn't taken for a second press.
  await act(async () => void result.current.previewStage(task('ss2')))
  await act(async () => void result.current.startStage(task('ss1')))
  expect(router.push).toHaveBeenCalledWith('/stage-start')
  // Nobody waits for the other one any more, even where the page is still in front.
  await act(async () => arrive())
  // The one call is the start of ss1; the preview of ss2 finds that it is no longer the latest
  // wish and opens nothing.
  expect(router.push).toHaveBeenCalledTimes(1)
})

// The driver can leave with the version on the phone or go on waiting; opened counts the pages
// opened right after the answer.
test.each([
  { answer: '用 V1 出发', opened: 1 },
  { answer: '接着等', opened: 0 },
])(
  'a slow download of a newer roadbook doesn’t keep the driver from the start: “$answer”',
  async ({ answer, opened }) => {
    // Fake timers let the test pass the ten-second waits without really waiting.
    vi.useFakeTimers()
    router.push.mockClear()
    let arrive = () => {}
    const dialogs = () => useDialogStore.getState().queue
    useWorkbenchStore.setState({
      selectedEventId: 'dunes',
      stageRoadbookCache: { ss1: { currentVersion: { id: 'v1', versionNo: 1 } } as never },
      // The resolver itself is kept as arrive, so the download hangs until the test ends it.
      downloadStageRoadbook: () => new Promise<void>((resolve) => (arrive = resolve)),
    })
    const { result } = renderHook(useStageFlows)
    const task = { stage: { id: 'ss1' }, roadbook: { versionId: 'v2', versionNo: 2 }, timeGates: NO_PENALTIES }
    await act(async () => void result.current.startStage(task as never))
    await act(() => vi.advanceTimersByTimeAsync(10_000))
    // After ten seconds the question is in the queue. It is closed first and its button pressed
    // afterwards, so that a later dialog can be told from this one.
    const [dialog] = dialogs()
    useDialogStore.getState().close()
    await act(async () => dialog?.buttons?.find(({ text }) => text === answer)?.onPress?.())
    expect(router.push).toHaveBeenCalledTimes(opened)
    await act(() => vi.advanceTimersByTimeAsync(10_000))
    // Who went on waiting is asked again after another ten seconds, which leaves 1 - 0 = 1 dialog;
    // who has left isn't asked, 1 - 1 = 0.
    expect(dialogs()).toHaveLength(1 - opened)
    // It is there at last: nothing is left to ask.
    await act(async () => arrive())
    expect(dialogs()).toEqual([])
    // Both answers end with one opened page: the early start isn't repeated on arrival, and the
    // patient driver is let through then.
    expect(router.push).toHaveBeenCalledTimes(1)
    vi.useRealTimers()
  },
)

test.each([
  { held: 'v1', says: '服务器维护中', downloads: 1 },
  { held: 'v2', says: null, downloads: 0 },
])(
  'who asks for the roadbook v2 with $held on the phone hears why it doesn’t come',
  async ({ held, says, downloads }) => {
    const downloadStageRoadbook = vi.fn(async () => useWorkbenchStore.setState({ roadbookError: '服务器维护中' }))
    const roadbook = { currentVersion: { id: held }, stage: { id: 'ss1' }, items: [] } as never
    useWorkbenchStore.setState({
      selectedEventId: 'dunes',
      stageRoadbookCache: { ss1: roadbook },
      downloadStageRoadbook,
    })
    const { result } = renderHook(useStageFlows)
    const task = { stage: { id: 'ss1' }, roadbook: { versionId: 'v2' } } as StageTask
    // With v2 on the phone the update returns null before it reads roadbookError, so an error left
    // in the store isn't reported.
    expect(await result.current.updateRoadbook(task)).toBe(says)
    expect(downloadStageRoadbook).toHaveBeenCalledTimes(downloads)
  },
)

// The check was made with v1. If v2 comes, the status falls back to downloaded and the driver has
// to check again; if the download brings v1 once more, the check still counts.
test.each([
  { comes: 'v2', status: 'downloaded' },
  { comes: 'v1', status: 'ready' },
])('a check holds for the roadbook that it was made with: with $comes the stage is $status', async (given) => {
  const book = (id: string) => ({ ss1: { currentVersion: { id, checksum: null }, items: [] } }) as never
  // Describes the same user, event, stage and version as the stores do, so that the roadbook that
  // comes is the only thing that can differ.
  const run = { userId: 'linyuan', eventId: 'dunes', stageId: 'ss1', roadbookVersionId: 'v1', roadbookChecksum: null }
  useAuthStore.setState({ session: { accessToken: 'token', user: { id: 'linyuan' } } as never })
  useExecutionStore.setState(({ execution }) => ({
    nodePassQueueUserId: 'linyuan',
    execution: { ...execution, status: 'ready', context: { ...run, trackId: useIngestionStore.getState().trackId } },
  }))
  useWorkbenchStore.setState({
    selectedEventId: 'dunes',
    selectedStageId: 'ss1',
    stageRoadbookCache: book('v1'),
    roadbookError: null,
    // The download puts the row's version into the cache; updateRoadbook then binds the stage
    // again because the run is still waiting for its start.
    downloadStageRoadbook: async () => useWorkbenchStore.setState({ stageRoadbookCache: book(given.comes) }),
  })
  const { result } = renderHook(useStageFlows)
  await result.current.updateRoadbook({ stage: { id: 'ss1' }, roadbook: { versionId: 'v2' } } as StageTask)
  expect(useExecutionStore.getState().execution.status).toBe(given.status)
})
