import type { Page } from 'playwright-core'

// The app's files in the browser, read past it, from any page of the same server.

/** All files whose paths begin so, by their paths. With `take` they are gone afterwards. */
export const readFiles = (page: Page, beginning: string, { take = false } = {}): Promise<Record<string, string>> =>
  page.evaluate(
    ({ beginning, take }) =>
      new Promise((resolve, reject) => {
        const opened = indexedDB.open('ranvik')
        opened.onerror = reject
        opened.onsuccess = () => {
          const transaction = opened.result.transaction('files', take ? 'readwrite' : 'readonly')
          const found: Record<string, string> = {}
          const files = transaction.objectStore('files')
          const reading = files.openCursor(IDBKeyRange.bound(beginning, `${beginning}\uffff`))
          reading.onsuccess = () => {
            const file = reading.result
            if (!file) return
            found[String(file.key)] = file.value
            if (take) file.delete()
            file.continue()
          }
          transaction.oncomplete = () => resolve(found)
        }
      }),
    { beginning, take },
  )

/** The time of the track's latest fix that no kill takes any more. */
export async function keptUntil(page: Page): Promise<number> {
  const logs = Object.values(await readFiles(page, 'ranvik-gps-log/')).join()
  return Math.max(0, ...Array.from(logs.matchAll(/"device_time":(\d+)/g), ([, time]) => Number(time)))
}
