import { oneAfterAnother } from '../turns'
import type * as documents from './files'
import { type LogPrimitives, recordIn, stateLog } from './stateLog'

/** The calls that a JSON file needs of the file system. */
export type FilePrimitives = LogPrimitives & Pick<typeof documents, 'writeText' | 'moveFile' | 'writtenAt'>

/** How a file outlasts a battery that dies. Without either, what was written within the last half minute takes all. */
export interface Safeguards {
  /** For large records: all but the changes of the last two and a half minutes is there. */
  hasCopies?: boolean
  /** For small ones, however often they change: all but the changes of the last half minute is there. */
  hasLog?: boolean
}

export interface JsonFile<T> {
  /** The stored record; null when there is none or it can't be used. Never fails. */
  load(): Promise<T | null>
  save(value: T): Promise<void>
  /** For owners that keep parts of the text ready. `build` runs when this write's turn has come. */
  saveText(build: () => string | readonly string[]): Promise<void>
  /** Whether a save after the stored one failed or was cut off. To be asked before this run saves. Never fails. */
  isOutdated(): Promise<boolean>
  /** Whether the file could not be used when it was loaded. A copy may have taken its place. */
  wasDamaged(): boolean
  remove(): Promise<void>
}

/**
 * The system may take half a minute to bring a file from its memory to the disk; a phone whose battery gives up in the
 * cold finds it empty. What stood for a minute has always had the time.
 */
const SETTLED_MS = 60_000

/**
 * The one way to keep a JSON file. The steps of one file run one after another, and a write replaces the file
 * in one move, so that a kill at any moment leaves the old or the new content. As soon as the new text is whole it
 * counts: a kill before the move only leaves that to the next load. What can't be read is set aside under a name of its
 * own, never overwritten. Whoever hands something over to a file with copies keeps their own for three minutes.
 */
