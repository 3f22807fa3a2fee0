import { test } from 'vitest'

/** A day computes for minutes while the machine is busy with other things. */
const LONGEST_MS = 1_200_000

/** Tests that make their days up, from these seeds. SEEDS=7,8,9 tries others. */
export function onRandomDays(seeds: number[], live: (seed: number) => Promise<void>): void {
  test.each(process.env.SEEDS?.split(',').map(Number) ?? seeds)('day %i', { timeout: LONGEST_MS }, live)
}
