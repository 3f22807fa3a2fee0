import { useSignedInUser } from '@/session/signedInUser'
import { useLoaded } from '@/ui/loading/useLoaded'
import type { MyResults } from '../resultRecords'
import { fetchMyResults } from '../resultsApi'

export interface MyEventResults {
  results: MyResults | null
  error: string | null
  isLoading: boolean
  reload: () => void
}

/** The user's own results of one event; nothing is loaded without an event. */
export function useMyEventResults(eventId: string | null): MyEventResults {
  const user = useSignedInUser()
  const { data, error, isLoading, reload } = useLoaded(
    user && eventId ? `event-results ${eventId} ${user.userId}` : null,
    () => fetchMyResults(user?.accessToken ?? '', eventId ?? ''),
    '成绩加载失败。',
  )
  return { results: data, error, isLoading, reload }
}
