import type { Desk } from './desk'

/** The desk outlives this page and would go on calling it. */
function untilThisPageEnds(stop: () => void): () => void {
  window.addEventListener('pagehide', stop)
  return () => {
    window.removeEventListener('pagehide', stop)
    stop()
  }
}

/** The page around this one, when it is the desk of the local server. */
function deskAround(): Desk | null {
  try {
    const found = (window.parent as { ranvikDesk?: Desk }).ranvikDesk
    if (!found || window.parent === window) return null
    return {
      last: () => found.last(),
      sensors: () => found.sensors(),
      watch: (listener) => untilThisPageEnds(found.watch(listener)),
      watchSatellites: (listener) => untilThisPageEnds(found.watchSatellites(listener)),
      networkTime: () => found.networkTime(),
      receiver: {
        isOn: () => found.receiver.isOn(),
        watch: (listener) => untilThisPageEnds(found.receiver.watch(listener)),
      },
      installer: () => found.installer(),
      isOnline: () => found.isOnline(),
      isOnWifi: () => found.isOnWifi(),
      onNetworkReturn: (listener) => untilThisPageEnds(found.onNetworkReturn(listener)),
      connect: (lead) => untilThisPageEnds(found.connect(lead)),
      onSignIn: (signIn) => untilThisPageEnds(found.onSignIn(signIn)),
    }
  } catch {
    // A page of another origin doesn't let itself be looked at.
    return null
  }
}

export const desk: Desk | null = process.env.EXPO_PUBLIC_DEVELOPMENT === '1' ? deskAround() : null
