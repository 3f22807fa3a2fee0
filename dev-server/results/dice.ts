/** Numbers from 0 to 1: the same row for the same words. */
export function diceOf(words: string): () => number {
  let state = 0x811c9dc5
  for (let i = 0; i < words.length; i += 1) state = Math.imul(state ^ words.charCodeAt(i), 0x01000193)
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // `>>> 0` makes the number unsigned, so the result can be 0 but never reaches 1.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/**
 * Relies on the dice staying below 1, which keeps the index within the list; an empty list gives
 * undefined.
 */
export const pick = <T>(items: readonly T[], dice: () => number): T => items[Math.floor(dice() * items.length)] as T
