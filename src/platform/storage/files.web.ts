// The browser's document folder: one IndexedDB store of texts and pictures, keyed by path.

const STORE = 'files'
let database: Promise<IDBDatabase> | null = null

/**
 * Callers share one promise, so calls made while the database is still opening don't open it
 * again. A failure clears it, and the next call tries afresh.
 */
function open(): Promise<IDBDatabase> {
  database ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('ranvik', 1)
    // Runs only when the database is new to this browser. The store has no key path, so each `put`
    // must name its key.
    request.onupgradeneeded = () => request.result.createObjectStore(STORE)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  }).catch((error) => {
    database = null
    throw error
  })
  return database
}

/**
 * Resolves when the transaction is complete, not when the request succeeds, so a finished write is
 * a committed one. `work` must place its requests at once or in a request's handler: the
 * transaction ends itself when none is pending.
 */
export async function transact<T>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const transaction = (await open()).transaction(STORE, mode)
  const request = work(transaction.objectStore(STORE))
  return new Promise<T>((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = transaction.onerror = () => reject(transaction.error ?? request.error)
  })
}

export const readText = async (path: string): Promise<string | null> =>
  (await transact<string | undefined>('readonly', (store) => store.get(path))) ?? null

export async function put(path: string, content: unknown): Promise<void> {
  await transact('readwrite', (store) => {
    const request = store.put(content, path)
    // The browser finishes it even if the page is closed in the next moment.
    store.transaction.commit()
    return request
  })
}

export const writeText = (path: string, text: string | readonly string[]): Promise<void> =>
  put(path, typeof text === 'string' ? text : text.join(''))

export async function appendText(path: string, text: string): Promise<void> {
  // Reading and writing share one transaction, so two appends at the same time can't both start
  // from the same old text and lose one. A missing file counts as empty text.
  await transact<string | undefined>('readwrite', (store) => {
    const request = store.get(path)
    request.onsuccess = () => store.put((request.result ?? '') + text, path)
    return request
  })
}

export async function moveFile(from: string, to: string): Promise<void> {
  await transact<string | undefined>('readwrite', (store) => {
    const request = store.get(from)
    request.onsuccess = () => {
      // A missing source aborts the transaction, so the move rejects and whatever stands at the
      // target stays.
      if (request.result === undefined) return store.transaction.abort()
      store.put(request.result, to)
      store.delete(from)
    }
    return request
  })
}

/** The browser doesn't tell. */
export const writtenAt = async (_path: string): Promise<number | null> => null

export async function deleteFile(path: string): Promise<void> {
  await transact('readwrite', (store) => {
    store.delete(path)
    // The slash in the bounds takes what lies below the folder: deleting "maps" removes "maps/a"
    // but leaves "maps2".
    return store.delete(IDBKeyRange.bound(`${path}/`, `${path}/\uffff`))
  })
}

export async function listFiles(folder: string): Promise<string[]> {
  const prefix = folder && !folder.endsWith('/') ? `${folder}/` : folder
  const within = IDBKeyRange.bound(prefix, `${prefix}\uffff`)
  const keys = await transact<IDBValidKey[]>('readonly', (store) => store.getAllKeys(within))
  // Only the first step below the folder counts, once each: for "maps", the keys "maps/a/1",
  // "maps/a/2" and "maps/b" give "a" and "b".
  return [...new Set(keys.map(String).map((key) => key.slice(prefix.length).split('/')[0] ?? ''))]
}

// IndexedDB has no synchronous reads; what must be known before the first screen stands in local storage.
const nowKey = (path: string) => `ranvik-file:${path}`

/**
 * Sees only what `writeTextNow` stored; a text written with `writeText` is in the other store.
 */
export const readTextNow = (path: string): string | null => localStorage.getItem(nowKey(path))

export const writeTextNow = (path: string, text: string): void => localStorage.setItem(nowKey(path), text)
