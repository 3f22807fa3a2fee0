/*
 * Gives a group's details from the store and fetches them again when the page is shown or refresh
 * is called.
 */
import { useFocusEffect } from 'expo-router'
import { useCallback, useRef } from 'react'
import type { SignedInUser } from '@/session/authSession'
import { useOnShown } from '@/ui/loading/useOnShown'
import { fetchGroupDetail } from '../chatApi'
import { useChatStore } from '../chatStore'

/** Reads the group anew each time the page comes in front. Without an answer the last known one stays. */
export function useGroupDetail({ userId, accessToken }: SignedInUser, groupId: string) {
  // A ref, so that refresh sees the value at the time of the answer and not at the time of asking.
  const isShown = useRef(false)

  const refresh = useCallback(async () => {
    const detail = await fetchGroupDetail(accessToken, groupId).catch(() => null)
    const { userId: owner, setDetail } = useChatStore.getState()
    // An answer that comes after the page was left, or for a user who no longer owns the store, is
    // dropped.
    if (detail && isShown.current && owner === userId) setDetail(detail)
  }, [userId, accessToken, groupId])

  useFocusEffect(
    useCallback(() => {
      isShown.current = true
      return () => {
        isShown.current = false
      }
    }, []),
  )
  useOnShown(useCallback(() => void refresh(), [refresh]))

  const detail = useChatStore((state) => state.details[groupId])
  return { detail, refresh }
}
