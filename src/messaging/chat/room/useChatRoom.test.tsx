// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { askAgain } from '@/server/answers'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, SUHE, signIn } from '../../../../test/accounts'
import { devServer } from '../../../../test/devServer'
import { useChatStore } from '../chatStore'
import { send } from './messages'
import { useChatRoom } from './useChatRoom'

const GROUP = '@TGS#event-yadan'
const ME = 'user-linyuan'
/**
 * Matches the sending alone. A mood given only the path is not limited to one method, so the
 * reading of messages falls under it too.
 */
const SENDING = { method: 'POST', path: '/messages/' }
const { state, moods } = devServer()
/**
 * Each call reads the store anew; a state kept in a variable would not show later changes.
 */
const store = useChatStore.getState

beforeEach(async () => {
  // The moods come first, so that a disturbance left over from the last test can't hit the resets
  // or the new sign-in.
  moods.calm()
  await store().reset()
  state.reset()
  await signIn(LINYUAN)
})
afterEach(cleanup)

/**
 * Opens the group's page and gives it back once it is ready, so a mood that is set after this does
 * not disturb the opening.
 */
async function open() {
  const user = { userId: ME, accessToken: currentAccessToken() ?? '' }
  const page = renderHook(() => useChatRoom(user, GROUP))
  await waitFor(() => expect(page.result.current.phase).toBe('ready'))
  return {
    ...page,
    // A function, because each render puts a new result in place of the last one.
    room: () => page.result.current,
    write: (text: string) => act(() => store().setDraft(GROUP, text)),
    // Gives the promise back at once, for tests in which something happens while the message is on
    // its way; press waits for the end.
    send: () => send(user, GROUP),
    press: () => act(() => send(user, GROUP)),
  }
}

const draft = () => store().drafts[GROUP] ?? ''
const error = () => store().outgoing[GROUP]?.error ?? null
/**
 * Asks the server and not the page, so a message that was sent twice counts twice here, even if
 * the page shows it once.
 */
const mine = () => state.chat.messagesOf(GROUP).filter(({ from }) => from === ME)
const said = (text: string) => mine().filter((message) => message.text === text)

function othersSay(times: number) {
  for (let i = 0; i < times; i += 1) state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-1', text: '收到' })
}

// Each case disturbs the network and returns what ends the disturbance; a lost answer leaves
// nothing to let go.
test.each([
  ['is still on its way', () => moods.hold({ path: '/messages/' }).letGo],
  [
    'arrived without an answer',
    () => {
      moods.loseAnswer({ path: '/messages/', times: 1 })
      return () => {}
    },
  ],
])('who leaves the page and comes back does not send twice what %s', async (_, disturb) => {
  const first = await open()
  first.write('到东门了')
  // Set only after the page is open, so that it meets the sending and not the first fetch.
  const goOn = disturb()
  const sent = first.send()
  first.unmount()

  const { room, press } = await open()
  // The draft and the sending live in the store and outlast the page, so this press meets what the
  // first page left unsettled.
  await press()
  goOn()
  await act(() => sent)
  await waitFor(() => expect(store().outgoing[GROUP]?.isSending).toBe(false))
  await waitFor(() => expect(room().messages.at(-1)?.text).toBe('到东门了'))
  expect(draft()).toBe('')
  expect(said('到东门了')).toHaveLength(1)
})

/** What befalls a message, by turns; the user presses the key until the input is empty. */
const TROUBLES = [
  () => {},
  // The answer is lost, and so is the look for what became of it.
  () => {
    moods.loseAnswer({ ...SENDING, times: 1 })
    moods.unreachable({ method: 'GET', path: '/messages/', times: 1 })
    othersSay(3)
  },
  () => void moods.refuse(403, { ...SENDING, detail: '现在是全员禁言', times: 2 }),
  () => void moods.unreachable({ ...SENDING, times: 1 }),
  () => state.chat.takeOver(ME),
  () => state.chat.expire(ME),
  () => void moods.refuse(503, { ...SENDING, times: 1 }),
]

// The seven troubles take turns: message 2 has the lost answer, message 9 has it again, and
// message 50 is at index 49, which is 0 modulo 7, and goes through undisturbed.
test('of fifty messages through lost answers, refusals and a second phone each stands in the group once', async () => {
  const { room, write, press } = await open()
  const texts = Array.from({ length: 50 }, (_, i) => `第 ${i + 1} 条`)
  for (const [i, text] of texts.entries()) {
    write(text)
    TROUBLES[i % TROUBLES.length]?.()
    // Two refusals in a row take a third press. The limit of six ends the loop for a message that
    // can't get through, and the check below fails then.
    for (let presses = 0; draft() !== '' && presses < 6; presses += 1) {
      await press()
      // Sooner or later the group is a busy one, and the message far up in it.
      if (draft() !== '') othersSay(20)
    }
    // The text is compared along with the draft so that a failure names the message that got
    // stuck.
    expect([text, draft()]).toEqual([text, ''])
  }
  // Comparing the whole list finds a lost message, a double one and a wrong order alike.
  expect(mine().map(({ text }) => text)).toEqual(texts)
  expect(error()).toBeNull()
  expect(
    room()
      .messages.filter(({ mine }) => mine)
      .at(-1)?.text,
  ).toBe('第 50 条')
})

