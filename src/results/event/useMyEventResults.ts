import { useSignedInUser } from '@/session/signedInUser'
import { type Loaded, useLoaded } from '@/ui/loading/useLoaded'
import type { MyResults } from '../resultRecords'
import { fetchMyResults } from '../resultsApi'
import { useRefreshKey } from '../useRefreshKey'

export interface MyEventResults extends Omit<Loaded<MyResults>, 'data'> {
  results: MyResults | null
}

/** The user's own results of one event; nothing is loaded without an event. Each change of `refreshKey` loads anew. */
export function useMyEventResults(eventId: string | null, refreshKey = 0): MyEventResults {
  useRefreshKey(refreshKey)
  const user = useSignedInUser()
  const { data: results, ...loaded } = useLoaded(
    user && eventId ? `event-results ${eventId}` : null,
    () => fetchMyResults(user?.accessToken ?? '', eventId ?? ''),
    '成绩加载失败。',
  )
  return { results, ...loaded }
}
