import {
  type Fields,
  fieldsOf,
  isFields,
  listOf,
  numberOrNull,
  oneOf,
  plainText,
  recordsOf,
  textOrNull,
} from '@/server/readers'

// The user's groups as the app's server tells of them. The messages themselves come from the chat service.

/** The way into the chat service, with the groups that the user belongs to. */
export interface ChatSession {
  enabled: boolean
  /** Why there is no chat, in the server's words. */
  message: string | null
  sdkAppId: number | null
  userId: string | null
  userSig: string | null
  expiresAt: string | null
  groups: ChatGroup[]
  /** Events that the user leads and that have no group yet. */
  creatable: CreatableEvent[]
}

export interface ChatGroup {
  imGroupId: string
  kind: string
  kindLabel: string
  name: string
  bizType: string
  eventId: string | null
  eventStatus: string | null
  /** The event is archived: its group can be read, nobody can write. */
  readonly: boolean
  memberCount: number
  /** "owner" is the group's administrator. */
  myRole: string
}

export interface CreatableEvent {
  eventId: string
  name: string
  /** How many people would join. */
  memberCount: number
}

type MemberRole = 'owner' | 'staff' | 'member'

export interface GroupMember {
  userId: string
  nickname: string
  /** As the server sent it, for `parseAvatarView`. */
  avatar: unknown
  role: MemberRole
  roleLabel: string
  /** The task of a member of the crew, who drives a work vehicle. */
  serviceRole: string | null
  joined: boolean
}

export interface GroupDetail {
  imGroupId: string
  name: string
  kindLabel: string
  eventId: string | null
  readonly: boolean
  announcement: string
  mutedAll: boolean
  myRole: string
  canManage: boolean
  memberCount: number
  joinedCount: number
  members: GroupMember[]
  /** In code points. */
  announcementMax: number
}

export const EMPTY_CHAT_SESSION: ChatSession = {
  enabled: false,
  message: null,
  sdkAppId: null,
  userId: null,
  userSig: null,
  expiresAt: null,
  groups: [],
  creatable: [],
}

const DEFAULT_ANNOUNCEMENT_MAX = 45
const DEFAULT_GROUP_NAME = '活动群'

const parseGroup = (raw: Fields): ChatGroup => ({
  imGroupId: plainText(raw.im_group_id),
  kind: textOrNull(raw.kind) ?? 'race_event',
  kindLabel: textOrNull(raw.kind_label) ?? DEFAULT_GROUP_NAME,
  name: textOrNull(raw.name) ?? DEFAULT_GROUP_NAME,
  bizType: textOrNull(raw.biz_type) ?? 'race_event',
  eventId: textOrNull(raw.event_id),
  eventStatus: textOrNull(raw.event_status),
  readonly: raw.readonly === true,
  memberCount: numberOrNull(raw.member_count) ?? 0,
  myRole: textOrNull(raw.my_role) ?? 'member',
})

const parseCreatable = (raw: Fields): CreatableEvent => ({
  eventId: plainText(raw.event_id),
  name: textOrNull(raw.name) ?? '活动',
  memberCount: numberOrNull(raw.member_count) ?? 0,
})

/** The entries of a list that have their id. */
const keyed = (list: unknown, key: string) => recordsOf(list).filter((raw) => typeof raw[key] === 'string')

export function parseChatSession(body: unknown): ChatSession {
  if (!isFields(body)) return EMPTY_CHAT_SESSION
  const sdkAppId = numberOrNull(body.sdk_app_id)
  const userId = textOrNull(body.user_id)
  const userSig = textOrNull(body.user_sig)
  return {
    enabled: body.enabled === true && sdkAppId !== null && userId !== null && userSig !== null,
    message: textOrNull(body.message),
    sdkAppId,
    userId,
    userSig,
    expiresAt: textOrNull(body.expires_at),
    groups: keyed(body.groups, 'im_group_id').map(parseGroup),
    creatable: keyed(body.creatable, 'event_id').map(parseCreatable),
  }
}

const parseMember = (raw: Fields): GroupMember => ({
  userId: plainText(raw.user_id),
  nickname: textOrNull(raw.nickname) ?? 'Ranvik用户',
  avatar: raw.avatar ?? null,
  role: oneOf(raw.role, ['owner', 'staff'], 'member'),
  roleLabel: textOrNull(raw.role_label) ?? '参与者',
  serviceRole: textOrNull(raw.service_role),
  joined: raw.joined === true,
})

/** Null when the answer is no group. */
export function parseGroupDetail(body: unknown): GroupDetail | null {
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
    announcementMax: numberOrNull(raw.announcement_max) ?? DEFAULT_ANNOUNCEMENT_MAX,
  }
}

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
