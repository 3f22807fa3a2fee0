const COMMAND = /[ \t\n\f\r]*([mlhvcsqtaz])/iy
const NUMBER = /[ \t\n\f\r]*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)[ \t\n\f\r]*,?/iy
const FLAG = /[ \t\n\f\r]*([01])[ \t\n\f\r]*,?/y

/** What follows each command, once or several times: numbers, and the two flags of an arc. */
const ARGUMENTS: Record<string, RegExp[]> = {
  m: Array(2).fill(NUMBER),
  l: Array(2).fill(NUMBER),
  h: [NUMBER],
  v: [NUMBER],
  c: Array(6).fill(NUMBER),
  s: Array(4).fill(NUMBER),
  q: Array(4).fill(NUMBER),
  t: Array(2).fill(NUMBER),
  a: [NUMBER, NUMBER, NUMBER, FLAG, FLAG, NUMBER, NUMBER],
  z: [],
}

/**
 * Whether a path from outside can be drawn. Android's drawing ends the app over a path with a mistake in it, and a
 * cached avatar would do so at every start.
 */
export function isDrawablePath(path: string): boolean {
  let position = 0
  const take = (token: RegExp): string | null => {
    token.lastIndex = position
    const found = token.exec(path)
    if (found) position = token.lastIndex
    return found?.[1] ?? null
  }
  const isAhead = (token: RegExp): boolean => {
    token.lastIndex = position
    return token.test(path)
  }

  let command = take(COMMAND)?.toLowerCase()
  if (command !== 'm') return false
  while (command) {
    const expected = ARGUMENTS[command] ?? []
    do {
      for (const token of expected) {
        const value = take(token)
        if (value === null || !Number.isFinite(Math.fround(Number(value)))) return false
      }
    } while (expected.length > 0 && isAhead(NUMBER))
    command = take(COMMAND)?.toLowerCase()
  }
  return path.slice(position).trim() === ''
}