test('a message whose answer was lost is found far up in a busy group, and not sent again', async () => {
  const { room, write, press } = await open()
  write('到哪了')
  moods.refuse(403, { ...SENDING, times: 1 })
  await press()
  // The one before stays in the list, and is no mark to look back to.
  expect(room().messages.at(-1)).toMatchObject({ text: '到哪了', status: 'failed' })

  write('到东门了')
  moods.loseAnswer({ ...SENDING, times: 1 })
  // From then on.
  const held = async () => void moods.unreachable({ method: 'GET', path: '/messages/', times: 1 })
  // The reading of messages is to fail only once the sending has reached the server. So it is the
  // look after the lost answer that fails, and the message stays unsure.
  moods.add({ ...SENDING, kind: 'slow', times: 1, held })
  await press()
  expect([draft(), error()]).toEqual(['到东门了', '没发出去：网络不通，联网后再试。'])
  othersSay(40)
  await waitFor(() => expect(room().messages.at(-1)?.text).toBe('收到'))
  // Counted before the press: if the number is the same afterwards, the press has found the
  // message and not sent it anew.
  const requests = state.requestsTo('/messages/').filter(({ method }) => method === 'POST').length
  await press()
  expect([draft(), error(), said('到东门了').length]).toEqual(['', null, 1])
  expect(state.requestsTo('/messages/').filter(({ method }) => method === 'POST')).toHaveLength(requests)
  expect(room().messages.filter(({ text }) => text === '到东门了')).toHaveLength(1)
})

test('what was said in a dead spot is fetched as soon as the list of groups tells of it', async () => {
  const { room } = await open()
  // The answer that waits already still comes, the one after it doesn't.
  const polls = state.requestsTo('/news').length
  moods.hold({ path: '/news' })
  // Makes the waiting poll answer, so that the next one runs into the hold and the message below
  // can't come that way.
  state.chat.touch()
  await waitFor(() => expect(state.requestsTo('/news').length).toBeGreaterThan(polls))
  othersSay(1)
  const conversation = store().conversations[GROUP]
  if (!conversation) throw new Error('no conversation')
  // Rounded up to a whole second, since the page counts as behind only if this time is later than
  // that of its newest message.
  const lastTime = Math.ceil(Date.now() / 1000)
  act(() => useChatStore.setState({ conversations: { [GROUP]: { ...conversation, lastTime } } }))
  await waitFor(() => expect(room().messages.at(-1)?.text).toBe('收到'))
})

test('what was said while the other phone had the chat is there, also when somebody speaks the moment it is back', async () => {
  const { room } = await open()
  state.chat.takeOver(ME)
  await waitFor(() => expect(room().obstacle).not.toBeNull())
  state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-1', text: '风口封闭' })
  // The first message was said while the chat was away and has to be fetched, the second may come
  // by itself. The later one must not hide that the earlier one is missing.
  await act(() => store().takeBack({ userId: ME, accessToken: currentAccessToken() ?? '' }))
  state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-1', text: '听到了吗' })
  const newest = () => room().messages.slice(-2)
  await waitFor(() => expect(newest().map(({ text }) => text)).toEqual(['风口封闭', '听到了吗']))
})

test('who comes back to a group on a weak network misses nothing of what was said meanwhile', async () => {
  othersSay(1)
  const first = await open()
  // The service marks as read what it has when it hears of that.
  await waitFor(() => expect(state.chat.unreadOf(ME, GROUP)).toBe(0))
  first.unmount()
  othersSay(40)
  await waitFor(() => expect(store().conversations[GROUP]?.unread).toBe(40))
  const weak = moods.unreachable({ method: 'GET', path: '/messages/' })
  const user = { userId: ME, accessToken: currentAccessToken() ?? '' }
  // Rendered here without open(), which waits for a ready page and would not get one while reading
  // fails.
  const { result } = renderHook(() => useChatRoom(user, GROUP))
  await waitFor(() => expect(result.current.phase).toBe('error'))
  state.chat.say({ groupId: GROUP, from: 'event-yadan-driver-1', text: '听到了吗' })
  // A new message is shown even though the page could not load. Between it and the older ones
  // there is now a gap, which the next fetch has to close.
  await waitFor(() => expect(result.current.messages.at(-1)?.text).toBe('听到了吗'))
  weak()
  await act(askAgain)
  expect(result.current.phase).toBe('ready')
  const numbers = result.current.messages.map(({ seq }) => seq ?? 0)
  // The numbers must follow one another without a gap: a list that begins with 7 has to go on with
  // 8 and 9.
  expect(numbers).toEqual(numbers.map((_, i) => (numbers[0] ?? 0) + i))
})

