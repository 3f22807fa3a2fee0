import { SmsCodes } from './smsCodes'

/** Requests for the deletion of accounts. Nothing is ever deleted here: the cooling-off period outlives a server. */
export class Deletions {
  private requested = new Map<string, number>()
  readonly codes: SmsCodes
  /** How the next request has to be confirmed: accounts without a phone use their password. */
  method: 'sms' | 'password' = 'sms'

  constructor(print: (line: string) => void) {
    this.codes = new SmsCodes('Deletion', print)
  }

  request(userId: string): void {
    if (!this.requested.has(userId)) this.requested.set(userId, Date.now())
  }

  withdraw(userId: string): void {
    this.requested.delete(userId)
  }

  requestedAt(userId: string): number | null {
    return this.requested.get(userId) ?? null
  }
}
