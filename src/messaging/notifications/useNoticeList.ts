import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { onNetworkReturn } from '@/platform/network'
import type { SignedInUser } from '@/session/authSession'
import { useNotificationStore } from './notificationStore'

/** Keeps the notices fresh while a page that shows them is in front. */
export function useNoticeList({ accessToken }: SignedInUser) {
  const [refreshing, setRefreshing] = useState(false)
  const { load, markAllRead } = useNotificationStore.getState()

  useFocusEffect(
    useCallback(() => {
      void load(accessToken)
      return onNetworkReturn(() => void load(accessToken))
    }, [load, accessToken]),
  )

  async function refresh() {
    setRefreshing(true)
    await load(accessToken)
    setRefreshing(false)
  }

  /** After a failure all stays as it was, the button too. */
  const readAll = () => void markAllRead(accessToken).catch(() => {})

  return { refreshing, refresh, readAll }
}
