export const isOnline = (): boolean => globalThis.navigator?.onLine !== false

export function onNetworkReturn(listener: () => void): () => void {
  globalThis.addEventListener?.('online', listener)
  return () => globalThis.removeEventListener?.('online', listener)
}
