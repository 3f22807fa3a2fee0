import type { Question } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { type Loaded, useQuestion } from '@/ui/loading/useLoaded'
import type { MyEvent } from './myEvents'
import { myEventsOf } from './workbench/lists'
import { useWorkbenchStore } from './workbenchStore'

/** Keeps the store's events fresh while the page is in front. For `times` see `Question`. */
export function useMyEvents(
  user: SignedInUser | null,
  times: Pick<Question<MyEvent[]>, 'everyMs' | 'restMs'> = {},
): Loaded<MyEvent[]> {
  const mayCome = useWorkbenchStore((state) => state.mayEventsCome)
  return useQuestion(user && mayCome ? { ...myEventsOf(user.accessToken), ...times } : null, '活动列表加载失败。')
}
