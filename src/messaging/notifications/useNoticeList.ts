import { useCallback, useState } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useOnShown } from '@/ui/useOnShown'
import { useNotificationStore } from './notificationStore'

/** Keeps the notices fresh while a page that shows them is in front. */
export function useNoticeList({ accessToken }: SignedInUser) {
  const [refreshing, setRefreshing] = useState(false)
  const { load, markAllRead } = useNotificationStore.getState()

  useOnShown(useCallback(() => void load(accessToken), [load, accessToken]))

  async function refresh() {
    setRefreshing(true)
    await load(accessToken)
    setRefreshing(false)
  }

  /** After a failure all stays as it was, the button too. */
  const readAll = () => void markAllRead(accessToken).catch(() => {})

  return { refreshing, refresh, readAll }
}
