import { PUBLIC_EVENTS } from '@/events/workbench/lists'
import { useQuestion } from '@/ui/loading/useLoaded'

const NOTHING: never[] = []

/** The races that everybody sees. What was there before a failure stays. */
export function usePublicRaces() {
  const { data, error, isLoading } = useQuestion(PUBLIC_EVENTS, '公开活动列表加载失败。')
  return { races: data ?? NOTHING, racesError: data ? null : error, areRacesLoading: isLoading }
}
