/*
 * Checks how `buildReportBody` cuts a long message.
 */
import { expect, test } from 'vitest'
import { buildReportBody, type ReportTarget } from './reportRules'

test('a long message is reported without half an emoji at its end, which no server would take', () => {
  const target: ReportTarget = {
    type: 'chat_message',
    imGroupId: 'g',
    messageId: 'm',
    messageSeq: 1,
    content: `a${'😀'.repeat(300)}`,
    reportedUserId: 'u',
    reportedName: '苏禾',
  }
  // The content has 1 + 600 UTF-16 units. A cut at 500 would split the 250th emoji, so 1 + 498 =
  // 499 units remain.
  expect(buildReportBody(target, 'ad', '')).toMatchObject({ content: `a${'😀'.repeat(249)}`, reported_name: '苏禾' })
})
