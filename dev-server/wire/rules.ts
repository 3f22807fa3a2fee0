import { Refusal } from './answers'

// What a request must look like, said by hand so that a mistake of the app shows: a rule gives the value back or
// refuses it in words.

export type Rule<T> = (value: unknown, name: string) => T

export function refuse(name: string, wanted: string, value: unknown): never {
  const found = value === undefined ? 'it is missing' : `got ${JSON.stringify(value)?.slice(0, 80)}`
  throw new Refusal(422, `${name}: expected ${wanted}, ${found}`)
}

export const text: Rule<string> = (value, name) =>
  typeof value === 'string' && value.trim() !== '' ? value : refuse(name, 'a text that holds something', value)

export const anyText: Rule<string> = (value, name) =>
  typeof value === 'string' ? value : refuse(name, 'a text', value)

export const flag: Rule<boolean> = (value, name) =>
  typeof value === 'boolean' ? value : refuse(name, 'true or false', value)

export const number =
  (min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY): Rule<number> =>
  (value, name) =>
    typeof value === 'number' && value >= min && value <= max
      ? value
      : refuse(name, `a number from ${min} to ${max}`, value)

export const whole =
  (min = Number.MIN_SAFE_INTEGER, max = Number.MAX_SAFE_INTEGER): Rule<number> =>
  (value, name) =>
    Number.isInteger(value) && number(min, max)(value, name) === value
      ? (value as number)
      : refuse(name, 'a whole number', value)

/** A time in ms since the epoch; one in seconds or of another age is a mistake. */
export const time: Rule<number> = (value, name) =>
  typeof value === 'number' && Number.isInteger(value) && value > Date.UTC(2015, 0) && value < Date.UTC(2100, 0)
    ? value
    : refuse(name, 'a time in whole ms since the epoch', value)

export const oneOf =
  <const T extends string>(...options: T[]): Rule<T> =>
  (value, name) =>
    options.includes(value as T) ? (value as T) : refuse(name, `one of ${options.join(', ')}`, value)

export const matching =
  (pattern: RegExp, wanted: string): Rule<string> =>
  (value, name) =>
    typeof value === 'string' && pattern.test(value) ? value : refuse(name, wanted, value)

export const nullable =
  <T>(rule: Rule<T>): Rule<T | null> =>
  (value, name) =>
    value === null ? null : rule(value, name)

/** The field may be left out; null is not the same as left out. */
export const optional =
  <T>(rule: Rule<T>): Rule<T | undefined> =>
  (value, name) =>
    value === undefined ? undefined : rule(value, name)

export const list =
  <T>(rule: Rule<T>, min = 0, max = Number.MAX_SAFE_INTEGER): Rule<T[]> =>
  (value, name) => {
    if (!Array.isArray(value)) return refuse(name, 'a list', value)
    if (value.length < min || value.length > max) {
      throw new Refusal(422, `${name}: expected ${min} to ${max} entries, got ${value.length}`)
    }
    return value.map((item, index) => rule(item, `${name}[${index}]`))
  }

type RecordOf<S extends Record<string, Rule<unknown>>> = { [K in keyof S]: ReturnType<S[K]> }

/** An object with these fields and no others. */
export const record =
  <S extends Record<string, Rule<unknown>>>(fields: S): Rule<RecordOf<S>> =>
  (value, name) => {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return refuse(name, 'an object', value)
    const unknown = Object.keys(value).filter((key) => !(key in fields))
    if (unknown.length > 0) throw new Refusal(422, `${name}: unknown field ${unknown.join(', ')}`)
    const given = value as Record<string, unknown>
    const entries = Object.entries(fields).map(([key, rule]) => [key, rule(given[key], `${name}.${key}`)])
    return Object.fromEntries(entries.filter(([, field]) => field !== undefined)) as RecordOf<S>
  }
