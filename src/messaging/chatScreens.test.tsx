// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { askAgain } from '@/server/answers'
import { currentAccessToken } from '@/session/signedInUser'
import { SUHE, signIn } from '../../test/accounts'
import { devServer } from '../../test/devServer'
import { ChatScreen } from './chat/ChatScreen'
import { useChatStore } from './chat/chatStore'
import { ChatInfoScreen } from './chat/info/ChatInfoScreen'
import { ChatMessagesScreen } from './tab/ChatMessagesScreen'

// The screens get this one function and nothing else from the module; vitest refuses a name that
// the factory doesn't return, so a further import has to be added here.
vi.mock('@/capture/recordedDrive', () => ({ doesSelectionEndDrive: () => false }))

const { state, moods } = devServer()
/**
 * The id by which the chat knows the group. `groups.create` and `groups.event` take the event's
 * own id, without the prefix.
 */
const GROUP = '@TGS#event-qilian'
const EMPTY_GROUP = '组织方还没有发消息。'

beforeEach(async () => {
  moods.calm()
  await useChatStore.getState().reset()
  state.reset()
  // Comes after the server's reset and puts this user last in the list, so that `people.pop()` in
  // a test takes exactly this one out of the group.
  state.groups.create('event-qilian').people.push({
    userId: 'user-suhe',
    nickname: '苏禾',
    role: 'member',
    roleLabel: '参与者',
    serviceRole: null,
    joined: true,
  })
  await signIn(SUHE)
})
// Unmounts what a test rendered, so that the queries of the next one find just its own screen.
afterEach(cleanup)

test('an empty group says so when that is known, and counts as read', async () => {
  const answer = moods.hold({ method: 'GET', path: '/messages/' })
  useChatStore.setState({ userId: 'user-suhe', crewOnly: { [GROUP]: true } })
  render(<ChatScreen groupId={GROUP} />)
  // Only from here is the request under way and unanswered. Checked any earlier, the missing text
  // would prove nothing.
  await answer.arrived
  expect(screen.queryByText(EMPTY_GROUP)).toBeNull()
  answer.letGo()
  await screen.findByText(EMPTY_GROUP)
  await waitFor(() => expect(state.requestsTo('/read/')).not.toEqual([]))
})

test('a message ends at 500 characters, an emoji counting once, and says so only while it is that long', async () => {
  render(<ChatScreen groupId={GROUP} />)
  const input = await screen.findByPlaceholderText<HTMLTextAreaElement>('说点什么…')
  const write = (value: string) => fireEvent.change(input, { target: { value } })
  const told = () => screen.queryByText('一条消息最多 500 个字') !== null
  // An emoji takes two units of a string, and `maxLength` counts units: 499 of them make 998, and
  // one more character is free, hence 999. With 500 plain characters nothing is free, and the
  // limit equals the length.
  write('😀'.repeat(499))
  expect([told(), input.maxLength]).toEqual([false, 999])
  write('路'.repeat(500))
  expect([told(), input.maxLength]).toEqual([true, 500])
  write('路'.repeat(499))
  expect(told()).toBe(false)
})

test('who reads the crew alone hears a referee who has just come into the group; who has left it is asked for once', async () => {
  const group = state.groups.get(GROUP)
  const leaver = {
    userId: 'gone',
    nickname: '阿坤',
    role: 'member',
    roleLabel: '',
    serviceRole: null,
    joined: true,
  } as const
  // In the group just long enough to speak: the message stays, while its sender is missing from
  // the list of people that the page gets.
  group?.people.push(leaver)
  state.chat.say({ groupId: GROUP, from: 'gone', text: '我先撤了' })
  group?.people.pop()
  useChatStore.setState({ userId: 'user-suhe', crewOnly: { [GROUP]: true } })
  render(<ChatScreen groupId={GROUP} />)
  await screen.findByText(EMPTY_GROUP)
  const asked = () => state.requestsTo('/chat/groups/').length
  // One request opens the page and one looks for the sender it doesn't know. The message itself
  // stays hidden, as the crew alone is shown.
  await waitFor(() => expect(asked()).toBe(2))

  group?.people.push({ ...leaver, userId: 'referee', nickname: '老秦', role: 'staff' })
  state.chat.say({ groupId: GROUP, from: 'referee', text: '停止发车！前方有事故' })
  await screen.findByText('停止发车！前方有事故')
  // Three and not four: the unknown referee costs one more request, and the one who left isn't
  // looked for again.
  expect(asked()).toBe(3)
})

test('who is put out of a group reads why in place of the input', async () => {
  render(<ChatScreen groupId={GROUP} />)
  // Waits for the input first, so that its absence at the end is a change and not a page still
  // loading.
  await screen.findByPlaceholderText('说点什么…')
  state.groups.get(GROUP)?.people.pop()
  await act(askAgain)
  await screen.findByText('你不在这个群里。')
  expect(screen.queryByPlaceholderText('说点什么…')).toBeNull()
})

