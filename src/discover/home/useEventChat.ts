import { router } from 'expo-router'
import { useEffect, useRef } from 'react'
import { useChatStore } from '@/messaging/chat/chatStore'
import type { SignedInUser } from '@/session/authSession'

/** The way to the group of an event, with what is unread there; null without a group. */
export function useEventChat(user: SignedInUser, eventId: string): { unread: number; open: () => void } | null {
  const status = useChatStore((state) => state.status)
  const groupId = useChatStore(({ userId, session }) =>
    userId === user.userId && session.enabled
      ? session.groups.find((group) => group.eventId === eventId)?.imGroupId
      : undefined,
  )
  const unread = useChatStore((state) => (groupId ? (state.conversations[groupId]?.unread ?? 0) : 0))
  const askedFor = useRef<string | null>(null)
  const hasGroup = groupId !== undefined
  useEffect(() => {
    // The user may have been let into the event, and so into its group, since the groups were loaded.
    const isNews = status === 'ready' && !hasGroup && askedFor.current !== eventId
    if (status !== 'idle' && !isNews) return
    askedFor.current = eventId
    void useChatStore.getState().load({ ...user, force: isNews })
  }, [status, user, eventId, hasGroup])
  return groupId ? { unread, open: () => router.push({ pathname: '/chat', params: { groupId } }) } : null
}
