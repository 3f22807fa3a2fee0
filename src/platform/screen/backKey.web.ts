/** A browser has no such key; its own back button changes the address. */
export const onBackKey = (_listener: () => boolean): (() => void) => {
  return () => {}
}

/** The last one lies on top: a question over a sheet over a page. */
const holders: ((event: PopStateEvent) => void)[] = []
/** The address is being put back, of which the router mustn't hear either. */
let isReturning = false

// Listens from the start: listeners are called in the order in which they came, and the router must not be the first.
globalThis.addEventListener?.('popstate', (event) => {
  if (!isReturning) return holders.at(-1)?.(event)
  isReturning = false
  event.stopImmediatePropagation()
})

/** Where the browser stands in its history; null in one that doesn't tell. */
const position = (): number | null =>
  (window as { navigation?: { currentEntry?: { index: number } } }).navigation?.currentEntry?.index ?? null

/**
 * Keeps the page at `path` when the browser's own back button would leave it. The router can't ask a page then: the
 * address has changed already. So it is put back before the router hears of it, and `ask` gets the way to go after all.
 * Who held last is asked. Gives the end of it.
 */
export function holdBrowserBack(path: string, ask: (leave: () => void) => void): () => void {
  let own = position()

  function hold(event: PopStateEvent): void {
    if (window.location.pathname === path) {
      own = position()
      return
    }
    event.stopImmediatePropagation()
    const steps = (own ?? 1) - (position() ?? 0) || 1
    isReturning = true
    window.history.go(steps)
    ask(() => window.history.go(-steps))
  }

  holders.push(hold)
  return () => void holders.splice(holders.indexOf(hold), 1)
}
