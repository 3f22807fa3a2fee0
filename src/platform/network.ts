import * as Network from 'expo-network'

// Whether the phone has a network. One with a login page before it counts as one too: only an answer of the server
// tells more.

let online = true
const listeners = new Set<() => void>()

function take(state: Network.NetworkState): void {
  const returned = !online && state.isConnected !== false
  online = state.isConnected !== false
  if (returned) for (const listener of [...listeners]) listener()
}

Network.getNetworkStateAsync().then(take, () => {})
Network.addNetworkStateListener(take)

/** False only when it is sure that nothing can be reached. */
export const isOnline = (): boolean => online

/** Calls back each time a missing network is there again. Gives the way to end it. */
export function onNetworkReturn(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
