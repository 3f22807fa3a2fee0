/*
 * Turns the server's answer into the feedback list that the screen and the unread count work with,
 * filling gaps with defaults.
 */
import { fieldsOf, numberOrNull, oneOf, recordsOf, textOf, textOrNull } from '@/server/readers'

/**
 * An unknown category becomes "other", because FeedbackCard has a tone only for these three.
 */
export function parseMyFeedback(body: unknown) {
  const { items: list, unread_count } = fieldsOf(body)
  const items = recordsOf(list).map((item) => ({
    id: String(item.id ?? ''),
    category: oneOf(item.category, ['feature', 'bug', 'other'], 'other'),
    categoryLabel: textOf(item.category_label),
    content: textOf(item.content),
    screenshotCount: numberOrNull(item.screenshot_count) ?? 0,
    status: textOf(item.status, 'new'),
    statusLabel: textOf(item.status_label),
    reply: textOrNull(item.reply),
    repliedAt: textOrNull(item.replied_at),
    /** The reply has not been seen. */
    unread: Boolean(item.unread),
    /** As the server sends it, with its own clock time. */
    createdAt: textOf(item.created_at),
  }))
  // The server's count wins, even when it is 0; the flags are counted only if it sent no number.
  return { items, unreadCount: numberOrNull(unread_count) ?? items.filter(({ unread }) => unread).length }
}
export type MyFeedback = ReturnType<typeof parseMyFeedback>
export type FeedbackItem = MyFeedback['items'][number]
