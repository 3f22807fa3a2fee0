import { router } from 'expo-router'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { openStageHub } from '@/stage/openStageHub'

export const openActivity = (activityId: string): void =>
  router.push({ pathname: '/explore-activity', params: { activityId } })

/** A race has a home for who takes part, and a public page for everybody else. */
export function openRace(eventId: string): void {
  const isMine = useWorkbenchStore.getState().events.some((event) => event.eventId === eventId)
  if (isMine) openStageHub(eventId)
  else router.push({ pathname: '/event-detail', params: { eventId } })
}
