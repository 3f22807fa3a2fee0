const PATIENCE_MS = 1000

/** This page has the app, also when it is drawn anew after an error. */
let isOurs = false

/**
 * Calls back with whether the app is open in another tab, now and when that changes. Both would write the same files,
 * each without the other's points. Who comes first has the app until the tab is closed.
 */
export function watchOtherTab(onChange: (isOpenElsewhere: boolean) => void): void {
  // Browsers offer locks only to pages that came over a safe connection.
  if (!navigator.locks || isOurs) {
    onChange(false)
    return
  }
  // A page that is being reloaded may hold it for another moment.
  const timer = setTimeout(() => onChange(true), PATIENCE_MS)
  const whileOpen = () => {
    clearTimeout(timer)
    isOurs = true
    onChange(false)
    return new Promise<never>(() => {})
  }
  navigator.locks.request('ranvik', whileOpen).catch(() => {
    clearTimeout(timer)
    onChange(false)
  })
}
