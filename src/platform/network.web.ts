import { desk } from './desk'

export const isOnline = (): boolean => globalThis.navigator?.onLine !== false && (desk?.isOnline() ?? true)

export function onNetworkReturn(listener: () => void): () => void {
  // Tests run the stores on Node, which has no such events.
  globalThis.addEventListener?.('online', listener)
  const stop = desk?.onNetworkReturn(listener)
  return () => {
    globalThis.removeEventListener?.('online', listener)
    stop?.()
  }
}
