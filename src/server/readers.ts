// Readers for values from outside: a server's answer, a stored file. They never throw; what doesn't fit becomes
// null or the stated default.

export type Fields = Record<string, unknown>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** The members of an object; none for anything else. */
export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {})

/** The value when it is a text that holds something. */
export const textOrNull = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)

/** A text as it was sent; the empty one for anything else. */
export const plainText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** As a text, whatever was sent in its place: some ids are numbers. */
export const textOf = (value: unknown, fallback = ''): string =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : fallback

// Some records are taken as they were sent, also where a part is absent or empty. But a record or a list in place of a name
// or a figure counts as absent: it would break every page that shows it.

/** Some ids are numbers, and stay so. */
export const isId = (value: unknown): value is string => typeof value === 'string' || typeof value === 'number'

/** An id as it was sent. */
export const sentId = (value: unknown): string =>
  (isFields(value) || Array.isArray(value) ? undefined : value) as string

/** A text as it was sent; a number in its place is read as one. */
export const sentText = (value: unknown): string => (sentId(value) == null ? sentId(value) : String(value))

/** A number as it was sent; a text in its place is read as one. */
export const sentNumber = (value: unknown): number =>
  (value === null ? null : (numberOrNull(textOrNull(value)?.trim() ? Number(value) : value) ?? undefined)) as number

/** A text with more than blanks in it, as it was sent. */
export const wordsOrNull = (value: unknown): string | null => {
  const text = textOrNull(value)
  return text?.trim() ? text : null
}

export const numberOrNull = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? value : null

/** Cut toward zero; the sum turns -0 into 0. */
export const integerOrNull = (value: unknown): number | null => {
  const number = numberOrNull(value)
  return number === null ? null : Math.trunc(number) + 0
}

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The entries of a list that have members. */
export const recordsOf = (value: unknown): Fields[] => listOf(value).filter(isFields)

export const textsOf = (value: unknown): string[] => listOf(value).filter((item) => typeof item === 'string')

/** The value when it is one of the options, else the fallback. */
export const oneOf = <T extends string, F>(value: unknown, options: readonly T[], fallback: F): T | F =>
  options.includes(value as T) ? (value as T) : fallback

/** Looks up a code from outside in a table. A plain look-up finds "constructor" in every table. */
export const ofTable = <T>(table: Readonly<Record<string, T>>, code: string | null | undefined): T | undefined =>
  typeof code === 'string' && Object.hasOwn(table, code) ? table[code] : undefined

export function parseJson(text: string | null): unknown {
  try {
    return text === null ? null : JSON.parse(text)
  } catch {
    return null
  }
}
