import { monotonicNow } from '@/platform/monotonicClock'
import { mayHaveArrived } from '@/server/apiRequest'

const TOO_MANY_REQUESTS = 429
/** The server sends no second code within this time. */
const NEXT_AFTER_MS = 60_000

const MAYBE_SENT = '验证码可能已经发出，收到后直接填写。'

/**
 * Nobody can look whether a code was sent. Gives the function that says what to tell in place of a failure after which
 * the code may be on its way: after a lost answer, and when the next request comes too soon because of it. Any other
 * failure it throws again.
 */
export function unheardCodes(): (failure: unknown, phone?: string) => string {
  let unheard = { phone: '', at: Number.NEGATIVE_INFINITY }
  return (failure, phone = '') => {
    const isRecent = unheard.phone === phone && monotonicNow() - unheard.at < NEXT_AFTER_MS
    if (mayHaveArrived(failure)) {
      if (!isRecent) unheard = { phone, at: monotonicNow() }
      return MAYBE_SENT
    }
    if (isRecent && (failure as { status?: unknown }).status === TOO_MANY_REQUESTS) return MAYBE_SENT
    throw failure
  }
}