test('a message that nobody answered leaves the input as soon as the service brings it back', async () => {
  const { write, press } = await open()
  // Reading fails until the end of the test, so only the news can tell that the message has
  // arrived.
  moods.unreachable({ method: 'GET', path: '/messages/' })
  const deadSpot = moods.unreachable({ path: '/news' })
  const polls = state.requestsTo('/news').length
  state.chat.touch()
  await waitFor(() => expect(state.requestsTo('/news').length).toBeGreaterThan(polls))
  write('到东门了')
  moods.loseAnswer({ ...SENDING, times: 1 })
  await press()
  expect([draft(), error()]).toEqual(['到东门了', '没发出去：网络不通，联网后再试。'])
  deadSpot()
  await waitFor(() => expect([draft(), error()]).toEqual(['', null]))
  expect(said('到东门了')).toHaveLength(1)
})

test('a message that turns out to have arrived leaves no failure behind, however often it was tried', async () => {
  const { write, press } = await open()
  write('到了')
  moods.loseAnswer({ ...SENDING, times: 1 })
  const weak = moods.unreachable({ method: 'GET', path: '/messages/', times: 2 })
  await press()
  await press()
  weak()
  // Nobody presses again, so the draft and the error have to go by themselves, and the wait is
  // longer for that.
  await waitFor(() => expect([draft(), error()]).toEqual(['', null]), { timeout: 8000 })
  expect(said('到了')).toHaveLength(1)
})

test('what was added to a message that had arrived after all goes with the same press', async () => {
  const { write, press } = await open()
  write('到了')
  moods.loseAnswer({ ...SENDING, times: 1 })
  const weak = moods.unreachable({ method: 'GET', path: '/messages/' })
  await press()
  write('到了，在东门')
  weak()
  await press()
  expect(draft()).toBe('')
  // The first two characters had arrived and are cut from the input, so only the rest goes out as
  // a second message.
  expect(mine().map(({ text }) => text)).toEqual(['到了', '，在东门'])
})

test('a new message keeps its beginning, whatever the one before it was', async () => {
  const { write, send } = await open()
  write('3')
  const answer = moods.hold(SENDING)
  const sent = send()
  await answer.arrived
  // Emptying the input is what makes the next text a new message. Going by its beginning alone,
  // the 3 would be taken for the one already sent, and 号车在 12 公里处翻车 would remain.
  write('')
  write('3号车在 12 公里处翻车')
  answer.letGo()
  await act(() => sent)
  expect([draft(), said('3').length]).toEqual(['3号车在 12 公里处翻车', 1])
})

test('a refused message does not count as sent because the other phone has said the same', async () => {
  const { write, press } = await open()
  write('收到')
  moods.refuse(403, { ...SENDING, detail: '现在是全员禁言', times: 1 })
  // Same user and same text, but another message: what has arrived is told by its id, not by its
  // words.
  state.chat.say({ groupId: GROUP, from: ME, text: '收到' })
  await press()
  expect([draft(), error()]).toEqual(['收到', '没发出去：现在是全员禁言'])
  await press()
  // One is from the other phone, one from the second press.
  expect([draft(), said('收到').length]).toEqual(['', 2])
})

test('what somebody wrote before signing out is not sent in the name of the next user', async () => {
  const { room, write, send } = await open()
  write('我的车在三号区')
  state.chat.takeOver(ME)
  await waitFor(() => expect(room().obstacle).not.toBeNull())
  // With the chat taken over, sending has to take it back first. The hold stops it there, before
  // the message has left, and the users change meanwhile.
  const answer = moods.hold({ path: '/chat-service/phones' })
  const sending = send()
  await answer.arrived
  await useAuthStore.getState().logout()
  await store().reset()
  await signIn(SUHE)
  await store().load({ userId: 'user-suhe', accessToken: currentAccessToken() ?? '' })
  answer.letGo()
  // The next user is connected before the old sending ends, so a message that still went out would
  // find a way.
  await store().connect()
  await act(() => sending)
  expect(state.chat.messagesOf(GROUP).filter(({ text }) => text === '我的车在三号区')).toEqual([])
  // The old sending must not write its end into the next user's store either, so outgoing has to
  // be empty too.
  expect(store()).toMatchObject({ userId: 'user-suhe', outgoing: {}, drafts: {} })
})
