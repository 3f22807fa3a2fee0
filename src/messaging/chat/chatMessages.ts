import { fieldsOf, numberOrNull, plainText, textOrNull } from '@/server/readers'
import type { GroupMember } from './chatRecords'

// The chat service's conversations and messages as the app's own records.

export interface ChatMessage {
  id: string
  kind: 'text' | 'system' | 'other'
  text: string
  fromUserId: string
  nick: string
  mine: boolean
  /** In seconds since the epoch. */
  time: number
  status: 'sent' | 'sending' | 'failed'
  /** The message's number in the group. */
  seq: number | null
}

const GROUP_PREFIX = 'GROUP'
const MUTED = 'AcceptNotNotify'
const TEXT = 'TIMTextElem'

/** The text that stands for a picture, a sound or another message without words. */
const STAND_INS = new Map<unknown, Pick<ChatMessage, 'kind' | 'text'>>([
  ['TIMGroupTipElem', { kind: 'system', text: '群成员有变化' }],
  ['TIMGroupSystemNoticeElem', { kind: 'system', text: '群成员有变化' }],
  ['TIMImageElem', { kind: 'other', text: '[图片]' }],
  ['TIMSoundElem', { kind: 'other', text: '[语音]' }],
  ['TIMLocationElem', { kind: 'other', text: '[位置]' }],
])

const UNKNOWN_KIND = { kind: 'other', text: '[这条消息要升级 App 才能看]' } as const

const textOf = (raw: unknown): string => plainText(fieldsOf(fieldsOf(raw).payload).text)

/** A message in one line, for the list of groups. */
export function previewOf(raw: unknown): string {
  const { type, messageForShow } = fieldsOf(raw)
  if (type === TEXT) return textOf(raw).replace(/\s+/g, ' ')
  return STAND_INS.get(type)?.text ?? plainText(messageForShow)
}

/** Null for a conversation that is no group. */
export function toConversation(raw: unknown) {
  const { conversationID, unreadCount, lastMessage, messageRemindType } = fieldsOf(raw)
  if (typeof conversationID !== 'string' || !conversationID.startsWith(GROUP_PREFIX)) return null
  const last = fieldsOf(lastMessage)
  return {
    imGroupId: conversationID.slice(GROUP_PREFIX.length),
    unread: numberOrNull(unreadCount) ?? 0,
    lastText: previewOf(last) || plainText(last.messageForShow),
    lastNick: textOrNull(last.nick) ?? plainText(last.nameCard),
    /** In seconds since the epoch; 0 without a message. */
    lastTime: numberOrNull(last.lastTime) ?? 0,
    /** Messages arrive without a notice and are not counted. */
    muted: messageRemindType === MUTED,
  }
}
export type ChatConversation = NonNullable<ReturnType<typeof toConversation>>

export function toChatMessage(raw: unknown, userId: string | null): ChatMessage | null {
  const { ID, type, from, nick, nameCard, flow, time, status, sequence } = fieldsOf(raw)
  const id = textOrNull(ID)
  if (id === null) return null
  const fromUserId = plainText(from)
  const seq = numberOrNull(sequence)
  const content = type === TEXT ? ({ kind: 'text', text: textOf(raw) } as const) : (STAND_INS.get(type) ?? UNKNOWN_KIND)
  return {
    id,
    ...content,
    fromUserId,
    nick: textOrNull(nick) ?? textOrNull(nameCard) ?? 'Ranvik用户',
    mine: flow === 'out' || (fromUserId !== '' && fromUserId === userId),
    time: numberOrNull(time) ?? 0,
    status: status === 'fail' ? 'failed' : status === 'unSend' ? 'sending' : 'sent',
    seq: seq !== null && seq > 0 ? seq : null,
  }
}

export const toChatMessages = (list: unknown[], userId: string): ChatMessage[] =>
  list.map((raw) => toChatMessage(raw, userId)).filter((message) => message !== null)

/** The number of the newest message that the service has; 0 without one. Messages that failed have none. */
export const lastNumber = (messages: readonly ChatMessage[]): number =>
  messages.findLast(({ status, seq }) => status === 'sent' && seq !== null)?.seq ?? 0

/** Oldest first. A message that comes again takes the place of its older form. */
export function mergeMessages(held: readonly ChatMessage[], arrived: readonly ChatMessage[]): ChatMessage[] {
  const byId = new Map(held.map((message) => [message.id, message]))
  for (const message of arrived) byId.set(message.id, message)
  return [...byId.values()].sort((a, b) => a.time - b.time)
}

/**
 * The newest page of a group, fetched once more after the page or the connection was away. Of what is held, that stays which
 * leads to the page without a missing number: older messages make way rather than hide that some are missing.
 */
export function joinNewestPage(held: readonly ChatMessage[], page: readonly ChatMessage[]): ChatMessage[] {
  const inPage = new Set(page.map(({ id }) => id))
  const pageBegins = page.find(({ seq }) => seq !== null)?.seq ?? 0
  const first = held.reduceRight((next, { seq }) => (seq === next - 1 ? seq : next), pageBegins)
  // Messages that failed have no number.
  const since = page[0]?.time ?? 0
  const kept = held.filter(({ id, seq, time }) => !inPage.has(id) && (seq === null ? time >= since : seq >= first))
  const older = kept.filter(({ seq }) => seq !== null && seq < pageBegins)
  // Times are whole seconds: within one of them the order is that of the page.
  return mergeMessages([...older, ...page], kept)
}

/** What the organisers say, with the user's own messages and what the group itself tells. */
export function onlyCrewMessages(messages: readonly ChatMessage[], members: readonly GroupMember[]): ChatMessage[] {
  const crew = new Set(members.filter(({ role }) => role !== 'member').map(({ userId }) => userId))
  return messages.filter(({ mine, kind, fromUserId }) => mine || kind === 'system' || crew.has(fromUserId))
}

const TIME_GAP_S = 300

/** Whether a time stands above a message, given the one that is shown before it. */
export const showTimeAbove = (before: ChatMessage | undefined, message: ChatMessage): boolean =>
  !before || message.time - before.time >= TIME_GAP_S
