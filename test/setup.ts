import { afterEach, vi } from 'vitest'
import type { DevServer } from '../dev-server/server'

/** A second, the default, is too short for an answer of the server while the machine is busy. */
const PATIENCE_MS = 20_000

const { waitFor } = vi
vi.waitFor = (done, options = PATIENCE_MS) => waitFor(done, options)

// A test file that talks to the server has started one, see test/devServer.ts.
afterEach(() => (globalThis as { devServer?: DevServer }).devServer?.state.checkMistakes())

if (typeof window !== 'undefined') {
  // The tests' own browser knows no fonts. Without this answer the icon font's loader goes on looking for its font when
  // the test's window is already gone.
  Object.assign(document, { fonts: { load: async () => [{}] } })

  // The tests' own browser writes each refused request and each broken connection to its page's console, as browsers
  // do. Tests bring them about by the hundred, so the page keeps that log to itself.
  const { PropertySymbol, VirtualConsole } = await import('happy-dom')
  const { default: BrowserContext } = await import('happy-dom/lib/window/WindowBrowserContext.js')
  const page = new BrowserContext(Reflect.get(document, PropertySymbol.window)).getBrowserPage()
  if (page) Object.assign(page, { console: new VirtualConsole(page.virtualConsolePrinter) })

  // Browsers report a server that can't be reached as a TypeError; the tests' own browser has another error for it.
  const { fetch } = globalThis
  globalThis.fetch = (...request) =>
    fetch(...request).catch((error: Error) => {
      throw error.name === 'NetworkError' ? new TypeError('Failed to fetch') : error
    })

  const { cleanup, configure, getConfig } = await import('@testing-library/react')
  // A screen that is left open would go on ticking when the test's window is already gone.
  afterEach(async () => {
    cleanup()
    // What one test has asked is no answer for the next.
    const { forgetAnswers } = await import('@/server/answers')
    forgetAnswers()
  })
  const { asyncWrapper } = getConfig()
  configure({
    asyncUtilTimeout: PATIENCE_MS,
    // Buttons learn in an effect that they may be pressed again, a moment after they look like it.
    asyncWrapper: (wait) =>
      asyncWrapper(async () => {
        const found = await wait()
        await new Promise(setImmediate)
        return found
      }),
  })
}
