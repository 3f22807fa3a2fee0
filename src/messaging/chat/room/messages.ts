import { askAgain } from '@/server/answers'
import { errorText } from '@/server/apiRequest'
import { confirmed, whenMade } from '@/server/confirmed'
import type { SignedInUser } from '@/session/authSession'
import { hasSignedOut } from '@/session/signedInUser'
import { type ChatMessage, joinNewestPage, lastNumber, mergeMessages, toChatMessages } from '../chatMessages'
import { NOTHING_SENT, type Outgoing, type TextAttempt, useChatStore } from '../chatStore'
import { normalizeOutgoing } from '../chatTexts'
import { fetchMessagePage, sendTextMessage } from '../service/chatService'

// How messages get from a group's page to the chat service and back. `send` takes what stands in the input; `takeIn`
// gets what the service tells by itself; `fetchNewest` asks for what was missed. All messages stand in the chat's store.
// A text whose answer was lost stays in the input, as `unsure`, until its message is among those that come back.

const outgoingOf = (groupId: string): Outgoing => useChatStore.getState().outgoing[groupId] ?? NOTHING_SENT
const isUnsure = (groupId: string, attempt: TextAttempt): boolean => outgoingOf(groupId).unsure?.attempt === attempt

/** To be asked after each wait: one user's messages must neither come in nor leave in the name of the next. */
const isOver = ({ userId }: SignedInUser): boolean => hasSignedOut(userId) || useChatStore.getState().userId !== userId

/** Adds what the service has brought to the group's messages, and gives it as the app's own records. */
export function takeIn(user: SignedInUser, groupId: string, list: unknown[], join = mergeMessages): ChatMessage[] {
  if (isOver(user)) return []
  const arrived = toChatMessages(list, user.userId)
  const { messages } = useChatStore.getState()
  useChatStore.setState({ messages: { ...messages, [groupId]: join(messages[groupId] ?? [], arrived) } })

  const { unsure } = outgoingOf(groupId)
  if (unsure && arrived.some(({ id, status }) => id === unsure.attempt.message?.ID && status === 'sent')) {
    const { drafts, setDraft, setOutgoing } = useChatStore.getState()
    setOutgoing(groupId, { unsure: null, error: null })
    setDraft(groupId, withoutSent(drafts[groupId] ?? '', unsure.typed))
  }
  return arrived
}

/** The input without the text that was sent; what was typed since stays. */
const withoutSent = (typed: string, sent: string): string => (typed.startsWith(sent) ? typed.slice(sent.length) : typed)

/** Also finds the message that was sent without an answer, if it has arrived. */
export async function fetchNewest(user: SignedInUser, groupId: string): Promise<void> {
  let page = await fetchMessagePage(groupId)
  let messages = takeIn(user, groupId, page.messages, joinNewestPage)
  const attempt = outgoingOf(groupId).unsure?.attempt
  if (!attempt) return
  const newest = lastNumber(messages)
  // In a busy group that message is far up by now, though below the last one that was there before it.
  while (
    isUnsure(groupId, attempt) &&
    page.before !== null &&
    messages.every(({ seq }) => !seq || seq > attempt.after)
  ) {
    page = await fetchMessagePage(groupId, page.before)
    messages = takeIn(user, groupId, page.messages)
  }
  // Should it still be on its way, it will stand below these.
  attempt.after = newest
}

/** Sends what stands in a group's input, once, however often its answer is lost. */
export async function send(user: SignedInUser, groupId: string): Promise<void> {
  const typed = useChatStore.getState().drafts[groupId] ?? ''
  if (outgoingOf(groupId).isSending) return
  const note = (changes: Partial<Outgoing>) => {
    if (!isOver(user)) useChatStore.getState().setOutgoing(groupId, changes)
  }
  note({ isSending: true, error: null })
  try {
    await deliver(user, groupId, typed)
  } catch (failure) {
    const reason = errorText(failure, '')
    note({ error: reason ? `没发出去：${reason}` : '没发出去，请稍后再试。' })
    // The group may have been silenced, or the user put out of it.
    void askAgain()
    // Until the service answers, it is asked for the message; `takeIn` clears the input once that is there.
    whenMade(failure, () => {})
  } finally {
    note({ isSending: false })
  }
}

/** A text whose answer was lost is looked for first. If it isn't there it goes again as the same message. */
async function deliver(user: SignedInUser, groupId: string, typed: string): Promise<void> {
  const { connected, takeBack, setOutgoing } = useChatStore.getState()
  const { unsure: lost } = outgoingOf(groupId)
  if (!connected) await takeBack(user)
  if (lost) await fetchNewest(user, groupId)
  if (isOver(user)) return
  const { unsure } = outgoingOf(groupId)
  // The text that has arrived after all may be the beginning of what stands in the input by now.
  const rest = lost && !unsure ? withoutSent(typed, lost.typed) : typed
  const { text } = normalizeOutgoing(rest)
  if (text === undefined) return
  const after = lastNumber(useChatStore.getState().messages[groupId] ?? [])
  const attempt = unsure?.attempt.text === text ? unsure.attempt : { text, after }
  setOutgoing(groupId, { unsure: { typed: rest, attempt } })

  const sendOff = async () => void takeIn(user, groupId, [await sendTextMessage(groupId, text, attempt)])
  await confirmed(sendOff, async () => {
    if (isUnsure(groupId, attempt)) await fetchNewest(user, groupId)
    return isUnsure(groupId, attempt) ? null : undefined
  })
}
