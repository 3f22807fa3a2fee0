import { useCallback } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useOnShown } from '@/ui/loading/useOnShown'
import { usePull } from '@/ui/loading/usePull'
import { useNotificationStore } from './notificationStore'

/** Keeps the notices fresh while a page that shows them is in front. */
export function useNoticeList({ accessToken }: SignedInUser) {
  const { load, markAllRead } = useNotificationStore.getState()
  useOnShown(useCallback(() => void load(accessToken), [load, accessToken]))
  return {
    pull: usePull(() => load(accessToken)),
    /** After a failure all stays as it was, the button too. */
    readAll: () => void markAllRead(accessToken).catch(() => {}),
  }
}
