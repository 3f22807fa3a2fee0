/*
 * Sends a report and gives the words to show for it. A failure after which the report may still
 * have arrived gets a message of its own, with the first error as its cause; others are passed on
 * unchanged.
 */
import { mayHaveArrived } from '@/server/apiRequest'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, textOrNull } from '@/server/readers'
import { buildReportBody, type ReportTarget } from './reportRules'

const MAYBE_REPORTED = '网络不通，举报可能已经收到了。联网后可以再提交一次。'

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
    // An answer without a usable `message` still counts as received and is confirmed with these
    // fixed words.
    read: (json) => textOrNull(fieldsOf(json).message) ?? '已收到，我们会在 24 小时内处理',
  }).catch((failure) => {
    // Nobody can look whether a report has arrived.
    if (mayHaveArrived(failure)) throw new Error(MAYBE_REPORTED, { cause: failure })
    throw failure
  })
