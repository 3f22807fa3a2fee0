import { useRouter } from 'expo-router'
import { useCallback, useRef } from 'react'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useStageHub } from '@/stage/useStageHub'

/** Opens an event of the catalogue: its home for who takes part, its public page for everybody else. */
export function useOpenRace(): (eventId: string) => void {
  const router = useRouter()
  const openHub = useStageHub()
  const open = useRef((_: string) => {})
  open.current = (eventId) => {
    const isMine = useWorkbenchStore.getState().events.some((event) => event.eventId === eventId)
    if (isMine) openHub(eventId)
    else router.push({ pathname: '/event-detail', params: { eventId } })
  }
  // Always the same, so that a long list isn't drawn anew.
  return useCallback((eventId) => open.current(eventId), [])
}
