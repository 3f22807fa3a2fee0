import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, textOrNull } from '@/server/readers'
import { buildReportBody, type ReportTarget } from './reportRules'

/** Gives the words that confirm it. */
export const submitReport = (
  accessToken: string,
  target: ReportTarget,
  reason: string,
  detail: string,
): Promise<string> =>
  fetchMobile('/reports', {
    method: 'POST',
    token: accessToken,
    body: buildReportBody(target, reason, detail),
    answerMayBeEmpty: true,
    fallback: '提交没有成功，请稍后再试。',
    read: (json) => textOrNull(fieldsOf(json).message) ?? '已收到，我们会在 24 小时内处理',
  })
