/*
 * Turns codes for statuses, roles and types into labels and tones, and tells from a status whether
 * an event or a stage may be run. The lookups go through `ofTable` and have a fallback behind
 * `??`, so an unknown code still gives something to show. Participants get wording of their own:
 * apart from cancelled, archived and draft events, theirs follows the home group instead of the
 * code.
 */
import { ofTable } from '@/server/readers'
import { type HomeContext, type HomeEvent, homeGroupOf } from './eventGroups'

// What the server's codes for events, stages and members are called on screen.

/** The colours of a status tag. */
export type StatusTone = 'success' | 'warning' | 'danger' | 'muted' | 'accent'

export interface StatusView {
  label: string
  tone: StatusTone
}

/**
 * An open string, so the compiler doesn't notice a misspelt code; it simply ends in a fallback.
 */
type Code = string | null | undefined

const STATUS_LABELS: Record<string, string> = {
  draft: '草稿',
  registration_open: '报名中',
  published: '已发布',
  in_progress: '进行中',
  ongoing: '进行中',
  finished: '已结束',
  cancelled: '已取消',
  archived: '已归档',
}

/**
 * `registration_open` has a label but no tone here, so `getEventStatusTone` gives it `accent`.
 */
const STATUS_TONES: Record<string, StatusTone> = {
  published: 'success',
  in_progress: 'warning',
  ongoing: 'warning',
  cancelled: 'danger',
  draft: 'muted',
  finished: 'muted',
  archived: 'muted',
}

const EVENT_TYPES: Record<string, string> = {
  club: '俱乐部活动',
  roadbook_challenge: '路书挑战',
  training: '训练活动',
  cycling: '骑行活动',
  rally: '拉力活动',
}

const MEMBER_ROLES: Record<string, string> = {
  owner: '活动负责人',
  viewer: '活动观察员',
  participant: '参与者',
  platform_admin: '平台管理员',
  operator: '平台运营',
  user: '参与者',
}

const MEMBER_STATUSES: Record<string, string> = {
  active: '已加入',
  invited: '已邀请',
  pending: '待审核',
  removed: '已移除',
}

/** How far the user has come with a stage. */
export const MY_STAGE_STATUS_LABELS = {
  not_started: '未开始',
  running: '执行中',
  pending_upload: '待补传',
  completed: '已完成',
  rerun: '安排重跑',
}

/**
 * An unknown code is shown as it came. `||` rather than `??` makes an empty text read as undecided
 * too, instead of leaving the label blank.
 */
export const formatEventStatus = (status: Code): string => ofTable(STATUS_LABELS, status) ?? (status || '状态待定')
/** @public */
export const formatStageStatus = formatEventStatus
export const formatPublicEventStatus = formatEventStatus
export const getEventStatusTone = (status: Code): StatusTone => ofTable(STATUS_TONES, status) ?? 'accent'
/**
 * Unlike a status, an unknown type is not shown raw but gets a general word, as an unknown role
 * does.
 */
export const formatPublicEventType = (type: Code): string => ofTable(EVENT_TYPES, type) ?? '公开活动'
export const formatMemberRole = (role: Code): string => ofTable(MEMBER_ROLES, role) ?? '成员'
export const formatMemberStatus = (status: Code): string => ofTable(MEMBER_STATUSES, status) ?? (status || '状态待定')

/** @public */
export const isEventArchived = (status: Code): boolean => status === 'archived'

/** Whether the event's stages can't be run. */
export const isEventExecutionBlocked = (status: Code): boolean => status === 'draft' || status === 'cancelled'

/** Why none of the event's stages can be run; null when they can. */
export const eventBlockedReason = (status: Code): string | null =>
  isEventExecutionBlocked(status) ? (status === 'cancelled' ? '活动已取消' : '活动未发布') : null

/**
 * Only finished and cancelled stages are blocked. A draft or unknown status gives null here; that
 * an event is still a draft is told by `eventBlockedReason`.
 */
export function stageStartBlockedReason(status: Code): string | null {
  if (status === 'finished') return '赛段已结束，不能再开赛'
  return status === 'cancelled' ? '赛段已取消' : null
}

/** @public */
export const isStageStartBlocked = (status: Code): boolean => stageStartBlockedReason(status) !== null

/** An event as its participants see it: what counts is whether it has begun, not where its organiser stands. */
export function participantEventStatus(event: HomeEvent, context: HomeContext): StatusView {
  // These three are settled by the status alone, before the group is asked for.
  if (event.status === 'cancelled') return { label: '已取消', tone: 'danger' }
  if (event.status === 'archived') return { label: '已归档', tone: 'muted' }
  if (event.status === 'draft') return { label: '未发布', tone: 'muted' }
  const group = homeGroupOf(event, context)
  if (group === 'ongoing') return { label: '进行中', tone: 'warning' }
  // Any group other than ongoing and ended reads as not started.
  return group === 'ended' ? { label: '已结束', tone: 'muted' } : { label: '未开始', tone: 'accent' }
}

const STAGES_FOR_PARTICIPANTS: Record<string, StatusView> = {
  in_progress: { label: '进行中', tone: 'warning' },
  ongoing: { label: '进行中', tone: 'warning' },
  finished: { label: '已结束', tone: 'muted' },
  cancelled: { label: '已取消', tone: 'danger' },
  draft: { label: '未发布', tone: 'muted' },
}

/**
 * Everything outside the table counts as open, so `published`, `registration_open`, an unknown
 * code and a missing one all look the same to participants.
 */
export const participantStageStatus = (status: Code): StatusView =>
  ofTable(STAGES_FOR_PARTICIPANTS, status) ?? { label: '已开放', tone: 'success' }
