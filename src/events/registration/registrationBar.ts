import { clockText, type TimeText, timeOf } from '@/ui/texts/localTime'
import { shortDate } from '../eventFormats'
import type { Registration } from './registration'

export type RegistrationKind = 'race' | 'explore'

/** One line about how the user stands to an event, and the one thing that they can do about it. */
export interface RegistrationBarModel {
  title: string
  body: string | null
  action: 'none' | 'demo_join' | 'login' | 'trip' | 'cancel' | 'register' | 'invite'
  /** Null without a button. */
  label: string | null
  disabled: boolean
}

interface Situation {
  now: number
  kind: RegistrationKind
  /** A demonstration event is joined with one tap. */
  demo?: boolean
}

const DAY_MS = 86_400_000
const ANY_TIME = '随时出发'

function daysLeft({ registrationEndTime, participantLimit }: Registration, now: number): string {
  const closes = timeOf(registrationEndTime)
  const time = closes === null ? '报名中' : `报名还剩 ${Math.max(1, Math.ceil((closes - now) / DAY_MS))} 天`
  return participantLimit ? `${time} · 限 ${participantLimit} 人` : time
}

function dayAndClock(time: TimeText): string {
  const ms = timeOf(time)
  if (ms === null) return ''
  return `${shortDate(time)} ${clockText(ms)}`
}

const line = (title: string, body: string | null = null): RegistrationBarModel => ({
  title,
  body,
  action: 'none',
  label: null,
  disabled: false,
})

/** Null without a registration, and for states that this version doesn't know. */
export function registrationBar(
  registration: Registration | null,
  { now, kind, demo = false }: Situation,
): RegistrationBarModel | null {
  if (!registration) return null
  const { state, taken, registrationStartTime, registrationEndTime, participantLimit, submittedAt } = registration
  const needsApproval = registration.approvalRequired ? '报名后由组织方审核' : null
  const isAlwaysOpen = kind === 'explore' && !registrationStartTime && !registrationEndTime

  if (demo && state === 'open') {
    const joined = taken > 0 ? ` · 已加入 ${taken} 人` : ''
    return { ...line(ANY_TIME, `不用填报名信息${joined}`), action: 'demo_join', label: '加入活动' }
  }
  if (demo && state === 'login_required') {
    return { ...line(ANY_TIME, '登录后一键加入'), action: 'login', label: '登录 / 注册' }
  }
  switch (state) {
    case 'ended':
      return line('活动已结束')
    case 'joined':
      return kind === 'race'
        ? { ...line('你已加入', '赛段、成绩都在赛事主页'), action: 'trip', label: '查看行程' }
        : line('你已加入', '点上面的路线出发')
    case 'pending': {
      const submitted = shortDate(submittedAt)
      return { ...line('已报名 · 等待审核', submitted && `${submitted} 提交`), action: 'cancel', label: '取消报名' }
    }
    case 'rejected':
      return line('报名未通过', '可以联系组织方了解原因')
    case 'not_open':
      return {
        ...line(`${dayAndClock(registrationStartTime)} 开始报名`, needsApproval),
        label: '未开始',
        disabled: true,
      }
    case 'closed': {
      const closed = shortDate(registrationEndTime)
      return line('报名已截止', closed && `${closed}截止`)
    }
    case 'full':
      return line('名额已满', participantLimit ? `限 ${participantLimit} 人` : null)
    case 'login_required':
      return {
        ...line(isAlwaysOpen ? ANY_TIME : daysLeft(registration, now), '登录后报名'),
        action: 'login',
        label: '登录 / 注册',
      }
    case 'invite_required':
      return { ...line(daysLeft(registration, now), needsApproval), action: 'invite', label: '输入邀请码报名' }
    case 'open':
      return isAlwaysOpen
        ? {
            ...line(ANY_TIME, needsApproval ?? '直接加入'),
            action: 'register',
            label: needsApproval ? '报名' : '参加',
          }
        : {
            ...line(daysLeft(registration, now), needsApproval ?? (taken > 0 ? `已报 ${taken} 人` : null)),
            action: 'register',
            label: '报名',
          }
    default:
      return null
  }
}
