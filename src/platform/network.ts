import { addNetworkStateListener, getNetworkStateAsync, type NetworkState, NetworkStateType } from 'expo-network'
import { createEmitter } from './emitter'

const returns = createEmitter<void>()
let last: NetworkState | null = null
let watching = false

/** Some connections have no type that the phone knows, and work. */
const connects = ({ isConnected, isInternetReachable }: NetworkState) => isConnected !== false || !!isInternetReachable

/** Another connection, or one whose sign-in page was answered, is worth a new try as well. */
const isReturn = (before: NetworkState, now: NetworkState) =>
  connects(now) &&
  (!connects(before) || before.type !== now.type || (!before.isInternetReachable && !!now.isInternetReachable))

function note(now: NetworkState): void {
  const before = last
  last = now
  if (before && isReturn(before, now)) returns.emit()
}

function watch(): void {
  if (watching) return
  watching = true
  addNetworkStateListener(note)
  getNetworkStateAsync().then(note, () => {})
}

/** False when the phone knows that it has no network. True promises nothing. */
export function isOnline(): boolean {
  watch()
  return last === null || connects(last)
}

/** Calls the listener whenever asking the server anew may help. Gives the function that ends it. */
export function onNetworkReturn(listener: () => void): () => void {
  watch()
  return returns.subscribe(listener)
}

/** How the phone is connected; a cable counts as Wi-Fi. */
export type ConnectionType = 'none' | 'wifi' | 'cellular' | 'unknown'

const TYPES: Partial<Record<NetworkStateType, ConnectionType>> = {
  [NetworkStateType.NONE]: 'none',
  [NetworkStateType.WIFI]: 'wifi',
  [NetworkStateType.ETHERNET]: 'wifi',
  [NetworkStateType.CELLULAR]: 'cellular',
}

export async function connectionType(): Promise<ConnectionType> {
  const { isConnected, type } = await getNetworkStateAsync()
  return isConnected === false ? 'none' : ((type && TYPES[type]) ?? 'unknown')
}
