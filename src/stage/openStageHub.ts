import { router } from 'expo-router'
import { chooseEvent } from '@/events/selection'

/** Leads to the home of an event, once the event is chosen. */
export const openStageHub = (eventId: string, tab?: 'stages' | 'results'): void =>
  chooseEvent(eventId, () => router.push(tab ? { pathname: '/stage-tasks', params: { tab } } : '/stage-tasks'))
