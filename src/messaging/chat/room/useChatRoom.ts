import { useCallback, useEffect } from 'react'
import { fieldsOf } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import type { ChatMessage } from '../chatMessages'
import { useChatStore } from '../chatStore'
import { conversationIdOf, markGroupRead, onNewMessages, onServiceReturn } from '../service/chatService'
import { useReconnect } from '../useReconnect'
import { fetchNewest, takeIn } from './messages'
import { useInFront } from './useInFront'

/** The list of groups tells of a new message a moment before it comes itself. */
const MESSAGE_FOLLOWS_MS = 1000

const NO_MESSAGES: ChatMessage[] = []

/** Keeps a group's messages up to date while its page is open. Another user or group needs a page of its own. */
export function useChatRoom(user: SignedInUser, groupId: string) {
  const messages = useChatStore((state) => state.messages[groupId] ?? NO_MESSAGES)
  const connected = useChatStore((state) => state.connected)
  const isTakenOver = useChatStore((state) => state.isTakenOver)

  async function enter() {
    await useChatStore.getState().load(user)
    const { connected, isTakenOver, connect } = useChatStore.getState()
    if (isTakenOver) throw new Error('群聊在你的另一部手机上打开着，点「重连」在这里继续。')
    if (!connected) await connect()
    await fetchNewest(user, groupId)
    return true
  }
  const { data, error, isLoading, reload } = useLoaded(
    `chat-messages ${groupId}`,
    enter,
    '消息加载失败，请稍后再试。',
    // New ones come by themselves, and entering anew could take the chat away from the user's other phone.
    { answer: 'held' },
  )
  const isReady = data !== null
  const { busy, error: notReconnected, reconnect } = useReconnect(user)

  useEffect(
    () =>
      onNewMessages((list) => {
        const own = list.filter((raw) => fieldsOf(raw).conversationID === conversationIdOf(groupId))
        if (own.length > 0) takeIn(user, groupId, own)
      }),
    [user, groupId],
  )

  const fetchMissed = useCallback(() => void fetchNewest(user, groupId).catch(() => {}), [user, groupId])
  useEffect(() => (isReady ? onServiceReturn(fetchMissed) : undefined), [isReady, fetchMissed])

  // After a dead spot the service gives the page that it knew before, and hears only then of what was said meanwhile.
  const newest = messages.at(-1)
  const lastTime = useChatStore((state) => state.conversations[groupId]?.lastTime ?? 0)
  const isBehind = isReady && lastTime > (newest?.time ?? 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each later message is an occasion
  useEffect(() => {
    if (!isBehind) return
    const timer = setTimeout(fetchMissed, MESSAGE_FOLLOWS_MS)
    return () => clearTimeout(timer)
  }, [isBehind, lastTime, fetchMissed])

  const isInFront = useInFront()
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message is to be marked
  useEffect(() => {
    if (isReady && isInFront) void markGroupRead(groupId)
  }, [isReady, isInFront, newest?.id, groupId])

  const phase = isReady ? 'ready' : error ? 'error' : 'connecting'

  /** What keeps new messages away, and the way to bring them back. */
  function obstacle() {
    if (phase === 'connecting') return null
    if (connected) return isReady ? null : { text: `${error} 点这里重试`, onPress: reload }
    const text = busy ? '正在连接…' : `${notReconnected ?? '群聊断开了，收不到新消息'} · 点这里重连`
    return { text, onPress: reconnect }
  }

  const retry = { error, isLoading, reload }
  const takeBack = { title: '在另一部手机上', retryLabel: '重连', isLoading: busy, reload: reconnect }
  return {
    messages,
    phase,
    failure: isTakenOver ? { ...takeBack, error: notReconnected ?? error } : retry,
    obstacle: obstacle(),
  }
}
