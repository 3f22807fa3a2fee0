/*
 * Holds each user's notices, their preferences and the registered phones in memory. A user's list
 * comes into being the first time `of` is asked for it, filled with demo notices dated back from
 * the server's start. `tell` completes a partial notice and puts it in front, and `broadcast` does
 * that for every listed account. Reading, counting and paging all go through `of`, so they work
 * for a user who was never told anything. Preferences are only stored here; `tell` doesn't look at
 * them.
 */
import { randomUUID } from 'node:crypto'
import type { Accounts } from '../accounts/accounts'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../events/catalogue'
import type { Events } from '../events/events'
import { OLD_HAND, pastRaces, type Race } from '../results/races'
import { Refusal } from '../wire/answers'

export interface Notice {
  id: string
  kind: string
  level: 'critical' | 'warning' | 'info'
  title: string
  body: string
  eventId: string | null
  /** Where it leads. */
  path: string | null
  /**
   * The same for all copies of one broadcast, while each copy has its own `id` and `read`.
   */
  broadcastId: string | null
  sender: { name: string; role: string } | null
  audience: string | null
  sms: boolean
  createdAt: number
  read: boolean
}

/**
 * Only the kind and the title are required; `complete` fills in the rest.
 */
type Told = Partial<Notice> & Pick<Notice, 'kind' | 'title'>

const ORGANISER = { name: '周正', role: '赛事总监' }

/** What every account finds at first, by its age. */
const demoNotices = (now: number): Told[] => [
  {
    kind: 'start_time',
    level: 'critical',
    title: 'SS1 发车推迟',
    body: '风口路段有阵风，全部车组顺延。新的发车时间见「行程」，请提前 5 分钟到雅丹营地发车拱门排队。',
    eventId: 'event-yadan',
    broadcastId: 'broadcast-1',
    sender: ORGANISER,
    audience: '发给全部参赛车组，共 86 人',
    sms: true,
    createdAt: now - 6 * MINUTE_MS,
  },
  {
    kind: 'roadbook_update',
    level: 'warning',
    title: '路书更新：SS1 第 13 格',
    body: '盐碱洼地表面硬、下面软，不要停车。出发前请重新下载路书。',
    eventId: 'event-yadan',
    path: 'event-detail',
    createdAt: now - 48 * MINUTE_MS,
  },
  {
    kind: 'registration_result',
    title: '报名已通过：雅丹魔鬼城穿越体验赛',
    body: '你的车号已经分配，记得在出发前完成车检。',
    eventId: 'event-yadan',
    path: 'event-detail',
    createdAt: now - DAY_MS - HOUR_MS,
    read: true,
  },
  {
    kind: 'account',
    title: '你的账号在一台新手机上登录了',
    body: '如果不是你本人，请尽快修改密码。',
    createdAt: now - 40 * DAY_MS,
    read: true,
  },
]

/** About the last race whose results are out. */
function resultsNotice(now: number): Told {
  // The cast holds only while `pastRaces` gives at least two races.
  const race = pastRaces(now)[1] as Race
  // One day for each stage: a race with three stages has its results three days after the start.
  const createdAt = race.startTime + race.stages.length * DAY_MS
  return {
    kind: 'results',
    title: `${race.name}的成绩公布了`,
    eventId: race.id,
    path: 'result-event',
    createdAt,
    read: true,
  }
}

/**
 * Both the defaults and the full list of codes that `savePreferences` expects. A locked group
 * can't be turned off.
 */
const GROUPS = [
  { code: 'start', title: '发车时间与提醒', detail: '发车改期、出发前 30 分钟提醒', enabled: true, locked: true },
  { code: 'registration', title: '报名结果', detail: '审核通过、没通过、候补转正', enabled: true, locked: false },
  { code: 'organizer', title: '主办方通知', detail: '集合地点、天气、路线变化', enabled: true, locked: false },
  { code: 'results', title: '成绩', detail: '', enabled: true, locked: false },
]

export interface QuietHours {
  enabled: boolean
  start: string
  end: string
}

const PAGE = 50

/** Each user's notices, what they want to be told, and the phones that are told. */
export class Notices {
  private readonly byUser = new Map<string, Notice[]>()
  /**
   * Only users who have saved something have an entry.
   */
  private readonly preferences = new Map<string, { groups: typeof GROUPS; quiet: QuietHours }>()
  /**
   * By device id, so a phone has one user at a time, but a user may have several phones.
   */
  readonly devices = new Map<string, { userId: string; token: string }>()

