/*
 * Defines what can be reported, the reasons offered for it and the request body made from it. The
 * target's `type` steers both functions: it decides whether the reason for groups is listed and
 * whether the message's fields join the body.
 */
import { cutText } from '@/ui/texts/cutText'

/** What is reported to the operator: a message, or a whole group. */
export type ReportTarget =
  | { type: 'chat_group'; imGroupId: string; groupName: string }
  | {
      type: 'chat_message'
      imGroupId: string
      messageId: string
      /** The message's number in the group. */
      messageSeq: number | null
      content: string
      reportedUserId: string
      reportedName: string
    }

/** Most code points of what the user adds in their own words. */
export const REPORT_DETAIL_MAX = 200

/**
 * Counted in UTF-16 units, unlike the limit above, so 250 emoji fill it.
 */
const CONTENT_MAX = 500
const NAME_MAX = 120

const COMMON = [
  { key: 'ad', label: '广告、引流' },
  { key: 'porn', label: '色情、低俗' },
  { key: 'abuse', label: '辱骂、骚扰' },
  { key: 'illegal', label: '违法违规' },
  { key: 'fraud', label: '诈骗' },
]
const OF_GROUPS = { key: 'group_name', label: '群名称或公告违规' }
const OTHER = { key: 'other', label: '其他' }

/**
 * A group gets seven reasons and a message six, with `OTHER` last in both.
 */
export const reportReasons = (type: ReportTarget['type']) => [
  ...COMMON,
  ...(type === 'chat_group' ? [OF_GROUPS] : []),
  OTHER,
]

const USER_ID = /^[0-9a-f-]{36}$/i

export function buildReportBody(target: ReportTarget, reason: string, detail: string) {
  // Blank details such as `'  '` trim to an empty string and are sent as null.
  const body = { target_type: target.type, im_group_id: target.imGroupId, reason, detail: detail.trim() || null }
  // A group's body ends here, without its `groupName`.
  if (target.type === 'chat_group') return body
  const { messageId, messageSeq, content, reportedUserId, reportedName } = target
  // An id that doesn't fit the pattern, such as `not-an-id`, is sent as null instead of stopping
  // the report; an empty name becomes null too.
  return {
    ...body,
    message_id: messageId,
    message_seq: messageSeq,
    content: cutText(content, CONTENT_MAX),
    reported_user_id: USER_ID.test(reportedUserId) ? reportedUserId : null,
    reported_name: cutText(reportedName, NAME_MAX) || null,
  }
}
