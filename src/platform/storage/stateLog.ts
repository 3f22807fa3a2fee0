import type * as documents from './files'

/** The calls that a log needs of the file system. */
export type LogPrimitives = Pick<typeof documents, 'appendText' | 'readText' | 'deleteFile' | 'listFiles'>

/** How long a file is added to. Its first state has reached the disk by then, so that the files before it may go. */
const PART_MS = 60_000

/**
 * The states of one small record, each at the end of a file that only grows: what is there already stays as it is, so a
 * power cut takes no more than the last half minute, however often the record changes.
 */
export function stateLog(files: LogPrimitives, monotonicNow: () => number, folder: string) {
  /** The file that this run of the app adds to. */
  let part: { number: number; since: number } | null = null

  /** The files' numbers, newest first. */
  const numbers = async () => (await files.listFiles(folder)).map(Number).sort((a, b) => b - a)

  async function begin(): Promise<{ number: number; since: number }> {
    const found = await numbers()
    for (const number of found) if (part && number < part.number) await files.deleteFile(`${folder}/${number}`)
    return { number: (found[0] ?? 0) + 1, since: monotonicNow() }
  }

  return {
    async add(text: string | readonly string[]): Promise<void> {
      if (!part || monotonicNow() - part.since >= PART_MS) part = await begin()
      const state = typeof text === 'string' ? text : text.join('')
      // A line that a full disk cut off must not spoil the next one.
      await files.appendText(`${folder}/${part.number}`, `\n${state}\n`)
    },

    /** The latest state that `parse` can use. Never fails. */
    async latest<T>(parse: (value: unknown) => T | null): Promise<T | null> {
      for (const number of await numbers().catch(() => [])) {
        const text = await files.readText(`${folder}/${number}`).catch(() => null)
        for (const line of text?.split('\n').reverse() ?? []) {
          const state = recordIn(line, parse)
          if (state !== null) return state
        }
      }
      return null
    },

    async remove(): Promise<void> {
      await files.deleteFile(folder)
      part = null
    },
  }
}

/** Null for a text that was cut off in the middle, and for one that `parse` can't use. */
export function recordIn<T>(text: string, parse: (value: unknown) => T | null): T | null {
  try {
    return text ? parse(JSON.parse(text)) : null
  } catch {
    return null
  }
}