  /**
   * The start time is fixed once, so demo notices don't depend on when a user first looks: an hour
   * after the start, the one dated six minutes back is 66 minutes old.
   */
  constructor(
    private readonly state: { accounts: Accounts; events: Events },
    private readonly startedAt = Date.now(),
  ) {}

  /** Newest first. */
  of(userId: string): Notice[] {
    // The list is built only once. Building it again would give new random ids and lose the `read`
    // marks.
    const held = this.byUser.get(userId)
    if (held) return held
    // Nothing is sorted by time, so the order written here is the order shown.
    const told = [...demoNotices(this.startedAt), ...(userId === OLD_HAND ? [resultsNotice(this.startedAt)] : [])]
    // While `isLetInByHand` is set, a new list starts without the notices of event-yadan.
    const first = told
      .filter(({ eventId }) => eventId !== 'event-yadan' || !this.state.events.isLetInByHand)
      .map((one) => this.complete(one))
    this.byUser.set(userId, first)
    return first
  }

  /**
   * The given values come last and win over the defaults. A key passed as undefined would win as
   * well, so leave it out instead.
   */
  private complete = (told: Told): Notice => ({
    id: randomUUID(),
    level: 'info',
    body: '',
    eventId: null,
    path: null,
    broadcastId: null,
    sender: null,
    audience: null,
    sms: false,
    createdAt: Date.now(),
    read: false,
    ...told,
  })

  tell(userId: string, told: Told): Notice {
    const notice = this.complete(told)
    // `of` runs before `set`, so a user's first notice lands in front of the demo ones instead of
    // replacing them. The result is a new array; a list fetched earlier doesn't get the new
    // notice.
    this.byUser.set(userId, [notice, ...this.of(userId)])
    return notice
  }

  /** The organiser speaks to everybody. */
  broadcast(title: string, body = ''): void {
    const broadcastId = randomUUID()
    for (const { id } of this.state.accounts.list()) {
      const about = { eventId: 'event-yadan', sender: ORGANISER, audience: '发给全部参赛车组，共 86 人' }
      this.tell(id, { kind: 'organizer_notice', level: 'warning', title, body, broadcastId, ...about })
    }
  }

  get(userId: string, id: string): Notice {
    // Searches only the user's own list, so somebody else's notice gets the same 404 as an unknown
    // id.
    const notice = this.of(userId).find((one) => one.id === id)
    if (!notice) throw new Refusal(404, '这条通知已经不在了。')
    return notice
  }

  unread = (userId: string): number => this.of(userId).filter(({ read }) => !read).length

  markRead(userId: string, ids: string[] | null): void {
    // Null marks everything, an empty list nothing, and unknown ids are passed over.
    for (const notice of this.of(userId)) if (!ids || ids.includes(notice.id)) notice.read = true
  }

  page(userId: string, before: string | null) {
    // Starts just after the given notice, so notices arriving in front don't shift the pages. An
    // id that isn't found gives -1 + 1 = 0, the first page again.
    const from = before === null ? 0 : this.of(userId).findIndex(({ id }) => id === before) + 1
    const items = this.of(userId).slice(from, from + PAGE)
    // With 120 notices the pages start at 0, 50 and 100; the first two name their last notice, and
    // the third gives null because 150 isn't below 120. Exactly 50 notices make one page without a
    // next.
    return { items, next: from + PAGE < this.of(userId).length ? (items.at(-1)?.id ?? null) : null }
  }

  preferencesOf(userId: string) {
    // The defaults aren't stored, and `groups` is the shared constant itself, so callers mustn't
    // change it.
    return this.preferences.get(userId) ?? { groups: GROUPS, quiet: { enabled: true, start: '22:00', end: '07:00' } }
  }

  savePreferences(userId: string, wished: Record<string, boolean>, quiet: QuietHours): void {
    // Goes through the known groups, not through the wishes: each code must be present, and
    // unknown ones are ignored. With `start: false` the 409 is thrown before anything is stored.
    const groups = GROUPS.map((group) => {
      const enabled = wished[group.code]
      if (enabled === undefined) throw new Refusal(422, `body.groups.${group.code}: it is missing`)
      if (group.locked && !enabled) throw new Refusal(409, `「${group.title}」不能关。`)
      return { ...group, enabled }
    })
    this.preferences.set(userId, { groups, quiet })
  }
}
