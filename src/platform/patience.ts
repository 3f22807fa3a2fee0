// How long the app waits for what the phone or the server may give a moment later.

export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** The waits between the tries before the app goes on without what it couldn't read. */
const READ_AGAIN_AFTER_MS = [200, 800, 2000]
/** The wait before each later try, of reading as of writing. */
export const TRY_AGAIN_AFTER_MS = 5000

/**
 * Reads from the phone's secure store, which may fail for a moment at the start. `read` tells whether it has succeeded;
 * it goes on being called after the app has gone on without.
 */
export async function readPatiently(read: () => Promise<boolean>, goOnWithout: () => void): Promise<void> {
  if (await read()) return
  for (const wait of READ_AGAIN_AFTER_MS) {
    await pause(wait)
    if (await read()) return
  }
  goOnWithout()
  const tryLater = () => setTimeout(async () => (await read()) || tryLater(), TRY_AGAIN_AFTER_MS)
  tryLater()
}

/** Resolves when the work has ended, however that went, or when the time is up: to its result, or to null. */
export async function atMost<T>(ms: number, work: Promise<T>): Promise<T | null> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeUp = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), ms)
  })
  const result = await Promise.race([work.catch(() => null), timeUp])
  clearTimeout(timer)
  return result
}
