import { type ApiRequest, apiRequest } from '@/server/apiRequest'
import { confirmed } from '@/server/confirmed'
import { fieldsOf, numberOrNull, textOrNull, textsOf } from '@/server/readers'

// Deleting an account: the server holds the request for some days, in which its owner can withdraw it.

export function normalizeDeletionStatus(value: unknown) {
  const fields = fieldsOf(value)
  return {
    status: fields.status === 'pending' ? ('pending' as const) : ('none' as const),
    requestedAt: textOrNull(fields.requested_at),
    dueAt: textOrNull(fields.due_at),
    coolingDays: numberOrNull(fields.cooling_days) ?? 7,
    /** The events whose registration has to end first. */
    blockers: textsOf(fields.blockers),
    /** How the request is confirmed: by a code sent to the account's phone, or by the login password. */
    method: fields.method === 'password' ? ('password' as const) : ('sms' as const),
    phoneMasked: textOrNull(fields.phone_masked),
  }
}
export type DeletionStatus = ReturnType<typeof normalizeDeletionStatus>

/** The message is fit to show. */
export class AccountDeletionError extends Error {
  override name = 'AccountDeletionError'

  constructor(
    message: string,
    /** 0 when no answer came. */
    readonly status: number,
    options?: ErrorOptions,
  ) {
    super(message, options)
  }
}

const NOT_DONE = '没有成功，请稍后重试。'

/** The server's own words count only when they are Chinese. */
export function deletionErrorMessage(status: number, detail: unknown): string {
  if (typeof detail === 'string' && /[\u4e00-\u9fa5]/.test(detail)) return detail
  if (status === 429) return '操作太频繁，请稍后再试。'
  if (status === 502 || status === 503) return '短信暂时发不出去，请稍后再试。'
  return status === 0 ? '网络不好，请稍后重试。' : NOT_DONE
}

async function deletionCall(token: string, request: ApiRequest = {}, suffix = ''): Promise<DeletionStatus> {
  const path = `/api/v1/mobile/account/deletion${suffix}`
  const answer = await apiRequest(path, { ...request, token }).catch((cause) => {
    throw new AccountDeletionError(deletionErrorMessage(0, null), 0, { cause })
  })
  if (!answer.ok) throw new AccountDeletionError(deletionErrorMessage(answer.status, answer.detail), answer.status)
  return normalizeDeletionStatus(answer.json)
}

export const fetchDeletionStatus = (accessToken: string): Promise<DeletionStatus> => deletionCall(accessToken)

export const sendDeletionCode = (accessToken: string): Promise<DeletionStatus> =>
  deletionCall(accessToken, { method: 'POST', answerMayBeEmpty: true }, '/send-code')

export const submitDeletion = (
  accessToken: string,
  proof: { code: string } | { password: string },
): Promise<DeletionStatus> =>
  confirmed(() => deletionCall(accessToken, { method: 'POST', body: proof }), statusIf(accessToken, 'pending'))

/**
 * Rejects with a text to show; until it succeeded the account is still going to be deleted. The server is asked again
 * what it holds: what a withdrawal is answered with may be no more than an empty success.
 */
export function cancelDeletion(accessToken: string): Promise<DeletionStatus> {
  const look = statusIf(accessToken, 'none')
  return confirmed(async () => {
    await deletionCall(accessToken, { method: 'DELETE', answerMayBeEmpty: true })
    const kept = await look()
    if (!kept) throw new AccountDeletionError(NOT_DONE, 200)
    return kept
  }, look)
}

/** What the server holds, if it is what was wished. */
export const statusIf = (accessToken: string, wished: DeletionStatus['status']) => async () => {
  const held = await fetchDeletionStatus(accessToken)
  return held.status === wished ? held : null
}

/** The day in the phone's time zone (3月7日); empty without a readable time. */
export function formatDueDate(time: string | null | undefined): string {
  const date = new Date(time ?? Number.NaN)
  return Number.isNaN(date.getTime()) ? '' : `${date.getMonth() + 1}月${date.getDate()}日`
}
