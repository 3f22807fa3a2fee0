import type { RouteSubmission } from './routeSubmission'

// What became of a contribution, in words, and whether the user knows it already.

export interface SubmissionStatusView {
  label: string
  tone: 'accent' | 'warning' | 'success' | 'muted'
  hint: string | null
}

const POINTS = '探索值 +300'

export const isLive = ({ status, routeId, routePublished }: RouteSubmission): boolean =>
  status === 'adopted' && routeId !== null && routePublished

export const isUnderReview = ({ status }: Pick<RouteSubmission, 'status'>): boolean =>
  status === 'pending' || status === 'needs_info'

export function statusView(submission: RouteSubmission): SubmissionStatusView {
  const { status, reviewNote, rejectReasonLabel, adoptedEventName, intendedUse } = submission
  switch (status) {
    case 'needs_info': {
      const hint = reviewNote ? `审核留言：${reviewNote}` : '审核人员请你补充一些内容，点进去改了再提交。'
      return { label: '需补充', tone: 'warning', hint }
    }
    case 'adopted': {
      if (isLive(submission)) {
        return { label: '已上线', tone: 'success', hint: `已经在 App 里上线，点开看看。${POINTS}` }
      }
      const event = adoptedEventName ? `「${adoptedEventName}」` : ''
      const next = intendedUse === 'race' ? `已收进赛事${event}的备选线路。` : '平台正在整理润色，上线后这里能点进去。'
      return { label: '已采纳', tone: 'success', hint: next + POINTS }
    }
    case 'rejected':
      return {
        label: '未采纳',
        tone: 'muted',
        hint: [rejectReasonLabel, reviewNote].filter(Boolean).join('：') || null,
      }
    case 'withdrawn':
      return { label: '已撤回', tone: 'muted', hint: null }
    default:
      return { label: '待审核', tone: 'accent', hint: '一般 3 个工作日内审核。' }
  }
}

/** How far a file is on its way to a line; null when there is nothing to say. */
export function lineStatusText({ lineStatus }: RouteSubmission): string | null {
  if (lineStatus === 'pending') return '路线整理中'
  return lineStatus === 'failed' || lineStatus === 'manual' ? '路线由审核人员整理' : null
}

/** What the user has seen of each contribution, by its id. */
export type SubmissionMarks = Record<string, string>

/** The secure store takes no long texts. */
const MOST_MARKS = 40

/** @public */
export const markOf = ({ status, routePublished }: RouteSubmission): string =>
  routePublished ? `${status}+live` : status

export const marksOf = (submissions: readonly RouteSubmission[]): SubmissionMarks =>
  Object.fromEntries(submissions.slice(0, MOST_MARKS).map((one) => [one.id, markOf(one)]))

/** The ids of those that were reviewed since. Beyond the newest ones nothing is remembered, so nothing is news. */
export const changedSubmissions = (submissions: readonly RouteSubmission[], marks: SubmissionMarks): string[] =>
  submissions
    .slice(0, MOST_MARKS)
    .filter((one) => ['needs_info', 'adopted', 'rejected'].includes(one.status) && markOf(one) !== marks[one.id])
    .map(({ id }) => id)
