import { onNetworkReturn } from '@/platform/network'

type Tell = (network: { isConnected: boolean; type: string }) => void

let returns = 0
let stop = () => {}

/**
 * Tells the chat service's library on a phone that the network is back; by itself it finds out up to a minute late. In
 * a browser it listens itself.
 */
export const networkMonitor = {
  /** The library asks anew at each sign-in, and may forget the listener before. */
  addEventListener(tell: Tell): () => void {
    stop()
    stop = onNetworkReturn(() => {
      returns += 1
      // The library takes only another type for a change, and the same Wi-Fi may have been away.
      tell({ isConnected: true, type: `network-${returns}` })
    })
    return stop
  },
}
