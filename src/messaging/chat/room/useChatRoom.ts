import { useCallback, useEffect, useRef, useState } from 'react'
import { errorText, NetworkRequestError } from '@/server/apiRequest'
import { whenKnown } from '@/server/confirmed'
import { fieldsOf } from '@/server/readers'
import type { SignedInUser } from '@/session/authSession'
import { useLoaded } from '@/ui/loading/useLoaded'
import { type ChatMessage, joinNewestPage, mergeMessages, toChatMessage } from '../chatMessages'
import { NOTHING_SENT, useChatStore } from '../chatStore'
import { normalizeOutgoing } from '../chatTexts'
import {
  conversationIdOf,
  fetchRecentMessages,
  markGroupRead,
  onNewMessages,
  onServiceReturn,
  sendTextMessage,
} from '../service/chatService'
import { useInFront } from './useInFront'

/** A group's messages, and the way to write one. For one user and one group; another one needs a page of its own. */
export function useChatRoom({ userId, accessToken }: SignedInUser, groupId: string, onRefusal: () => void) {
  const [messages, setMessages] = useState<ChatMessage[]>([])
  const [sendError, setSendError] = useState<string | null>(null)
  const draft = useChatStore((state) => state.drafts[groupId] ?? '')
  const connected = useChatStore((state) => state.connected)
  const sending = useChatStore((state) => outgoingOf(state, groupId).isSending)
  const [wasSending] = useState(sending)

  const recordsOf = useCallback(
    (list: unknown[]) => list.map((raw) => toChatMessage(raw, userId)).filter((message) => message !== null),
    [userId],
  )

  const settleUnsure = useCallback(
    (page: ChatMessage[]) => {
      const lost = outgoingOf(useChatStore.getState(), groupId).unsure
      const arrived = page.some(
        ({ id, mine, status, text }) => mine && status === 'sent' && text === lost?.text && !lost.known.has(id),
      )
      if (!lost || !arrived) return
      useChatStore.getState().setOutgoing(groupId, { unsure: null })
      takeFromDraft(groupId, lost.typed)
      setSendError(null)
    },
    [groupId],
  )

  const fetchNewest = useCallback(async () => {
    const page = recordsOf(await fetchRecentMessages(groupId))
    setMessages((held) => joinNewestPage(held, page))
    settleUnsure(page)
  }, [groupId, recordsOf, settleUnsure])

  const enter = useCallback(async () => {
    const { load, connect } = useChatStore.getState()
    await load({ userId, accessToken })
    if (!useChatStore.getState().connected) await connect()
    await fetchNewest()
    return true
  }, [userId, accessToken, fetchNewest])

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
      onNewMessages((list) => {
        const ours = list.filter((raw) => fieldsOf(raw).conversationID === conversationIdOf(groupId))
        const arrived = recordsOf(ours)
        if (arrived.length > 0) setMessages((held) => mergeMessages(held, arrived))
      }),
      // What came meanwhile was told to nobody.
      onServiceReturn(() => void fetchNewest().catch(() => {})),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [groupId, recordsOf, fetchNewest])

  // Sent from this group's page before the user left it: the service tells the sender nothing but the answer.
  useEffect(() => {
    if (wasSending && !sending && isReady) void fetchNewest().catch(() => {})
  }, [wasSending, sending, isReady, fetchNewest])

  const isInFront = useInFront()
  const newest = messages.at(-1)?.id
  useEffect(() => {
    if (isReady && isInFront && newest) void markGroupRead(groupId)
  }, [isReady, isInFront, newest, groupId])

  const stopLooking = useRef(() => {})
  useEffect(() => () => stopLooking.current(), [])

  async function send() {
    const { setOutgoing } = useChatStore.getState()
    const unsure = () => outgoingOf(useChatStore.getState(), groupId).unsure
    const isMine = () => useChatStore.getState().userId === userId
    const typed = draft
    const { text, error: refusal } = normalizeOutgoing(typed)
    if (sending || text === undefined) {
      if (refusal) setSendError(refusal)
      return
    }
    stopLooking.current()
    setOutgoing(groupId, { isSending: true })
    setSendError(null)
    let isOut = false
    try {
      const wasUnsure = unsure() !== null
      if (!useChatStore.getState().connected) await enter()
      else if (wasUnsure) await fetchNewest()
      const hasArrived = wasUnsure && unsure() === null
      if (hasArrived && useChatStore.getState().drafts[groupId] !== typed) return
      setOutgoing(groupId, { unsure: { typed, text, known: new Set(messages.map(({ id }) => id)) } })
      isOut = true
      const sent = recordsOf([await sendTextMessage(groupId, text)])
      if (!isMine()) return
      setOutgoing(groupId, { unsure: null })
      setMessages((held) => mergeMessages(held, sent))
      takeFromDraft(groupId, typed)
    } catch (failure) {
      // It may have arrived all the same, which the newest messages tell.
      const look = () =>
        fetchNewest().then(
          () => null,
          () => Promise.reject(new NetworkRequestError()),
        )
      const hasLooked =
        !isOut ||
        (await look().then(
          () => true,
          () => false,
        ))
      if (isOut && unsure() === null) return
      onRefusal()
      const reason = errorText(failure, '')
      setSendError(reason ? `没发出去：${reason}` : '没发出去，请稍后再试。')
      if (!hasLooked) stopLooking.current = whenKnown(look, () => {})
    } finally {
      if (isMine()) setOutgoing(groupId, { isSending: false })
    }
  }

  return {
    messages,
    phase: isReady ? ('ready' as const) : error ? ('error' as const) : ('connecting' as const),
    loadFailure: { error, isLoading, reload },
    /** The service has let this phone go; new messages don't come until the user asks for them. */
    isCutOff: isReady && !connected,
    draft,
    setDraft: (text: string) => useChatStore.getState().setDraft(groupId, text),
    sending,
    sendError,
    send,
  }
}

const outgoingOf = ({ outgoing }: ReturnType<typeof useChatStore.getState>, groupId: string) =>
  outgoing[groupId] ?? NOTHING_SENT

/** What was typed while the message was on its way stays. */
function takeFromDraft(groupId: string, sent: string): void {
  const { drafts, setDraft } = useChatStore.getState()
  const typed = drafts[groupId] ?? ''
  if (typed.startsWith(sent)) setDraft(groupId, typed.slice(sent.length))
}
