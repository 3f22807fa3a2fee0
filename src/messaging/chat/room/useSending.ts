import { useEffect, useRef } from 'react'
import { askAgain } from '@/server/answers'
import { errorText, NetworkRequestError } from '@/server/apiRequest'
import { whenKnown } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { hasSignedOut } from '@/session/signedInUser'
import type { ChatMessage } from '../chatMessages'
import { useChatStore } from '../chatStore'
import { normalizeOutgoing } from '../chatTexts'
import { type Attempt, sendTextMessage } from '../service/chatService'
import { noteArrival, outgoingOf, withoutSent } from './outgoing'

interface Room {
  user: SignedInUser
  groupId: string
  /** The newest message that is shown and has arrived. */
  newest?: ChatMessage
  /** Shows the newest messages; what was sent without an answer is settled then. */
  fetchNewest: () => Promise<void>
  show: (raw: unknown) => void
}

/** Sends what stands in a group's input, once, however often its answer is lost. */
export function useSending({ user, groupId, newest, fetchNewest, show }: Room): () => Promise<void> {
  const stopLooking = useRef(() => {})
  useEffect(() => () => stopLooking.current(), [])

  return async function send() {
    const { userId } = user
    const { drafts, connected, setOutgoing, takeBack } = useChatStore.getState()
    const typed = drafts[groupId] ?? ''
    const { isSending, unsure: lost } = outgoingOf(groupId)
    if (isSending || normalizeOutgoing(typed).text === undefined) return
    // Another user's message must not leave in the name of the next.
    const isOver = () => hasSignedOut(userId) || useChatStore.getState().userId !== userId
    stopLooking.current()
    setOutgoing(groupId, { isSending: true, error: null })
    let attempt: Attempt = {}
    try {
      if (!connected) await takeBack(user)
      if (lost) await fetchNewest()
      if (isOver()) return
      const { unsure } = outgoingOf(groupId)
      // What has arrived meanwhile may be the beginning of what stands in the input by now.
      const rest = lost && !unsure ? withoutSent(typed, lost.typed) : typed
      const { text } = normalizeOutgoing(rest)
      if (text === undefined) return
      if (unsure?.text === text) attempt = unsure.attempt
      setOutgoing(groupId, { unsure: { after: newest, ...unsure, typed: rest, text, attempt } })
      const sent = await sendTextMessage(groupId, text, attempt)
      if (isOver()) return
      noteArrival(groupId, attempt)
      show(sent)
    } catch (failure) {
      if (isOver()) return
      // It may have arrived all the same.
      const look = () => fetchNewest().then(() => null)
      const hasLooked = await look().then(
        () => true,
        () => false,
      )
      if (isOver() || (attempt.message && !outgoingOf(groupId).unsure)) return
      const reason = errorText(failure, '')
      setOutgoing(groupId, { error: reason ? `没发出去：${reason}` : '没发出去，请稍后再试。' })
      // The group may have been silenced, or the user put out of it.
      void askAgain()
      if (!hasLooked) {
        stopLooking.current = whenKnown(
          () => look().catch(() => Promise.reject(new NetworkRequestError())),
          () => {},
        )
      }
    } finally {
      if (!isOver()) setOutgoing(groupId, { isSending: false })
    }
  }
}
