import { onNetworkReturn } from '@/platform/network'

type Tell = (network: { isConnected: boolean; type: string }) => void

let returns = 0
let stop = () => {}

/**
 * What the chat service's library asks on a phone. Without it, it finds a returned network up to a minute late; in a
 * browser it listens itself.
 */
export const networkMonitor = {
  /** The library asks anew at each sign-in, and may forget the listener before. */
  addEventListener(tell: Tell): () => void {
    stop()
    stop = onNetworkReturn(() => {
      returns += 1
      // It takes only another type for a change, and the same Wi-Fi may have been away.
      tell({ isConnected: true, type: `network-${returns}` })
    })
    return stop
  },
}
