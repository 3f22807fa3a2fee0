import { useState } from 'react'
import { RARELY_MS } from '@/server/answers'
import type { SignedInUser } from '@/session/authSession'
import { appAlert } from '@/ui/dialogs/dialogs'
import { useLoaded } from '@/ui/loading/useLoaded'
import { useTask } from '@/ui/useTask'
import { createEventGroup } from '../chat/chatApi'
import type { CreatableEvent } from '../chat/chatRecords'
import { useChatStore } from '../chat/chatStore'

/** Keeps the list of groups fresh while it is in front, and creates the ones that are missing. */
export function useChatTab({ userId, accessToken }: SignedInUser) {
  const [creating, setCreating] = useState<string | null>(null)
  const [message, setMessage] = useState<string | null>(null)
  const { busy, error, run } = useTask('建群没有成功，请稍后再试。')

  // By asking for the session a member also enters the new groups.
  const enter = async () => {
    const { fetchSession, connect } = useChatStore.getState()
    const { enabled, groups } = await fetchSession({ userId, accessToken })
    // Looking at the list must not take the chat away from the user's other phone.
    if (enabled && groups.length > 0 && !useChatStore.getState().isTakenOver) await connect()
    return groups
  }
  const loaded = useLoaded('chat', enter, '消息服务暂时连不上。', { everyMs: RARELY_MS })
  // What failed is the session, or only the way to the chat service.
  const hasSession = useChatStore((state) => state.status !== 'error')

  function createGroup(eventId: string) {
    if (busy) return
    setCreating(eventId)
    setMessage(null)
    void run(
      () => createEventGroup(accessToken, eventId),
      ({ message: answer }) => setMessage(answer),
    )
  }

  const confirmCreate = ({ eventId, name, memberCount }: CreatableEvent) =>
    appAlert(
      '创建活动群？',
      `「${name}」名单上的 ${memberCount} 人会自动进群，不用他们做任何操作。群里只显示昵称和头像；你是群管理员，可以发公告、全员禁言。`,
      [
        { text: '取消', style: 'cancel' },
        { text: '创建活动群', onPress: () => createGroup(eventId) },
      ],
    )

  return {
    failure: { ...loaded, error: hasSession ? null : loaded.error },
    connectionError: hasSession ? loaded.error : null,
    creating: busy ? creating : null,
    message: message ?? error,
    confirmCreate,
  }
}
