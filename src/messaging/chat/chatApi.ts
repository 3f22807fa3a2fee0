/*
 * Asks the server about chat: the user's session, one group's detail, and changes to a group or
 * its creation. Answers pass through parsers before they are given on, and failures become errors
 * with words for the user. Changes go through `confirmed` together with a second function that
 * reads the present state, and gives a result only if the change can be seen there.
 */
import { AnswerError, apiRequest, readError } from '@/server/apiRequest'
import { confirmed, sentAgain } from '@/server/confirmed'
import { isNotFound } from '@/server/meaning'
import { fetchMobile } from '@/server/mobileApi'
import { fieldsOf, textOrNull } from '@/server/readers'
import {
  type ChatSession,
  EMPTY_CHAT_SESSION,
  type GroupDetail,
  parseChatSession,
  parseGroupDetail,
} from './chatRecords'

/** Without chat for this user the session is an empty one. */
export async function fetchChatSession(accessToken: string): Promise<ChatSession> {
  const { ok, status, json } = await apiRequest('/api/v1/mobile/chat/session', { token: accessToken })
  if (isNotFound({ status })) return EMPTY_CHAT_SESSION
  if (!ok) throw new AnswerError('消息加载失败，请稍后再试。', status)
  return parseChatSession(json)
}

/**
 * `path` goes into the address as it stands, so callers encode the id themselves and may add a
 * segment such as `/manage`.
 */
async function groupRequest(accessToken: string, path: string, body?: object): Promise<GroupDetail> {
  // A body makes the request a POST; without one neither key is set.
  const request = { token: accessToken, ...(body && { method: 'POST' as const, body }) }
  const answer = await apiRequest(`/api/v1/mobile/chat/groups/${path}`, request)
  if (!answer.ok) throw readError(answer, '操作没有成功，请稍后再试。')
  const group = parseGroupDetail(answer.json)
  if (!group) throw new Error('群信息加载失败，请稍后再试。')
  return group
}

export const fetchGroupDetail = (accessToken: string, imGroupId: string): Promise<GroupDetail> =>
  groupRequest(accessToken, encodeURIComponent(imGroupId))

/** "sync" brings the group's members in line with the event's list. */
export type GroupAction = 'announcement' | 'mute_all' | 'unmute_all' | 'sync'

/** `text` is the new announcement; an empty one takes the old one away. Gives the group as it is then. */
export function manageGroup(
  accessToken: string,
  imGroupId: string,
  action: GroupAction,
  text: string | null = null,
): Promise<GroupDetail> {
  const change = () => groupRequest(accessToken, `${encodeURIComponent(imGroupId)}/manage`, { action, text })
  // A sync has no value that could be looked up afterwards to tell whether it was done, so it is
  // simply repeatable and needs no check.
  if (action === 'sync') return sentAgain(change)
  return confirmed(change, async () => {
    const group = await fetchGroupDetail(accessToken, imGroupId)
    // For both mute actions the wanted state is whether the action is 'mute_all': after
    // 'unmute_all' that is false, so the group counts as done once `mutedAll` is false.
    const isDone = action === 'announcement' ? group.announcement === text : group.mutedAll === (action === 'mute_all')
    return isDone ? group : null
  })
}

interface CreatedGroup {
  imGroupId: string
  /** The server's words about the new group. */
  message: string | null
}

export const createEventGroup = (accessToken: string, eventId: string): Promise<CreatedGroup> =>
  confirmed<CreatedGroup>(
    () =>
      fetchMobile(`/chat/events/${encodeURIComponent(eventId)}/group`, {
        method: 'POST',
        token: accessToken,
        fallback: '建群没有成功，请稍后再试。',
        // The id is required, the message is not: an answer without a string id yields null.
        read: (json) => {
          const { im_group_id: imGroupId, message } = fieldsOf(json)
          return typeof imGroupId === 'string' ? { imGroupId, message: textOrNull(message) } : null
        },
      }),
    async () => {
      // The new group is recognised by its event, as its own id is not known without the answer.
      // The server's words are not known here either, hence the null message.
      const { groups } = await fetchChatSession(accessToken)
      const created = groups.find((group) => group.eventId === eventId)
      return created ? { imGroupId: created.imGroupId, message: null } : null
    },
  )
