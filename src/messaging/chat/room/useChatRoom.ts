import { useCallback, useEffect, useRef, useState } from 'react'
import { fieldsOf } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { type ChatMessage, joinNewestPage, lastArrived, mergeMessages, toChatMessages } from '../chatMessages'
import { useChatStore } from '../chatStore'
import {
  conversationIdOf,
  fetchMessagePage,
  markGroupRead,
  onNewMessages,
  onServiceReturn,
} from '../service/chatService'
import { findUnsure, noteOwn } from './outgoing'
import { useInFront } from './useInFront'
import { useSending } from './useSending'

/** The list of groups tells of a new message a moment before it comes itself. */
const MESSAGE_FOLLOWS_MS = 1000

/** A group's messages, and the way to write one. For one user and one group; another one needs a page of its own. */
export function useChatRoom(user: SignedInUser, groupId: string) {
  const { userId } = user
  const [messages, setMessages] = useState<ChatMessage[]>([])
  const connected = useChatStore((state) => state.connected)
  const isTakenOver = useChatStore((state) => state.isTakenOver)
  const sending = useChatStore((state) => state.outgoing[groupId]?.isSending ?? false)
  const [wasSending] = useState(sending)

  const merge = useCallback(
    (list: unknown[]) => {
      const arrived = toChatMessages(list, userId)
      if (arrived.length > 0) setMessages((held) => mergeMessages(held, arrived))
      noteOwn(groupId, arrived)
    },
    [groupId, userId],
  )

  const fetchNewest = useCallback(async () => {
    const page = await fetchMessagePage(groupId)
    setMessages((held) => joinNewestPage(held, toChatMessages(page.messages, userId)))
    const found = await findUnsure(groupId, userId, page)
    // Above what is shown some may be missing.
    if (found) setMessages((held) => ((held[0]?.time ?? 0) <= found.time ? mergeMessages(held, [found]) : held))
  }, [groupId, userId])

  const enter = useCallback(async () => {
    await useChatStore.getState().load(user)
    const { connected, isTakenOver, connect } = useChatStore.getState()
    if (isTakenOver) throw new Error('群聊在你的另一部手机上打开着，点「重连」在这里继续。')
    if (!connected) await connect()
    await fetchNewest()
    return true
  }, [user, fetchNewest])

  const { data, error, isLoading, reload } = useLoaded(
    `chat-messages ${groupId} ${userId}`,
    enter,
    '消息加载失败，请稍后再试。',
    // New ones come by themselves, and entering anew could take the chat away from the user's other phone.
    { isKept: true },
  )
  const isReady = data !== null

  useEffect(() => {
    const stops = [
      onNewMessages((list) => merge(list.filter((raw) => fieldsOf(raw).conversationID === conversationIdOf(groupId)))),
      // What came meanwhile was told to nobody.
      onServiceReturn(() => void fetchNewest().catch(() => {})),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [groupId, merge, fetchNewest])

  // As well after a login that was made anew.
  const wasCutOff = useRef(false)
  useEffect(() => {
    if (isReady && connected && wasCutOff.current) void fetchNewest().catch(() => {})
    wasCutOff.current = isReady && !connected
  }, [isReady, connected, fetchNewest])

  // Sent from this group's page before the user left it: the service tells the sender nothing but the answer.
  useEffect(() => {
    if (wasSending && !sending && isReady) void fetchNewest().catch(() => {})
  }, [wasSending, sending, isReady, fetchNewest])

  const isInFront = useInFront()
  const newest = messages.at(-1)

  // After a dead spot the service gives the page that it knew before, and hears only then of what was said meanwhile.
  const lastTime = useChatStore((state) => state.conversations[groupId]?.lastTime ?? 0)
  const isBehind = isReady && lastTime > (newest?.time ?? 0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each later message is an occasion
  useEffect(() => {
    if (!isBehind) return
    const timer = setTimeout(() => void fetchNewest().catch(() => {}), MESSAGE_FOLLOWS_MS)
    return () => clearTimeout(timer)
  }, [isBehind, lastTime, fetchNewest])

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new message is to be marked
  useEffect(() => {
    if (isReady && isInFront) void markGroupRead(groupId)
  }, [isReady, isInFront, newest?.id, groupId])

  const send = useSending({ user, groupId, newest: lastArrived(messages), fetchNewest, show: (raw) => merge([raw]) })

  return {
    messages,
    phase: isReady ? ('ready' as const) : error ? ('error' as const) : ('connecting' as const),
    loadFailure: { error, isLoading, reload },
    isTakenOver,
    /** The service has let this phone go; new messages don't come until the login is made anew. */
    isCutOff: isReady && !connected,
    sending,
    send,
  }
}
