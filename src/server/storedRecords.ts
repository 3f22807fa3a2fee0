import { type Fields, isFields } from './readers'

// What is on phones was written by the version of the app that was there then, and each later version has to find it.

/**
 * The forms that a stored record has had, beginning with the first one that was released. The number in the file goes up
 * with a step that brings the record from the form before to the new one, and in no other way. For a further field no step
 * is needed: its default is (see `withDefaults`).
 */
export function recordForms(first: number, steps: readonly ((earlier: Fields) => Fields)[] = [], name = 'version') {
  const latest = first + steps.length
  return {
    /** To be stored with each record. */
    latest,
    /** The record in its latest form; null for none, and for what a version to come has written. */
    read(value: unknown): Fields | null {
      const form = isFields(value) ? value[name] : null
      if (!isFields(value) || !Number.isInteger(form) || Number(form) < first || Number(form) > latest) return null
      return { ...steps.slice(Number(form) - first).reduce((record, step) => step(record), value), [name]: latest }
    },
  }
}

/**
 * A record that the app itself has stored, and in place of what its version didn't know yet what the model has. The one
 * entry of a list in the model stands for all of the list.
 */
export function withDefaults<T>(stored: unknown, model: T): T {
  if (Array.isArray(model)) {
    if (!Array.isArray(stored)) return [] as T
    return (model.length > 0 ? stored.map((entry) => withDefaults(entry, model[0])) : stored) as T
  }
  if (!isFields(model)) return (stored === undefined ? model : stored) as T
  const known = isFields(stored) ? stored : {}
  const filled = Object.entries(model).map(([name, value]) => [name, withDefaults(known[name], value)])
  return { ...known, ...Object.fromEntries(filled) }
}

/** A record of the app by the names that the server has for its parts, such as `stage_no` for `stageNo`: one reader does for both. */
export const asSent = (stored: Fields): Fields =>
  Object.fromEntries(
    Object.entries(stored).map(([name, value]) => [
      name.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`),
      isFields(value) ? asSent(value) : value,
    ]),
  )
