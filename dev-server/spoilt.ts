// Answers with mistakes in them, as a program writes them whose maker has changed a field, or forgotten one.

/** Gives the same numbers from 0 to 1 for the same seed. */
function numbersFrom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

const MISTAKES = [undefined, null, {}, [], { text: '?' }, ['?'], '', '7', 'NaN', 0, -1, 1e21, true]

/** Names and figures are mistaken more often than what holds them: without that there is little left to mistake. */
const CHANCE = 0.1
const CHANCE_OF_ALL = 0.01

export function spoilt(body: unknown, seed: number): unknown {
  const next = numbersFrom(seed)
  function spoil(value: unknown): unknown {
    const holdsMore = typeof value === 'object' && value !== null
    if (next() < (holdsMore ? CHANCE_OF_ALL : CHANCE)) return MISTAKES[Math.floor(next() * MISTAKES.length)]
    if (Array.isArray(value)) return value.map(spoil)
    return holdsMore ? Object.fromEntries(Object.entries(value).map(([name, part]) => [name, spoil(part)])) : value
  }
  return spoil(body)
}
