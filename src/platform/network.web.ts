import { desk } from './desk'
import type { ConnectionType } from './network'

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

/** Only browsers of phones know the type; the others hang on a cable or on Wi-Fi. */
export async function connectionType(): Promise<ConnectionType> {
  if (!isOnline()) return 'none'
  if (desk) return desk.isOnWifi() ? 'wifi' : 'cellular'
  const { type } = (globalThis.navigator as { connection?: { type?: string } } | undefined)?.connection ?? {}
  return type === 'none' || type === 'cellular' ? type : 'wifi'
}
