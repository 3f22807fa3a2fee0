import { useRouter } from 'expo-router'
import { chooseEvent } from '@/events/chooseEvent'

/** Leads to the home of an event, once the event is chosen. */
export function useStageHub(): (eventId: string, tab?: 'stages' | 'results') => void {
  const router = useRouter()
  return (eventId, tab) =>
    chooseEvent(eventId, () => router.push(tab ? { pathname: '/stage-tasks', params: { tab } } : '/stage-tasks'))
}
