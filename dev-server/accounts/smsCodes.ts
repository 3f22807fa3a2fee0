/*
 * Makes, prints and checks one-time codes for phones. A phone has one entry, and a new code
 * replaces the last one, even if that was still good. The entry outlives its code, because the
 * wait and the count of codes sent depend on it.
 */
import { randomInt } from 'node:crypto'
import { Refusal } from '../wire/answers'

const LIFETIME_S = 300
const RESEND_AFTER_S = 60
const PER_DAY = 10

interface SentCode {
  code: string
  sentAt: number
  sentToday: number
}

/** The codes sent for one purpose; each works once. */
export class SmsCodes {
  private sent = new Map<string, SentCode>()

  constructor(
    private readonly purpose: string,
    private readonly print: (line: string) => void,
  ) {}

  send(phone: string): { expires_in_seconds: number; resend_after_seconds: number } {
    const last = this.sent.get(phone)
    if (last && Date.now() - last.sentAt < RESEND_AFTER_S * 1000) throw new Refusal(429, 'verification recently sent')
    const sentToday = (last?.sentToday ?? 0) + 1
    if (sentToday > PER_DAY) throw new Refusal(429, 'daily verification limit reached')
    // The upper bound is exclusive, so a code has six digits and no leading zero.
    const code = String(randomInt(100_000, 1_000_000))
    this.sent.set(phone, { code, sentAt: Date.now(), sentToday })
    this.print(`  ${this.purpose} code for ${phone}: ${code}`)
    return { expires_in_seconds: LIFETIME_S, resend_after_seconds: RESEND_AFTER_S }
  }

  /** The code that was last sent and not used yet. */
  waiting(phone: string): string | null {
    return this.sent.get(phone)?.code || null
  }

  use(phone: string, code: string): void {
    const sent = this.sent.get(phone)
    // A wrong guess leaves the waiting code as it was.
    if (!sent?.code || sent.code !== code) throw new Refusal(400, 'invalid verification code')
    if (Date.now() - sent.sentAt > LIFETIME_S * 1000) throw new Refusal(400, 'verification code expired')
    // Empty means used. Deleting the entry would also end the wait before the next code.
    sent.code = ''
  }

  /** Lets the next code be sent at once, for tests that don't want to wait. */
  forgetWaits(): void {
    for (const sent of this.sent.values()) sent.sentAt -= RESEND_AFTER_S * 1000
  }

  all(): { phone: string; code: string; sentAt: number }[] {
    return [...this.sent].filter(([, { code }]) => code).map(([phone, { code, sentAt }]) => ({ phone, code, sentAt }))
  }
}
