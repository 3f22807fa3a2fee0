import { put, transact } from './files.web'

// A browser has no encrypted store. The browser version is for trying the app out, so a place among its files will do.

const placeOf = (key: string) => `secure/${key}`

/** Earlier versions kept secrets in local storage, which browsers write down when they like: removed ones came back. */
const earlierPlaceOf = (key: string) => `ranvik-secure:${key}`

/** Null stands for a deleted secret, so that its earlier place is never asked again. */
type Stored = string | null | undefined

export async function readSecret(key: string): Promise<string | null> {
  const earlier = localStorage.getItem(earlierPlaceOf(key))
  if (earlier === null) return (await transact<Stored>('readonly', (store) => store.get(placeOf(key)))) ?? null
  const stored = await transact<Stored>('readwrite', (store) => {
    const request = store.get(placeOf(key))
    request.onsuccess = () => {
      if (request.result === undefined) store.put(earlier, placeOf(key))
    }
    return request
  })
  localStorage.removeItem(earlierPlaceOf(key))
  return stored === undefined ? earlier : stored
}

export const writeSecret = (key: string, value: string): Promise<void> => put(placeOf(key), value)

export const deleteSecret = (key: string): Promise<void> => put(placeOf(key), null)
