// The grammar by which Android reads a path, down to its quirks; `npm run native` compares the two.

const SPACE = '[\\t-\\r\\x1c-\\x20\\u1680\\u2000-\\u2006\\u2008-\\u200a\\u2028\\u2029\\u205f\\u3000]*'
const token = (pattern: string) => new RegExp(`${SPACE}${pattern}`, 'y')

const COMMAND = token('([mlhvcsqtazMLHVCSQTAZ])')
const NUMBER = token(`([+-]?(?:\\d+(?:\\.\\d*)?|\\.\\d+)(?:[eE][+-]?\\d+)?)${SPACE},?`)
const FLAG = token('([01]),?')
const END = token('$')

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
 * Whether a path from outside can be drawn. Browsers draw one with a mistake up to there; Android's drawing ends the app, and
 * would do so again whenever the path is shown.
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
  if (command && command !== 'm') return false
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
  return isAhead(END)
}
