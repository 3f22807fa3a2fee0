import { useEffect } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { onNetworkReturn } from '@/platform/network'

function reloadMissing(): void {
  const { publicEventsStatus, loadPublicEvents } = useWorkbenchStore.getState()
  if (publicEventsStatus === 'error') void loadPublicEvents()
}

/** The races that everybody sees. What didn't load for want of a network loads by itself when it returns. */
export function usePublicRaces() {
  const races = useWorkbenchStore((state) => state.publicEvents)
  const status = useWorkbenchStore((state) => state.publicEventsStatus)
  const error = useWorkbenchStore((state) => state.publicEventsError)
  useEffect(() => onNetworkReturn(reloadMissing), [])
  return { races, racesStatus: status, racesError: error }
}
