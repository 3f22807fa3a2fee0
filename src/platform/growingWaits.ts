import { monotonicNow } from './monotonicClock'

const FIRST_MS = 10_000
const LONGEST_MS = 300_000

/** The wait after so many failures in a row: each is twice as long as the one before, up to the longest. */
export const waitAfter = (failures: number, firstMs: number, longestMs: number): number =>
  Math.min(longestMs, firstMs * 2 ** Math.max(0, failures - 1))

/**
 * The pauses of what the app tries again by itself, each under its key: after every failure twice as long as before, up to
 * the longest. Who asks for it, or comes back to the app or into the network, doesn't wait: `beginAnew`.
 */
export function growingWaits(longestMs = LONGEST_MS) {
  const waits = new Map<string, { failures: number; since: number }>()
  return {
    isOver(key: string): boolean {
      const wait = waits.get(key)
      return !wait || monotonicNow() - wait.since >= waitAfter(wait.failures, FIRST_MS, longestMs)
    },
    failed(key: string): void {
      waits.set(key, { failures: (waits.get(key)?.failures ?? 0) + 1, since: monotonicNow() })
    },
    succeeded: (key: string): boolean => waits.delete(key),
    beginAnew: (): void => waits.clear(),
  }
}
