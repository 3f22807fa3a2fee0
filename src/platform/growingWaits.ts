import { monotonicNow } from './monotonicClock'

const FIRST_MS = 10_000
const LONGEST_MS = 300_000

/**
 * The pauses of what the app tries again by itself, each under its key: after every failure twice as long as before, up to
 * the longest. Who asks for it, or comes back to the app or into the network, doesn't wait: `beginAnew`.
 */
export function growingWaits(longestMs = LONGEST_MS) {
  const waits = new Map<string, { ms: number; since: number }>()
  return {
    isOver(key: string): boolean {
      const wait = waits.get(key)
      return !wait || monotonicNow() - wait.since >= wait.ms
    },
    failed(key: string): void {
      const before = waits.get(key)?.ms
      waits.set(key, { ms: before ? Math.min(longestMs, 2 * before) : FIRST_MS, since: monotonicNow() })
    },
    succeeded: (key: string): boolean => waits.delete(key),
    beginAnew: (): void => waits.clear(),
  }
}
