// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { usePrivacyStore } from '@/consent/privacyStore'
import { useAuthStore } from '@/session/authStore'
import { LINYUAN, signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { router } from '../../test/expoRouter'
import { ChatScreen } from './chat/ChatScreen'
import { MessagesScreen } from './MessagesScreen'
import { NotificationSettingsScreen } from './notifications/NotificationSettingsScreen'
import { type PushPhase, useNotificationStore } from './notifications/notificationStore'
import { ReportSheet } from './reports/ReportSheet'
import type { ReportTarget } from './reports/reportRules'

vi.mock('@/capture/recordedDrive', () => ({ doesSelectionEndDrive: () => false }))
// Chat is off for all tests here, which is why the messages tab shows the notices and a chat page
// leads back to it.
vi.mock('@/server/buildFlags', () => ({ CHAT_ENABLED: false }))

const { state, moods } = devServer()

beforeEach(async () => {
  state.reset()
  moods.calm()
  usePrivacyStore.setState({ status: 'agreed' })
  await signIn(LINYUAN)
})
// Unmounts the page first, so that none is left to react when the store is emptied.
afterEach(() => {
  cleanup()
  useNotificationStore.getState().reset()
})

const token = () => useAuthStore.getState().session?.accessToken ?? null

test('a build without chat shows the notices on the tab, and its chat pages lead there', async () => {
  render(<MessagesScreen />)
  fireEvent.click(await screen.findByText('全部已读'))
  await waitFor(() => expect(screen.queryByText('全部已读')).toBeNull())
  fireEvent.click(screen.getByRole('button', { name: '通知设置' }))
  expect(router.push).toHaveBeenLastCalledWith('/notification-settings')
  expect(state.requestsTo('/chat/')).toEqual([])
  // Takes the first page away, so that the navigation checked next comes from the chat page alone.
  cleanup()
  render(<ChatScreen groupId="g" />)
  expect(router.dismissTo).toHaveBeenLastCalledWith('/(tabs)/messages')
})

test('notices that failed to load are asked for again', async () => {
  // Refuses a single request: the first load fails, and the retry gets through.
  moods.refuse(500, { path: '/notifications', times: 1 })
  render(<MessagesScreen />)
  const button = await screen.findByText('重试')
  // Held before the click, so that the retry can't be answered before the page has been looked at.
  const answer = moods.hold({ path: '/notifications' })
  fireEvent.click(button)
  // On a network that gives no answer the page doesn't go blank with each try.
  await answer.arrived
  // `getByText` throws when the text is absent, so this line is a check without `expect`.
  screen.getByText('正在重试…')
  answer.letGo()
  await screen.findByText('SS1 发车推迟')
})

test.each<[PushPhase, string | null]>([
  ['denied', '系统通知被关了'],
  ['registered', '后台运行可能受限'],
  ['unsupported', null],
])('with the push channel "%s" the settings warn: %s', async (pushPhase, warning) => {
  // Set straight in the store, as the phase is the input here and no registration needs to run.
  useNotificationStore.setState({ pushPhase })
  render(<NotificationSettingsScreen />)
  // Waits until the preferences are on the page; before that, a missing warning would prove
  // nothing.
  await screen.findByText('不能关')
  // Looks for both warnings each time, so that a wrong one shown beside the right one fails the
  // test too.
  const shown = ['系统通知被关了', '后台运行可能受限'].filter((text) => screen.queryByText(text))
  expect(shown).toEqual(warning ? [warning] : [])
})

test('what is set for notices can be changed once it is known, not before', async () => {
  // Holds the preferences back, so that the page can be checked while it doesn't know them: it
  // must offer no switch yet.
  const answer = moods.hold({ path: '/notification-preferences' })
  render(<NotificationSettingsScreen />)
  await screen.findByText('正在加载…')
  expect(screen.queryAllByRole('switch')).toEqual([])
  answer.letGo()
  await screen.findByRole('switch', { name: '夜间免打扰' })
})

test('a tap beside a report hides the keyboard alone while one types', () => {
  const onClose = vi.fn()
  const target: ReportTarget = { type: 'chat_group', imGroupId: '@TGS#event-yadan', groupName: '雅丹' }
  render(<ReportSheet accessToken={token()} target={target} onClose={onClose} />)
  const input = screen.getByPlaceholderText('补充说明（选填）')
  act(() => input.focus())
  fireEvent.change(input, { target: { value: '一直发广告' } })
  fireEvent.click(screen.getByLabelText('关闭'))
  // After the first tap `onClose` has not been called and the input has lost the focus. With no
  // input in focus, the second tap closes the sheet.
  expect([onClose.mock.calls.length, document.activeElement === input]).toEqual([0, false])
  fireEvent.click(screen.getByLabelText('关闭'))
  expect(onClose).toHaveBeenCalledOnce()
})

test('a report speaks for its own target alone', async () => {
  const group: ReportTarget = { type: 'chat_group', imGroupId: '@TGS#event-yadan', groupName: '雅丹' }
  // The values meet the rules of the report body: 4 × 200 = 800 characters exceed the limit of
  // 500, the user id doesn't fit the pattern, and the name is empty.
  const message: ReportTarget = {
    type: 'chat_message',
    imGroupId: group.imGroupId,
    messageId: 'm1',
    messageSeq: null,
    content: '加我微信'.repeat(200),
    reportedUserId: 'not-an-id',
    reportedName: '',
  }
  const sheet = (target: ReportTarget) => <ReportSheet accessToken={token()} target={target} onClose={() => {}} />
  const { rerender } = render(sheet(group))
  // Five common reasons, the one for groups and the last one make seven; the message further down
  // has six.
  expect(screen.getAllByRole('radio')).toHaveLength(7)
  const answer = moods.hold({ path: '/reports' })
  fireEvent.click(screen.getByRole('radio', { name: '群名称或公告违规' }))
  fireEvent.click(screen.getByText('提交举报'))
  // The target changes while the group's report is held, so its answer comes when another form is
  // on the sheet.
  rerender(sheet(message))
  answer.letGo()
  await waitFor(() => expect(state.reports).toHaveLength(1))
  // An absence can't be waited for, so a wrong confirmation gets 50 ms to appear after the server
  // has the report.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(screen.queryByText(/已收到/)).toBeNull()

  expect(screen.getAllByRole('radio')).toHaveLength(6)
  fireEvent.click(screen.getByRole('radio', { name: '广告、引流' }))
  fireEvent.change(screen.getByPlaceholderText('补充说明（选填）'), { target: { value: '  ' } })
  fireEvent.click(screen.getByText('提交举报'))
  await screen.findByText(/已收到/)
  // Index 0 holds the group's report, which did arrive although its confirmation wasn't shown.
  expect(state.reports[1]).toMatchObject({ detail: null, reported_user_id: null, reported_name: null })
  expect(state.reports[1]?.content).toHaveLength(500)
})

test('a report that was on its way when the sheet was closed is confirmed where the sheet is open again', async () => {
  const group: ReportTarget = { type: 'chat_group', imGroupId: '@TGS#event-yadan', groupName: '雅丹' }
  const sheet = (target: ReportTarget | null) => (
    <ReportSheet accessToken={token()} target={target} onClose={() => {}} />
  )
  const { rerender } = render(sheet(group))
  const answer = moods.hold({ path: '/reports' })
  fireEvent.click(screen.getByRole('radio', { name: '广告、引流' }))
  fireEvent.click(screen.getByText('提交举报'))
  // A null target takes the form away while the report is under way. The one mounted next for the
  // same group must still show it as being sent, and then its confirmation.
  rerender(sheet(null))
  rerender(sheet(group))
  screen.getByText('正在提交…')
  answer.letGo()
  await screen.findByText(/已收到/)
  // Closing after the confirmation drops it, so the same group opened once more gets the form with
  // its submit button back.
  rerender(sheet(null))
  rerender(sheet(group))
  screen.getByText('提交举报')
})
