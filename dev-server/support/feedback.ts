/*
 * Keeps feedback, enquiries and form tokens in memory for as long as the object lives. An entry
 * starts as new and without a reply; answer changes it in place, and a reply makes it unread until
 * markSeen clears that for its user. listOf turns the entries into the app's field names, with
 * labels and Beijing times.
 */
import type { SentFile } from '../wire/forms'

const CATEGORY_LABELS = { feature: '新功能', bug: '产品缺陷', other: '其他' }
const STATUS_LABELS = {
  new: '已收到',
  confirmed: '已确认',
  planned: '计划做',
  done: '已上线',
  declined: '暂不做',
}

interface StoredFeedback {
  id: string
  userId: string
  category: keyof typeof CATEGORY_LABELS
  content: string
  fields: Record<string, string | undefined>
  screenshots: SentFile[]
  status: keyof typeof STATUS_LABELS
  reply: string | null
  repliedAt: number | null
  unread: boolean
  createdAt: number
}

type NewFeedback = Pick<StoredFeedback, 'userId' | 'category' | 'content' | 'fields' | 'screenshots'>

/**
 * A third of a day is 28,800,000 ms, the eight hours that Beijing is ahead of UTC.
 */
const DAY_MS = 86_400_000

/** As the operator's clock in Beijing shows it. */
const beijing = (time: number) => `${new Date(time + DAY_MS / 3).toISOString().slice(0, 19)}+08:00`

/** What users have written to the operator, and what became of it. */
export class Feedback {
  /**
   * Newest first, as add puts each entry at the front.
   */
  readonly all: StoredFeedback[] = []
  /** Enquiries about working together, as they came. */
  readonly leads: Record<string, unknown>[] = []
  /**
   * Tokens that were handed out and not yet spent.
   */
  readonly formTokens = new Set<string>()

  /**
   * Starts with one answered, unread entry, dated back from now so that its age is the same at
   * every start.
   */
  constructor(now = Date.now()) {
    const earlier = this.add(
      {
        userId: 'user-linyuan',
        category: 'feature',
        content: '夜里开车时，路书的字能不能再大一号？副驾看着有点吃力。',
        fields: {},
        screenshots: [],
      },
      now - 9 * DAY_MS,
    )
    this.answer(earlier, { status: 'planned', reply: '收到，下个版本会加「大字」选项，谢谢老林。' }, now - 2 * DAY_MS)
  }

  /**
   * The id counts the entries before the new one is inserted, so ids stay unique only while
   * nothing is removed from the list.
   */
  add(feedback: NewFeedback, now = Date.now()): StoredFeedback {
    const stored: StoredFeedback = {
      ...feedback,
      id: `feedback-${this.all.length + 1}`,
      status: 'new',
      reply: null,
      repliedAt: null,
      unread: false,
      createdAt: now,
    }
    this.all.unshift(stored)
    return stored
  }

  /**
   * A null reply still sets the time of the answer, but it replaces an earlier reply and leaves
   * nothing unread.
   */
  answer(one: StoredFeedback, answer: Pick<StoredFeedback, 'status' | 'reply'>, now = Date.now()): void {
    Object.assign(one, answer, { repliedAt: now, unread: answer.reply !== null })
  }

  markSeen(userId: string): void {
    for (const one of this.all) if (one.userId === userId) one.unread = false
  }

  /**
   * Keeps the order of the list, newest first. A null repliedAt passes through as null and is not
   * formatted as a date.
   */
  listOf(userId: string) {
    const own = this.all.filter((one) => one.userId === userId)
    return {
      items: own.map((one) => ({
        id: one.id,
        category: one.category,
        category_label: CATEGORY_LABELS[one.category],
        content: one.content,
        screenshot_count: one.screenshots.length,
        status: one.status,
        status_label: STATUS_LABELS[one.status],
        reply: one.reply,
        replied_at: one.repliedAt && beijing(one.repliedAt),
        unread: one.unread,
        created_at: beijing(one.createdAt),
      })),
      unread_count: own.filter(({ unread }) => unread).length,
    }
  }
}
