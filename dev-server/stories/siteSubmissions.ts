/*
 * Holds the submissions in memory and guards the steps between their statuses. A new one is
 * pending, a decision makes it published or rejected, and one that is pending or published can be
 * withdrawn. Changes are made on the stored objects themselves, so lists and lookups show them at
 * once. The function at the end turns a stored submission into what the app receives.
 */
import { Refusal } from '../wire/answers'

export interface StoredSubmission {
  id: number
  userId: string
  storyId: string
  title: string
  author: string
  status: 'pending' | 'published' | 'rejected' | 'withdrawn' | 'unpublished'
  reason: string | null
  createdAt: number
  publishedAt: number | null
}

const LABELS = {
  pending: '审核中',
  published: '已发布',
  rejected: '未通过',
  withdrawn: '已撤回',
  unpublished: '已下线',
}

/**
 * While a submission is active, its story can't be sent again; the same test decides whether it
 * can be withdrawn.
 */
const isActive = ({ status }: StoredSubmission) => status === 'pending' || status === 'published'

/** The stories that were sent to the website, newest first. */
export class SiteSubmissions {
  /**
   * Must stay newest first: latestOf takes the first match as the latest.
   */
  private submissions: StoredSubmission[] = []

  list = (userId?: string): StoredSubmission[] =>
    this.submissions.filter((one) => userId === undefined || one.userId === userId)

  latestOf = (storyId: string): StoredSubmission | null =>
    this.submissions.find((one) => one.storyId === storyId) ?? null

  get(id: string): StoredSubmission {
    const submission = this.submissions.find((one) => String(one.id) === id)
    if (!submission) throw new Refusal(404, '投稿不存在。')
    return submission
  }

  add(submission: Pick<StoredSubmission, 'userId' | 'storyId' | 'title' | 'author'>): StoredSubmission {
    const latest = this.latestOf(submission.storyId)
    // Only the latest one matters: after a rejection or a withdrawal the story may be sent again.
    if (latest && isActive(latest)) throw new Refusal(409, '这篇故事已经投过稿了。')
    // No method removes an entry, so length + 1 is a free id: with three stored, the next is 4.
    const stored: StoredSubmission = {
      ...submission,
      id: this.submissions.length + 1,
      status: 'pending',
      reason: null,
      createdAt: Date.now(),
      publishedAt: null,
    }
    this.submissions.unshift(stored)
    return stored
  }

  /**
   * Works once for each submission, since a decided one is no longer pending. The reason is a
   * fixed example text.
   */
  decide(id: string, approved: boolean): void {
    const submission = this.get(id)
    if (submission.status !== 'pending') throw new Refusal(409, 'not pending')
    submission.status = approved ? 'published' : 'rejected'
    submission.publishedAt = approved ? Date.now() : null
    submission.reason = approved ? null : '封面照片里能看清别人的车牌，请换一张'
  }

  withdraw(submission: StoredSubmission): void {
    if (!isActive(submission)) throw new Refusal(409, '这篇投稿已经不在审核或发布中。')
    submission.status = 'withdrawn'
  }

  /**
   * Unlike withdraw, this is quiet when the story was never sent or its latest submission is no
   * longer active, so deleting a story can't fail here.
   */
  withdrawOf(storyId: string): void {
    const latest = this.latestOf(storyId)
    if (latest && isActive(latest)) this.withdraw(latest)
  }
}

/**
 * The public address is given only while the status is published, so it disappears with a
 * withdrawal.
 */
export const shownSubmission = (one: StoredSubmission, origin: string) => ({
  id: one.id,
  story_id: one.storyId,
  status: one.status,
  status_label: LABELS[one.status],
  title: one.title,
  author: one.author,
  reject_reason: one.reason,
  featured: false,
  public_url: one.status === 'published' ? `${origin}/media/stories/${one.id}` : null,
  created_at: new Date(one.createdAt).toISOString(),
  published_at: one.publishedAt && new Date(one.publishedAt).toISOString(),
})
