import { AsyncLocalStorage } from 'node:async_hooks'

/** One of several phones of a test. */
interface PhoneInHand {
  /** Its own, in the test's document folder. */
  folder: string
  secrets: Map<string, string>
  fetch: typeof fetch
}

// Kept where it outlasts a restart of the app, which loads all modules anew.
const shared = globalThis as { phoneInHand?: AsyncLocalStorage<PhoneInHand> }
shared.phoneInHand ??= new AsyncLocalStorage()

/** On which phone the code runs, where a test has several. What it begins goes on there. */
export const phoneInHand = shared.phoneInHand
