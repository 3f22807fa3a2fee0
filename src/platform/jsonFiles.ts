import type * as documents from './files'

/** What a JSON file needs of the file system. */
export type FilePrimitives = Pick<typeof documents, 'readText' | 'writeText' | 'moveFile' | 'deleteFile' | 'listFiles'>

export interface JsonFile<T> {
  /** The stored record; null when there is none or it can't be used. Never fails. */
  load(): Promise<T | null>
  save(value: T): Promise<void>
  /** For owners that keep parts of the text ready. `build` runs when this write's turn has come. */
  saveText(build: () => string | readonly string[]): Promise<void>
  /** Whether a save after the stored one failed or was cut off. To be asked before this run saves. Never fails. */
  isOutdated(): Promise<boolean>
  remove(): Promise<void>
}

/**
 * The one way to keep a JSON file. The steps of one file run one after another, and a write replaces the file
 * in one move, so that a kill at any moment leaves the old or the new content. What can't be read is set aside
 * under a name of its own, never overwritten.
 */
export function createJsonFiles(files: FilePrimitives) {
  const chains = new Map<string, Promise<unknown>>()
  // Files that could not be read in this run: their content is unknown, so a write sets them aside first.
  const unread = new Set<string>()

  function inTurn<R>(path: string, step: () => Promise<R>): Promise<R> {
    const done = (chains.get(path) ?? Promise.resolve()).then(step, step)
    chains.set(path, done)
    // The caller gets the failure; the chain only keeps the order.
    done.catch(() => {})
    return done
  }

  async function exists(path: string): Promise<boolean> {
    const name = path.slice(path.lastIndexOf('/') + 1)
    return (await files.listFiles(path.slice(0, path.length - name.length))).includes(name)
  }

  async function setAside(path: string): Promise<void> {
    let number = 1
    while (await exists(`${path}.damaged-${number}`)) number += 1
    await files.moveFile(path, `${path}.damaged-${number}`)
  }

  async function replace(path: string, text: string | readonly string[]): Promise<void> {
    if (unread.has(path)) {
      if ((await files.readText(path).catch(() => '')) !== null) await setAside(path)
      unread.delete(path)
    }
    const next = `${path}.new`
    try {
      await files.writeText(next, text)
    } catch (error) {
      // Half a file only takes room on a full disk. Its name stays, for `isOutdated`.
      await files.writeText(next, '').catch(() => {})
      throw error
    }
    await files.moveFile(next, path)
  }

  /** `parse` makes a record of the file's JSON value, or gives null for one that can't be used. */
  return function jsonFile<T>(path: string, parse: (value: unknown) => T | null): JsonFile<T> {
    const saveText = (build: () => string | readonly string[]) => inTurn(path, () => replace(path, build()))
    return {
      load: () =>
        inTurn(path, async () => {
          let text: string | null
          try {
            text = await files.readText(path)
            unread.delete(path)
          } catch {
            unread.add(path)
            return null
          }
          if (text === null) return null
          try {
            const record = parse(JSON.parse(text))
            if (record !== null) return record
          } catch {}
          unread.add(path)
          await setAside(path).then(
            () => unread.delete(path),
            () => {},
          )
          return null
        }),
      save: (value) => saveText(() => JSON.stringify(value)),
      saveText,
      isOutdated: () => inTurn(path, () => exists(`${path}.new`).catch(() => true)),
      remove: () =>
        inTurn(path, async () => {
          await files.deleteFile(path)
          await files.deleteFile(`${path}.new`)
          unread.delete(path)
        }),
    }
  }
}
