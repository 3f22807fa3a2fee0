import { now as currentTime } from '@/platform/clock'
import { characterCount } from '@/ui/texts/counts'
import { clockText } from '@/ui/texts/localTime'
import type { ChatConversation } from './chatMessages'

/** Most code points of one message: an emoji counts once. */
export const CHAT_TEXT_MAX = 500
export const TOO_LONG = `一条消息最多 ${CHAT_TEXT_MAX} 个字`

const MOST_UNREAD = 99

/** Above a message. `time` is in seconds, `now` in ms. */
export function formatChatTime(time: number, now: number = currentTime()): string {
  if (time === 0) return ''
  const date = new Date(time * 1000)
  const isToday = date.toDateString() === new Date(now).toDateString()
  return isToday ? clockText(time * 1000) : `${date.getMonth() + 1}月${date.getDate()}日 ${clockText(time * 1000)}`
}

/** In the list of groups. `time` is in seconds, `now` in ms. */
export function formatListTime(time: number, now: number = currentTime()): string {
  if (time === 0) return ''
  const date = new Date(time * 1000)
  const today = new Date(now)
  const [year, month, day] = [date.getFullYear(), date.getMonth() + 1, date.getDate()]
  if (date.toDateString() === today.toDateString()) return clockText(time * 1000)
  return year === today.getFullYear() ? `${month} 月 ${day} 日` : `${year}/${month}/${day}`
}

export function conversationPreview(conversation: ChatConversation | undefined, isReadonly: boolean): string {
  if (!conversation?.lastText) return isReadonly ? '活动已归档，可以看历史消息' : '还没有消息，打个招呼吧'
  const { lastNick, lastText } = conversation
  return lastNick ? `${lastNick}：${lastText}` : lastText
}

/** The text of a badge; null for none. */
export const unreadLabel = (count: number): string | null =>
  count <= 0 ? null : count > MOST_UNREAD ? `${MOST_UNREAD}+` : String(count)

/** A typed text as it is sent, or why it can't be; blanks alone are refused without a word. */
export type CheckedText = { text: string; error?: undefined } | { text?: undefined; error: string }

export function normalizeOutgoing(typed: string): CheckedText {
  const text = typed.trim()
  if (text === '') return { error: '' }
  return characterCount(text) > CHAT_TEXT_MAX ? { error: TOO_LONG } : { text }
}

/** An empty announcement takes the old one away. */
export function normalizeAnnouncement(typed: string, limit: number): CheckedText {
  const text = typed.trim()
  return characterCount(text) > limit ? { error: `群公告最多 ${limit} 个字` } : { text }
}
