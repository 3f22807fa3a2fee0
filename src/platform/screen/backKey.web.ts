/** A browser has no such key; its own back button changes the address. */
export const onBackKey = (_listener: () => boolean): (() => void) => {
  return () => {}
}

let holder: ((event: PopStateEvent) => void) | null = null

// Listens from the start: listeners are called in the order in which they came, and the router must not be the first.
globalThis.addEventListener?.('popstate', (event) => holder?.(event))

/** Where the browser stands in its history; null in one that doesn't tell. */
const position = (): number | null =>
  (window as { navigation?: { currentEntry?: { index: number } } }).navigation?.currentEntry?.index ?? null

/**
 * Keeps the page at `path` when the browser's own back button would leave it. The router can't ask a page then: the
 * address has changed already. So it is put back before the router hears of it, and `ask` gets the way to go after all.
 * Gives the end of it.
 */
export function holdBrowserBack(path: string, ask: (leave: () => void) => void): () => void {
  let own = position()
  let isReturning = false

  function hold(event: PopStateEvent): void {
    if (window.location.pathname === path) {
      own = position()
      if (isReturning) event.stopImmediatePropagation()
      isReturning = false
      return
    }
    event.stopImmediatePropagation()
    const steps = (own ?? 1) - (position() ?? 0) || 1
    isReturning = true
    window.history.go(steps)
    ask(() => window.history.go(-steps))
  }

  holder = hold
  return () => {
    if (holder === hold) holder = null
  }
}
