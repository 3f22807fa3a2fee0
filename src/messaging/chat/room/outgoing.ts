import type { ChatMessage } from '../chatMessages'
import { lastArrived, toChatMessages } from '../chatMessages'
import { NOTHING_SENT, type Outgoing, useChatStore } from '../chatStore'
import { type Attempt, fetchMessagePage, type MessagePage } from '../service/chatService'

/** What the user sends to a group. */
export const outgoingOf = (groupId: string): Outgoing => useChatStore.getState().outgoing[groupId] ?? NOTHING_SENT

/** The input as it is without what has been sent; what was typed since stays. */
export const withoutSent = (typed: string, sent: string): string =>
  typed.startsWith(sent) ? typed.slice(sent.length) : typed

/** Whoever hears of it first: the answer, or a look at the group. */
export function noteArrival(groupId: string, attempt: Attempt): void {
  const { unsure } = outgoingOf(groupId)
  if (unsure?.attempt !== attempt) return
  const { drafts, setDraft, setOutgoing } = useChatStore.getState()
  setOutgoing(groupId, { unsure: null, error: null })
  setDraft(groupId, withoutSent(drafts[groupId] ?? '', unsure.typed))
}

const isOf = ({ message }: Attempt, { id, status }: ChatMessage): boolean => id === message?.ID && status === 'sent'

/** After a dead spot the service brings the user's own messages as well, with those that nobody answered. */
export function noteOwn(groupId: string, arrived: readonly ChatMessage[]): void {
  const attempt = outgoingOf(groupId).unsure?.attempt
  if (attempt && arrived.some((message) => isOf(attempt, message))) noteArrival(groupId, attempt)
}

const isUpTo = ({ id, seq }: ChatMessage, last: ChatMessage): boolean =>
  id === last.id || (seq !== null && last.seq !== null && seq <= last.seq)

/**
 * Looks whether what was sent without an answer has arrived, and gives it then. In a busy group it is far up by now, so
 * it is looked for from the newest page back to the last message that was there before it.
 */
export async function findUnsure(groupId: string, userId: string, newest: MessagePage): Promise<ChatMessage | null> {
  const { unsure } = outgoingOf(groupId)
  if (!unsure) return null
  const { attempt, after } = unsure
  for (let page = newest; ; page = await fetchMessagePage(groupId, page.before)) {
    const messages = toChatMessages(page.messages, userId)
    const found = messages.find((message) => isOf(attempt, message))
    if (found) {
      noteArrival(groupId, attempt)
      return found
    }
    if (page.before === null || (after && messages.some((message) => isUpTo(message, after)))) break
  }
  // Should it still be on its way, it will stand below these.
  const last = lastArrived(toChatMessages(newest.messages, userId))
  if (last && outgoingOf(groupId).unsure === unsure) {
    useChatStore.getState().setOutgoing(groupId, { unsure: { ...unsure, after: last } })
  }
  return null
}
