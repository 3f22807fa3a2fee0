import type { Page } from 'playwright-core'

// The app's files in the browser, from a page of its address on which the app itself doesn't run: it would go on writing.

export const readFile = (page: Page, path: string): Promise<string> =>
  page.evaluate(
    (path) =>
      new Promise<string>((done, failed) => {
        const request = indexedDB.open('ranvik')
        request.onsuccess = () => {
          const reading = request.result.transaction('files').objectStore('files').get(path)
          reading.onsuccess = () => done(reading.result)
          reading.onerror = () => failed(reading.error)
        }
      }),
    path,
  )

export const putFiles = (page: Page, files: Record<string, string>): Promise<void> =>
  page.evaluate(
    (files) =>
      new Promise<void>((done, failed) => {
        const request = indexedDB.open('ranvik')
        request.onsuccess = () => {
          const transaction = request.result.transaction('files', 'readwrite')
          for (const [path, text] of Object.entries(files)) transaction.objectStore('files').put(text, path)
          transaction.oncomplete = () => done()
          transaction.onabort = () => failed(transaction.error)
        }
      }),
    files,
  )
