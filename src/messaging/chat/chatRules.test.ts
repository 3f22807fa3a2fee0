import { expect, test } from 'vitest'
import {
  type ChatMessage,
  joinNewestPage,
  mergeMessages,
  onlyCrewMessages,
  previewOf,
  showTimeAbove,
  toChatMessage,
  toConversation,
} from './chatMessages'
import { EMPTY_CHAT_SESSION, parseChatSession, parseGroupDetail, sessionExpired } from './chatRecords'
import {
  conversationPreview,
  formatChatTime,
  formatListTime,
  normalizeAnnouncement,
  normalizeOutgoing,
  unreadLabel,
} from './chatTexts'

const raw = { ID: 'm1', type: 'TIMTextElem', payload: { text: '到了\n\n东门' }, from: 'u2', time: 100, sequence: 3 }
const message = (id: string, time: number, fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  time,
  kind: 'text',
  text: id,
  fromUserId: 'u2',
  nick: '',
  mine: false,
  status: 'sent',
  seq: null,
  ...fields,
})
const ids = (messages: ChatMessage[]) => messages.map(({ id }) => id).join()

test('a session without its signature is none, and broken entries are left out', () => {
  const body = { enabled: true, sdk_app_id: 1, user_id: 'u1', user_sig: '', groups: [null, { im_group_id: '' }, {}] }
  expect(parseChatSession(body)).toMatchObject({ enabled: false, sdkAppId: 1, groups: [{ imGroupId: '' }] })
  expect([null, 3, []].map(parseChatSession)).toEqual([EMPTY_CHAT_SESSION, EMPTY_CHAT_SESSION, EMPTY_CHAT_SESSION])
  const members = [{ user_id: 'a', role: 'boss' }, { user_id: 'b', role: 'staff' }, {}]
  const detail = parseGroupDetail({ im_group_id: 'g', members })
  expect(detail).toMatchObject({
    memberCount: 3,
    announcementMax: 45,
    members: [{ role: 'member' }, { role: 'staff' }],
  })
  expect(parseGroupDetail({ im_group_id: '' })).toBeNull()
})

test.each([
  [600_000, false],
  [599_999, true],
])('a session that ends in %i ms has expired: %s', (left, expired) => {
  const now = Date.parse('2026-05-01T00:00:00Z')
  const expiresAt = new Date(now + left).toISOString()
  expect(sessionExpired({ ...EMPTY_CHAT_SESSION, expiresAt }, now)).toBe(expired)
  expect(sessionExpired({ ...EMPTY_CHAT_SESSION, expiresAt: 'soon' }, now)).toBe(true)
})

test('messages and conversations of the service', () => {
  expect(toChatMessage(raw, 'u2')).toMatchObject({ text: '到了\n\n东门', mine: true, seq: 3, status: 'sent' })
  expect(toChatMessage({ ...raw, type: 'TIMFaceElem', sequence: 0, status: 'unSend' }, null)).toMatchObject({
    kind: 'other',
    text: '[这条消息要升级 App 才能看]',
    seq: null,
    status: 'sending',
  })
  expect(toChatMessage({ ...raw, ID: '' }, null)).toBeNull()
  expect(previewOf(raw)).toBe('到了 东门')
  const lastMessage = { type: 'TIMFaceElem', messageForShow: '[表情]', nameCard: '阿坤', lastTime: 9 }
  const group = { conversationID: 'GROUPg1', unreadCount: 2, messageRemindType: 'AcceptNotNotify', lastMessage }
  const conversation = { imGroupId: 'g1', unread: 2, lastText: '[表情]', lastNick: '阿坤', lastTime: 9, muted: true }
  expect(toConversation(group)).toEqual(conversation)
  expect(toConversation({ conversationID: 'C2Cu1' })).toBeNull()
  expect(conversationPreview(conversation, false)).toBe('阿坤：[表情]')
})

test('a message that comes twice is shown once, and those of one second keep their order', () => {
  const held = [message('a', 5), message('b', 5)]
  const merged = mergeMessages(held, [message('c', 4), message('a', 5, { status: 'failed' })])
  expect(ids(merged)).toBe('c,a,b')
  expect(merged[1]?.status).toBe('failed')
})

test.each([
  { held: [1, 2], page: [2, 3], shown: [1, 2, 3] },
  { held: [1, 2], page: [3, 4], shown: [1, 2, 3, 4] },
  { held: [1, 2], page: [50, 51], shown: [50, 51] },
  { held: [1, 2, 99], page: [50, 51], shown: [50, 51, 99] },
  // Somebody spoke before the page was there.
  { held: [1, 2, 51], page: [50, 51], shown: [50, 51] },
  { held: [1, 2, 49, 50, 51], page: [50, 51], shown: [49, 50, 51] },
  { held: [1, 2], page: [], shown: [1, 2] },
])('after a silence the newest page hides no gap: $held and $page', ({ held, page, shown }) => {
  const inOneSecond = (numbers: number[]) => numbers.map((seq) => message(`${seq}`, 5, { seq }))
  expect(ids(joinNewestPage(inOneSecond(held), inOneSecond(page)))).toBe(shown.join())
})

test('the organisers alone', () => {
  const detail = parseGroupDetail({
    im_group_id: 'g',
    members: [{ user_id: 'boss', role: 'owner' }, { user_id: 'u2' }],
  })
  const all = [
    message('noise', 1),
    message('boss', 2, { fromUserId: 'boss' }),
    message('mine', 3, { mine: true }),
    message('tip', 4, { kind: 'system' }),
    message('gone', 5, { fromUserId: 'left' }),
  ]
  expect(ids(onlyCrewMessages(all, detail?.members ?? []))).toBe('boss,mine,tip')
})

test('times', () => {
  expect([299, 300].map((gap) => showTimeAbove(message('a', 0), message('b', gap)))).toEqual([false, true])
  const at = (text: string) => new Date(text).getTime()
  const now = at('2026-03-07T12:00')
  const shown = (text: string) => [formatChatTime(at(text) / 1000, now), formatListTime(at(text) / 1000, now)]
  expect(shown('2026-03-07T00:01')).toEqual(['00:01', '00:01'])
  expect(shown('2026-03-06T23:59')).toEqual(['3月6日 23:59', '3 月 6 日'])
  expect(shown('2025-03-07T09:05')).toEqual(['3月7日 09:05', '2025/3/7'])
  expect([formatChatTime(0), formatListTime(0)]).toEqual(['', ''])
})

test('what may be sent is counted as people count, an emoji once', () => {
  expect(normalizeOutgoing(' \n\u3000')).toEqual({ error: '' })
  expect(normalizeOutgoing('😀'.repeat(500)).error).toBeUndefined()
  expect(normalizeOutgoing('😀'.repeat(501))).toEqual({ error: '一条消息最多 500 个字' })
  expect(normalizeAnnouncement(' 集合 ', 2)).toEqual({ text: '集合' })
  expect(normalizeAnnouncement('三个字', 2)).toEqual({ error: '群公告最多 2 个字' })
  expect([0, 99, 100].map(unreadLabel)).toEqual([null, '99', '99+'])
})
