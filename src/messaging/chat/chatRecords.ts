import { type Fields, fieldsOf, listOf, numberOrNull, oneOf, plainText, recordsOf, textOrNull } from '@/server/readers'

// The user's groups as the app's server tells of them. The messages themselves come from the chat service.

const DEFAULT_ANNOUNCEMENT_MAX = 45
const DEFAULT_GROUP_NAME = '活动群'

const parseGroup = (raw: Fields) => ({
  imGroupId: plainText(raw.im_group_id),
  kind: textOrNull(raw.kind) ?? 'race_event',
  kindLabel: textOrNull(raw.kind_label) ?? DEFAULT_GROUP_NAME,
  name: textOrNull(raw.name) ?? DEFAULT_GROUP_NAME,
  bizType: textOrNull(raw.biz_type) ?? 'race_event',
  eventId: textOrNull(raw.event_id),
  eventStatus: textOrNull(raw.event_status),
  /** The event is archived: its group can be read, nobody can write. */
  readonly: raw.readonly === true,
  memberCount: numberOrNull(raw.member_count) ?? 0,
  /** "owner" is the group's administrator. */
  myRole: textOrNull(raw.my_role) ?? 'member',
})
export type ChatGroup = ReturnType<typeof parseGroup>

const parseCreatable = (raw: Fields) => ({
  eventId: plainText(raw.event_id),
  name: textOrNull(raw.name) ?? '活动',
  /** How many people would join. */
  memberCount: numberOrNull(raw.member_count) ?? 0,
})
export type CreatableEvent = ReturnType<typeof parseCreatable>

/** The entries of a list that have their id. */
const keyed = (list: unknown, key: string) => recordsOf(list).filter((raw) => typeof raw[key] === 'string')

export function parseChatSession(json: unknown) {
  const body = fieldsOf(json)
  const sdkAppId = numberOrNull(body.sdk_app_id)
  const userId = textOrNull(body.user_id)
  const userSig = textOrNull(body.user_sig)
  return {
    enabled: body.enabled === true && sdkAppId !== null && userId !== null && userSig !== null,
    /** Why there is no chat, in the server's words. */
    message: textOrNull(body.message),
    sdkAppId,
    userId,
    userSig,
    expiresAt: textOrNull(body.expires_at),
    groups: keyed(body.groups, 'im_group_id').map(parseGroup),
    /** Events that the user leads and that have no group yet. */
    creatable: keyed(body.creatable, 'event_id').map(parseCreatable),
  }
}
/** The way into the chat service, with the groups that the user belongs to. */
export type ChatSession = ReturnType<typeof parseChatSession>

export const EMPTY_CHAT_SESSION: ChatSession = parseChatSession(null)

const parseMember = (raw: Fields) => ({
  userId: plainText(raw.user_id),
  nickname: textOrNull(raw.nickname) ?? 'Ranvik用户',
  /** As the server sent it, for `parseAvatarView`. */
  avatar: raw.avatar ?? null,
  role: oneOf(raw.role, ['owner', 'staff'], 'member' as const),
  roleLabel: textOrNull(raw.role_label) ?? '参与者',
  /** The task of a member of the crew, who drives a work vehicle. */
  serviceRole: textOrNull(raw.service_role),
  joined: raw.joined === true,
})
export type GroupMember = ReturnType<typeof parseMember>

/** Null when the answer is no group. */
export function parseGroupDetail(body: unknown) {
  const raw = fieldsOf(body)
  const imGroupId = textOrNull(raw.im_group_id)
  if (imGroupId === null) return null
  return {
    imGroupId,
    name: textOrNull(raw.name) ?? DEFAULT_GROUP_NAME,
    kindLabel: textOrNull(raw.kind_label) ?? DEFAULT_GROUP_NAME,
    eventId: textOrNull(raw.event_id),
    readonly: raw.readonly === true,
    announcement: plainText(raw.announcement),
    mutedAll: raw.muted_all === true,
    myRole: textOrNull(raw.my_role) ?? 'member',
    canManage: raw.can_manage === true,
    memberCount: numberOrNull(raw.member_count) ?? listOf(raw.members).length,
    joinedCount: numberOrNull(raw.joined_count) ?? 0,
    members: keyed(raw.members, 'user_id').map(parseMember),
    /** In code points. */
    announcementMax: numberOrNull(raw.announcement_max) ?? DEFAULT_ANNOUNCEMENT_MAX,
  }
}
export type GroupDetail = NonNullable<ReturnType<typeof parseGroupDetail>>

/** Credentials that end this soon are renewed before they are used. */
const RENEWAL_MARGIN_MS = 600_000

export function sessionExpired({ expiresAt }: ChatSession, now: number): boolean {
  const end = expiresAt === null ? Number.NaN : Date.parse(expiresAt)
  return Number.isNaN(end) || end - now < RENEWAL_MARGIN_MS
}

/** Those who run the event, and those who take part. */
export const splitMembers = (members: readonly GroupMember[]) => ({
  crew: members.filter(({ role }) => role !== 'member'),
  participants: members.filter(({ role }) => role === 'member'),
})
