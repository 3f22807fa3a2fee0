/*
 * Turns the state of a registration into a title, an optional second line and one action at most.
 * The state is looked up in a table of small functions, for a demonstration event first in its own
 * table and then in the general one, and the function found there gets the registration and the
 * situation. Days are counted from the `now` that the caller hands in, not from a clock read here.
 */
import { ofTable } from '@/server/readers'
import { clockText, type TimeText, timeOf } from '@/ui/texts/localTime'
import { shortDate } from '../eventFormats'
import type { Registration, RegistrationKind } from './registration'

interface Situation {
  /**
   * In milliseconds, on the scale of what `timeOf` returns, because `daysLeft` subtracts one from
   * the other.
   */
  now: number
  kind: RegistrationKind
  /** A demonstration event is joined with one tap. */
  demo?: boolean
}

const DAY_MS = 86_400_000
const ANY_TIME = '随时出发'
const SIGN_IN = '登录 / 注册'

/**
 * Part of a day counts as a whole one: 30 hours before the end are 1.25 days and show as 2. At
 * least 1 is shown, also when `now` has passed the end while the state still lets people in.
 * Without an end there is no count, and a limit of 0 or none adds nothing.
 */
function daysLeft({ registrationEndTime, participantLimit }: Registration, now: number): string {
  const closes = timeOf(registrationEndTime)
  const time = closes === null ? '报名中' : `报名还剩 ${Math.max(1, Math.ceil((closes - now) / DAY_MS))} 天`
  return participantLimit ? `${time} · 限 ${participantLimit} 人` : time
}

function dayAndClock(time: TimeText): string {
  const ms = timeOf(time)
  return ms === null ? '' : `${shortDate(time)} ${clockText(ms)}`
}

const approvalHint = ({ approvalRequired }: Registration) => (approvalRequired ? '报名后由组织方审核' : null)

/** Some activities have no time of registration. */
const isAlwaysOpen = ({ registrationStartTime, registrationEndTime }: Registration, { kind }: Situation) =>
  kind === 'explore' && !registrationStartTime && !registrationEndTime

/**
 * How the user stands to an event, in one line, and the one thing that they can do about it. Without a label there is no
 * button.
 */
const bar = (
  title: string,
  body: string | null = null,
  action: 'none' | 'demo_join' | 'login' | 'trip' | 'cancel' | 'register' | 'invite' = 'none',
  label: string | null = null,
) => ({ title, body, action, label, disabled: false })

export type RegistrationBarModel = ReturnType<typeof bar>

type Bars = Record<string, (registration: Registration, situation: Situation) => RegistrationBarModel>

/**
 * Holds just the states that read differently in a demonstration; for the others the lookup falls
 * through to `BARS`.
 */
const DEMO_BARS: Bars = {
  open: ({ taken }) =>
    bar(ANY_TIME, `不用填报名信息${taken > 0 ? ` · 已加入 ${taken} 人` : ''}`, 'demo_join', '加入活动'),
  login_required: () => bar(ANY_TIME, '登录后一键加入', 'login', SIGN_IN),
}

/** By the registration's state. */
const BARS: Bars = {
  ended: () => bar('活动已结束'),
  joined: (_, { kind }) =>
    kind === 'race'
      ? bar('你已加入', '赛段、成绩都在赛事主页', 'trip', '查看行程')
      : bar('你已加入', '点上面的路线出发'),
  pending({ submittedAt }) {
    const submitted = shortDate(submittedAt)
    return bar('已报名 · 等待审核', submitted && `${submitted} 提交`, 'cancel', '取消报名')
  },
  rejected: () => bar('报名未通过', '可以联系组织方了解原因'),
  // `bar` sets `disabled` to false, so the true has to come after the spread. The label keeps the
  // button visible though it has no action.
  not_open: (registration) => ({
    ...bar(`${dayAndClock(registration.registrationStartTime)} 开始报名`, approvalHint(registration), 'none', '未开始'),
    disabled: true,
  }),
  closed({ registrationEndTime }) {
    const closed = shortDate(registrationEndTime)
    return bar('报名已截止', closed && `${closed}截止`)
  },
  full: ({ participantLimit }) => bar('名额已满', participantLimit ? `限 ${participantLimit} 人` : null),
  login_required: (registration, situation) =>
    bar(
      isAlwaysOpen(registration, situation) ? ANY_TIME : daysLeft(registration, situation.now),
      '登录后报名',
      'login',
      SIGN_IN,
    ),
  invite_required: (registration, { now }) =>
    bar(daysLeft(registration, now), approvalHint(registration), 'invite', '输入邀请码报名'),
  open(registration, situation) {
    const approval = approvalHint(registration)
    if (isAlwaysOpen(registration, situation)) {
      return bar(ANY_TIME, approval ?? '直接加入', 'register', approval ? '报名' : '参加')
    }
    // The hint about approval takes the second line before the number of people does, and 0 people
    // are not mentioned.
    const taken = registration.taken > 0 ? `已报 ${registration.taken} 人` : null
    return bar(daysLeft(registration, situation.now), approval ?? taken, 'register', '报名')
  },
}

/** Null without a registration, and for states that this version doesn't know. */
export function registrationBar(registration: Registration | null, situation: Situation): RegistrationBarModel | null {
  if (!registration) return null
  // Outside a demonstration, or when its table lacks the state, the left side is falsy and the
  // general table decides.
  const barOf = (situation.demo && ofTable(DEMO_BARS, registration.state)) || ofTable(BARS, registration.state)
  return barOf?.(registration, situation) ?? null
}
