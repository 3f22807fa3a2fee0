import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake'

let holds = 0

/**
 * Keeps the screen on until the given function is called. Never fails: a screen that goes dark is no reason to stop.
 * As an effect: `useEffect(() => keepAwake('ranvik-…'), [])`.
 */
export function keepAwake(tag: string): () => void {
  // A name of its own for each hold, so that a late release of one doesn't end the next.
  holds += 1
  const name = `${tag}#${holds}`
  const held = activateKeepAwakeAsync(name).catch(() => {})
  return () => {
    held.then(() => deactivateKeepAwake(name)).catch(() => {})
  }
}
