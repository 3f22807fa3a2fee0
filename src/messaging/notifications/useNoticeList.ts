import type { SignedInUser } from '@/session/authSession'
import { useQuestion } from '@/ui/loading/useLoaded'
import { usePull } from '@/ui/loading/usePull'
import { useTask } from '@/ui/useTask'
import { noticesOf, useNotificationStore } from './notificationStore'

/** Keeps the notices fresh while a page that shows them is in front. */
export function useNoticeList({ accessToken }: SignedInUser) {
  const { markAllRead } = useNotificationStore.getState()
  useQuestion(noticesOf(accessToken), '')
  const { run } = useTask('')
  return {
    pull: usePull(),
    /** After a failure all notices stay unread, and the button stays. */
    readAll: () => void run(() => markAllRead(accessToken)),
  }
}
