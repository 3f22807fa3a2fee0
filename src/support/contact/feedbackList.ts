import { fieldsOf, numberOrNull, oneOf, recordsOf, textOf, textOrNull } from '@/server/readers'
import type { FeedbackCategory } from './contactForms'

export interface FeedbackItem {
  id: string
  category: FeedbackCategory
  categoryLabel: string
  content: string
  screenshotCount: number
  status: string
  statusLabel: string
  reply: string | null
  repliedAt: string | null
  /** The reply has not been seen. */
  unread: boolean
  /** As the server sends it, with its own clock time. */
  createdAt: string
}

export interface MyFeedback {
  items: FeedbackItem[]
  unreadCount: number
}

export function parseMyFeedback(body: unknown): MyFeedback {
  const { items: list, unread_count } = fieldsOf(body)
  const items = recordsOf(list).map(
    (item): FeedbackItem => ({
      id: String(item.id ?? ''),
      category: oneOf(item.category, ['feature', 'bug', 'other'], 'other'),
      categoryLabel: textOf(item.category_label),
      content: textOf(item.content),
      screenshotCount: numberOrNull(item.screenshot_count) ?? 0,
      status: textOf(item.status, 'new'),
      statusLabel: textOf(item.status_label),
      reply: textOrNull(item.reply),
      repliedAt: textOrNull(item.replied_at),
      unread: Boolean(item.unread),
      createdAt: textOf(item.created_at),
    }),
  )
  return { items, unreadCount: numberOrNull(unread_count) ?? items.filter(({ unread }) => unread).length }
}