test('a group that is opened while the other phone has the chat is read once the chat is taken back', async () => {
  state.chat.say({ groupId: GROUP, from: 'user-suhe', text: '到东门了' })
  useChatStore.setState({ userId: 'user-suhe', isTakenOver: true })
  render(<ChatScreen groupId={GROUP} />)
  await screen.findByText('在另一部手机上')
  // Opening the page mustn't log in by itself, since that would take the chat away from the other
  // phone. Only the button does so.
  expect(state.chat.isConnected('user-suhe')).toBe(false)
  fireEvent.click(screen.getByRole('button', { name: '重连' }))
  await screen.findByText('到东门了')
})

test('who writes to a group that was archived meanwhile reads why in place of the input', async () => {
  render(<ChatScreen groupId={GROUP} />)
  fireEvent.change(await screen.findByPlaceholderText('说点什么…'), { target: { value: '到了' } })
  // Changes the server alone. The page still offers its input and learns of the archive from the
  // answer to the sending.
  state.groups.event('event-qilian').status = 'archived'
  fireEvent.click(screen.getByRole('button', { name: '发送' }))
  await screen.findByText('活动已归档，群是只读的，可以看历史消息。')
  expect(screen.queryByPlaceholderText('说点什么…')).toBeNull()
})

test('a group that the list calls archived takes no message, also before its page has heard of it', async () => {
  render(<ChatScreen groupId={GROUP} />)
  await screen.findByPlaceholderText('说点什么…')
  // The first visit leaves the page with an answer from before the archive. After it only the list
  // is loaded anew, and the group's own request fails, so the notice can come from nowhere but the
  // list.
  cleanup()
  state.groups.event('event-qilian').status = 'archived'
  await useChatStore.getState().load({ userId: 'user-suhe', accessToken: currentAccessToken() ?? '', force: true })
  moods.unreachable({ path: '/chat/groups/' })
  render(<ChatScreen groupId={GROUP} />)
  await screen.findByText('活动已归档，群是只读的，可以看历史消息。')
})

test.each([
  [404, '群聊还没有开通。'],
  [503, '活动群没有加载出来'],
])('after a %i the tab keeps what it says while it asks anew', async (status, text) => {
  moods.refuse(status, { path: '/chat/session' })
  render(<ChatMessagesScreen user={{ userId: 'user-suhe', accessToken: currentAccessToken() ?? '' }} />)
  await screen.findByText(text)
  const answer = moods.hold({ path: '/chat/session' })
  // Not awaited yet, because its answer is held: the old text has to be looked for while the
  // question is still open.
  const asked = askAgain()
  await answer.arrived
  expect(screen.queryByText(text)).not.toBeNull()
  answer.letGo()
  await act(() => asked)
})

test('a chat service that was in trouble is asked again by itself, and nobody calls a group silent before', async () => {
  // The clock can be moved by hand but also runs on with real time, which the polling of
  // `findByText` and `waitFor` needs.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  moods.unreachable({ path: '/chat-service/phones', times: 2 })
  render(<ChatMessagesScreen user={{ userId: 'user-suhe', accessToken: currentAccessToken() ?? '' }} />)
  await screen.findByText(/群还能进，最近消息暂时看不到/)
  expect(screen.queryByText('还没有消息，打个招呼吧')).toBeNull()
  // Brings the next try forward. With `times: 2` used up the server answers again, and nobody has
  // pressed anything.
  await act(() => vi.advanceTimersByTimeAsync(5000))
  await screen.findByText('还没有消息，打个招呼吧')
  await waitFor(() => expect(screen.queryByText(/最近消息暂时看不到/)).toBeNull())
  await waitFor(() => expect(state.chat.isConnected('user-suhe')).toBe(true))
  vi.useRealTimers()
})

test('a group is silenced from its own page, also when that was opened first or the other phone has the chat', async () => {
  state.chat.say({ groupId: GROUP, from: 'user-suhe', text: '到了' })
  state.chat.mute('user-suhe', GROUP, true)
  render(<ChatInfoScreen groupId={GROUP} />)
  // Undefined while there is no switch, so waiting for exactly true or false also waits for the
  // switch itself.
  const isMuted = () => screen.queryByRole<HTMLInputElement>('switch', { name: '消息免打扰' })?.checked
  await waitFor(() => expect(isMuted()).toBe(true))
  state.chat.takeOver('user-suhe')
  // The click has to come after the store knows of the loss; otherwise it would test a phone that
  // still believes it is connected.
  await waitFor(() => expect(useChatStore.getState().connected).toBe(false))
  fireEvent.click(screen.getByRole('switch', { name: '消息免打扰' }))
  await waitFor(() => expect(isMuted()).toBe(false))
})

test('a group in which nobody has said anything yet shows that it was silenced, and can be heard again', async () => {
  render(<ChatInfoScreen groupId={GROUP} />)
  const press = async () => fireEvent.click(await screen.findByRole('switch', { name: '消息免打扰' }))
  const isMuted = () => screen.queryByRole<HTMLInputElement>('switch', { name: '消息免打扰' })?.checked
  await waitFor(() => expect(state.chat.isConnected('user-suhe')).toBe(true))
  await press()
  // Each press turns over what the switch shows, so the second one waits until the first has taken
  // effect.
  await waitFor(() => expect(isMuted()).toBe(true))
  await press()
  await waitFor(() => expect(isMuted()).toBe(false))
})