export function createJsonFiles(files: FilePrimitives, monotonicNow: () => number) {
  const turns = new Map<string, ReturnType<typeof oneAfterAnother>>()
  // Files that could not be read in this run: their content is unknown, so a write sets them aside first.
  const unread = new Set<string>()
  const damaged = new Set<string>()
  const writtenAt = new Map<string, number>()
  const logs = new Map<string, ReturnType<typeof stateLog>>()

  function logOf(path: string): ReturnType<typeof stateLog> {
    const log = logs.get(path) ?? stateLog(files, monotonicNow, path.replace(/(\.json)?$/, '-log'))
    logs.set(path, log)
    return log
  }

  function inTurn<R>(path: string, step: () => Promise<R>): Promise<R> {
    const turn = turns.get(path) ?? oneAfterAnother()
    turns.set(path, turn)
    return turn(step)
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

  const copiesOf = (path: string) => [1, 2].map((number) => path.replace(/(\.json)?$/, `-copy-${number}$1`))

  /**
   * Whether a file had stood for long enough when `next` was written. The system may kill the app several times a minute,
   * so of what an earlier run wrote the files themselves tell.
   */
  async function isSettled(path: string, next: string): Promise<boolean> {
    const time = writtenAt.get(path)
    if (time !== undefined) return monotonicNow() - time >= SETTLED_MS
    const [before, after] = await Promise.all([files.writtenAt(path), files.writtenAt(next)])
    return before === null || after === null || Math.abs(after - before) >= SETTLED_MS
  }

  /** Before `path` gets a new text: of two copies in turn, one has always had the time to settle. */
  async function keepCopy(path: string, text: string | readonly string[]): Promise<void> {
    const [newer = '', older = ''] = copiesOf(path)
    const mainIsSettled = await isSettled(path, `${path}.new`)
    if (!mainIsSettled && !(await isSettled(newer, `${path}.new`))) return
    const source = mainIsSettled ? path : `${newer}.new`
    // Whole first: on a full disk each try would otherwise push out a good copy for half of one.
    if (!mainIsSettled) await files.writeText(source, text)
    else if (!(await exists(path))) return
    if (await exists(newer)) await files.moveFile(newer, older)
    await files.moveFile(source, newer)
    writtenAt.set(newer, monotonicNow())
  }

  async function replace(path: string, text: string | readonly string[], safeguards: Safeguards): Promise<void> {
    if (unread.has(path)) {
      if ((await files.readText(path).catch(() => '')) !== null) await setAside(path)
      unread.delete(path)
    }
    const next = `${path}.new`
    try {
      await files.writeText(next, text)
      await putInPlace(path, text, safeguards)
    } catch (error) {
      // The caller hears that nothing was saved, and half a file only takes room. Its name stays, for `isOutdated`.
      await files.writeText(next, '').catch(() => {})
      throw error
    }
  }

  async function putInPlace(path: string, text: string | readonly string[], by: Safeguards): Promise<void> {
    // Not before the new text is there: a full disk would leave the copy alone.
    if (by.hasCopies) await keepCopy(path, text).catch(() => {})
    if (by.hasLog)
      await logOf(path)
        .add(text)
        .catch(() => {})
    await files.moveFile(`${path}.new`, path)
    writtenAt.set(path, monotonicNow())
  }

  /** What the last run had written whole when it was killed, if it was. */
  async function readUnfinished<T>(path: string, parse: (value: unknown) => T | null) {
    const text = (await files.readText(`${path}.new`).catch(() => null)) ?? ''
    const record = recordIn(text, parse)
    return record === null ? null : { record, text }
  }

  async function read<T>(path: string, parse: (value: unknown) => T | null): Promise<T | null> {
    let text: string | null
    try {
      text = await files.readText(path)
      unread.delete(path)
    } catch {
      unread.add(path)
      return null
    }
    if (text === null) return null
    const record = recordIn(text, parse)
    if (record !== null) return record
    damaged.add(path)
    unread.add(path)
    await setAside(path).then(
      () => unread.delete(path),
      () => {},
    )
    return null
  }

  async function readFirst<T>(path: string, parse: (value: unknown) => T | null, by: Safeguards): Promise<T | null> {
    const record = await read(path, parse)
    if (record !== null) return record
    const logged = by.hasLog ? await logOf(path).latest(parse) : null
    if (logged !== null) return logged
    for (const copy of by.hasCopies || by.hasLog ? copiesOf(path) : []) {
      const copied = await read(copy, parse)
      if (copied !== null) return copied
    }
    return null
  }

  /** `parse` makes a record of the file's JSON value, or gives null for one that can't be used. */
  return function jsonFile<T>(
    path: string,
    parse: (value: unknown) => T | null,
    safeguards: Safeguards = {},
  ): JsonFile<T> {
    const saveText = (build: () => string | readonly string[]) => inTurn(path, () => replace(path, build(), safeguards))
    return {
      load: () =>
        inTurn(path, async () => {
          const [unfinished, stored] = await Promise.all([
            readUnfinished(path, parse),
            readFirst(path, parse, safeguards),
          ])
          if (!unfinished) return stored
          if (!unread.has(path)) await putInPlace(path, unfinished.text, safeguards).catch(() => {})
          return unfinished.record
        }),
      save: (value) => saveText(() => JSON.stringify(value)),
      saveText,
      isOutdated: () => inTurn(path, () => exists(`${path}.new`).catch(() => true)),
      wasDamaged: () => damaged.has(path),
      remove: () =>
        inTurn(path, async () => {
          if (safeguards.hasLog) await logOf(path).remove()
          // The file itself last: a kill in between must not bring back what stood before it.
          const places = safeguards.hasCopies || safeguards.hasLog ? [path, ...copiesOf(path)] : [path]
          const inOrder = places.reverse().flatMap((each) => [`${each}.new`, each])
          for (const place of inOrder) await files.deleteFile(place)
          unread.delete(path)
        }),
    }
  }
}
