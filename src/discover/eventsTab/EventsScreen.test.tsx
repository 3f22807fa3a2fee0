// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { useAuthStore } from '@/session/authStore'
import { useDialogStore } from '@/ui/dialogs/dialogs'
import { LINYUAN, signIn } from '../../../test/accounts'
import { devServer } from '../../../test/devServer'
import { EventsScreen } from './EventsScreen'

/**
 * Vitest lifts the mock below above the imports, so its factory can use only what is hoisted too.
 * An object is needed because the tests flip the flag later and the mocked function reads it at
 * each call.
 */
const drive = vi.hoisted(() => ({ isRecorded: false }))
vi.mock('@/capture/recordedDrive', () => ({
  doesSelectionEndDrive: () => drive.isRecorded,
  isTryOut: () => false,
  drivenRoadbookVersion: () => null,
  versionAwaitingStart: () => null,
}))

/**
 * One server serves all the tests here, so each must begin from the reset below.
 */
const { state, moods } = devServer()
const workbench = () => useWorkbenchStore.getState()
const token = () => useAuthStore.getState().session?.accessToken ?? ''
/**
 * The query throws unless exactly one card matches, so each use is a check as well.
 */
const event = (name: RegExp) => screen.getByRole('radio', { name })

// Passing true replaces the whole auth state instead of merging, so no session survives from the
// test before. It counts as hydrated, which makes a test without a sign-in start as a guest.
beforeEach(() => {
  state.reset()
  drive.isRecorded = false
  moods.calm()
  useAuthStore.setState({ ...useAuthStore.getInitialState(), isHydrated: true }, true)
  workbench().reset()
})
afterEach(cleanup)

it('offers the download, says why it failed, and shows the boxes once they are on the phone', async () => {
  await signIn(LINYUAN)
  // Only the roadbook's path is refused, so the events still load and the failure belongs to the
  // download.
  moods.refuse(404, { path: '/roadbook/current' })
  await workbench().loadEvents(token())
  render(<EventsScreen />)
  fireEvent.click(event(/雅丹/))
  expect(event(/雅丹/).getAttribute('aria-checked')).toBe('true')
  within(event(/雅丹/)).getByText('待下载')

  fireEvent.click(screen.getByRole('button', { name: '下载当前路书' }))
  // The label changes in the same turn as the click, so this needs no waiting; the failure does.
  expect(screen.getByRole('button', { name: '下载中…' }).getAttribute('aria-disabled')).toBe('true')
  await screen.findByRole('alert')

  // With the refusal lifted, the same button has to work again and the earlier alert has to go.
  moods.calm()
  fireEvent.click(screen.getByRole('button', { name: '下载当前路书' }))
  await screen.findByRole('button', { name: '重新下载' })
  expect(screen.queryByRole('alert')).toBeNull()
  within(event(/雅丹/)).getByText('已缓存')
  screen.getByText('路书已缓存')
  // Six boxes are shown while folded, so 06 is the last of the 42 and 07 must be absent.
  screen.getByText('06')
  expect(screen.queryByText('07')).toBeNull()
  screen.getByText('当前只预览前 6 个节点，完整阅读可继续在此页向下扩展。')
  screen.getByRole('button', { name: '展开全部 42 个节点' })
})

it('shows where the drive is, by the roadbook that is driven', async () => {
  await signIn(LINYUAN)
  await workbench().loadEvents(token())
  await workbench().downloadRoadbook(token(), 'event-yadan')
  await workbench().downloadStageRoadbook(token(), 'event-yadan', 'stage-yadan-1')
  render(<EventsScreen />)
  // The place stands both in a tile and in the summary, so the query must allow several matches.
  const place = (box: string) => screen.getAllByText(`当前路书格 ${box}，按大里程自动翻页。`)
  place('01')
  // The version has to be that of the stage's roadbook; with an id matching no stored roadbook the
  // page would stay at the first box.
  const roadbookVersionId = workbench().stageRoadbookCache['stage-yadan-1']?.currentVersion.id
  const context = { eventId: 'event-yadan', stageId: 'stage-yadan-1', roadbookVersionId }
  act(() =>
    useExecutionStore.setState(({ execution }) => ({
      execution: { ...execution, context: context as never, progress: { ...execution.progress, currentIndex: 4 } },
    })),
  )
  // The index counts from zero, so 4 is the fifth box.
  place('05')
})

it('asks before another event ends the drive that is being recorded', async () => {
  await signIn(LINYUAN)
  await workbench().loadEvents(token())
  render(<EventsScreen />)
  drive.isRecorded = true
  fireEvent.click(event(/祁连/))
  // The click alone must leave the selection as it was.
  expect(workbench().selectedEventId).toBe('event-yadan')
  // The dialog is not part of the rendered screen, so its button is pressed through the store. If
  // it were absent, the optional calls would do nothing and the last check would fail.
  useDialogStore
    .getState()
    .queue[0]?.buttons?.find(({ style }) => style === 'destructive')
    ?.onPress?.()
  expect(workbench().selectedEventId).toBe('event-qilian')
})

it('keeps a stored roadbook readable without the list of events', async () => {
  await signIn(LINYUAN)
  await workbench().loadEvents(token())
  render(<EventsScreen />)
  // The stored roadbook and the selected id stay in place while the list goes, which is the state
  // being tested.
  act(() => useWorkbenchStore.setState({ events: [], eventsStatus: 'error', eventsError: '请求未连接到服务' }))
  screen.getByText('请求未连接到服务')
  screen.getByText('0 场可参与赛事')
  screen.getByText('先选择一场赛事')
  screen.getByRole('button', { name: '重新下载' })
  screen.getByText('01')
})

it('tells apart who is not signed in from who is not known yet', () => {
  render(<EventsScreen />)
  screen.getByRole('button', { name: '前往我的' })
  // There is no session in either half; hydration alone makes the difference.
  act(() => useAuthStore.setState({ isHydrated: false }))
  screen.getByText('正在准备赛事工作台')
  expect(screen.queryByRole('button', { name: '前往我的' })).toBeNull()
})
