const holds = new Set<object>()
let lock: Promise<WakeLockSentinel | null> | null = null

/** The browser takes its lock back whenever the page is hidden. */
function adjust(): void {
  const isWanted = holds.size > 0 && document.visibilityState === 'visible'
  if (isWanted) lock ??= navigator.wakeLock?.request('screen').catch(() => null) ?? null
  else {
    lock?.then((held) => held?.release()).catch(() => {})
    lock = null
  }
}

/** Keeps the screen on until the given function is called. Never fails. */
export function keepAwake(_tag: string): () => void {
  const hold = {}
  if (holds.size === 0) document.addEventListener('visibilitychange', adjust)
  holds.add(hold)
  adjust()
  return () => {
    holds.delete(hold)
    if (holds.size === 0) document.removeEventListener('visibilitychange', adjust)
    adjust()
  }
}
