export interface StageChange {
  maxSpeedKph?: number
  /** Nobody gets to see it any more. */
  isWithdrawn?: boolean
  status?: 'published' | 'finished' | 'cancelled'
  /** Why nobody starts now; null once that is over. */
  shutFor?: string | null
}

export interface DemoEvent {
  id: string
  name: string
  slug: string
  location: string
  cover: string
  status: string
  /** When the organiser set the times: the demo's times count from here. */
  setAt: number
  startTime: number
  endTime: number
  isDemo: boolean
  /** Everybody takes part without registering. */
  isForAll?: boolean
  /** The ids of the users who have registered. */
  members: string[]
  type: string
  summary: string
  description: string[]
  registration: { from: number; to: number; limit: number | null; taken: number; approval: boolean; invite?: boolean }
  startLocation: string
  endLocation: string
  notices: { title: string; content: string; pinned: boolean }[]
  /** Starts that the organiser has moved, by stage. */
  movedStarts?: Record<string, number>
  /** What else the organiser has changed since, by stage. */
  changes?: Record<string, StageChange>
  /** How its times stood before, the oldest first: who left the start by them is timed by them. */
  earlier?: { until: number; event: DemoEvent }[]
}

export const MINUTE_MS = 60_000
export const HOUR_MS = 60 * MINUTE_MS
export const DAY_MS = 24 * HOUR_MS

/** The day in Beijing, as pictures and stories write it. */
export const beijingDate = (time: number): string =>
  new Date(time + 8 * HOUR_MS).toISOString().slice(0, 10).replaceAll('-', '.')

/** The next full five minutes that are at least ten away: time enough to sign in and look around. */
export const soon = (now: number) => Math.ceil((now + 10 * MINUTE_MS) / (5 * MINUTE_MS)) * 5 * MINUTE_MS

/** An hour in Beijing, so many days from today. */
const at = (now: number, days: number, hour: number) =>
  (Math.floor((now + 8 * HOUR_MS) / DAY_MS) + days) * DAY_MS + (hour - 8) * HOUR_MS

export const demoEvents = (now: number): DemoEvent[] => [
  {
    id: 'event-yadan',
    name: '雅丹魔鬼城穿越体验赛',
    slug: 'yadan-demo',
    location: '甘肃 · 敦煌',
    cover: 'cover-yadan',
    status: 'published',
    setAt: now,
    startTime: soon(now),
    endTime: soon(now) + 2 * DAY_MS,
    isDemo: true,
    isForAll: true,
    members: [],
    type: 'roadbook_challenge',
    summary: '在风蚀岩群里，按路书开完你的第一个赛段。',
    description: [
      '雅丹地貌是风和水用几十万年刻出来的迷宫。体验赛把它分成几个短赛段，第一次按路书驾驶的人也能完成。',
      '每个赛段都有真实的航点、限速区和危险提示。最后一天的长赛段超过三百公里，留给想走得更远的人。',
    ],
    registration: { from: at(now, -20, 9), to: soon(now) + DAY_MS, limit: null, taken: 86, approval: false },
    startLocation: '雅丹营地',
    endLocation: '雅丹营地',
    notices: [
      { title: '出发前请下载路书', content: '赛段内没有手机信号，请在营地下载好全部路书。', pinned: true },
      { title: '注意大风', content: '下午可能有七级横风，请固定好车顶的物品。', pinned: false },
    ],
  },
  {
    id: 'event-qilian',
    name: '祁连山高原探索拉力赛',
    slug: 'qilian-rally',
    location: '青海 · 祁连',
    cover: 'cover-qilian',
    status: 'registration_open',
    setAt: now,
    startTime: at(now, 12, 8),
    endTime: at(now, 15, 18),
    isDemo: false,
    members: ['user-linyuan'],
    type: 'rally',
    summary: '四天翻越三座垭口，从草原开到冰川脚下。',
    description: [
      '路线平均海拔三千六百米，连同赛段之间的公路，每天行驶一百五十公里左右。',
      '报名需要审核，请提前做好体检。',
    ],
    registration: { from: at(now, -10, 9), to: at(now, 7, 20), limit: 60, taken: 41, approval: true },
    startLocation: '祁连县城',
    endLocation: '八一冰川',
    notices: [{ title: '高原反应', content: '请提前一天到达，适应海拔后再出发。', pinned: true }],
  },
  {
    id: 'event-tengger',
    name: '腾格里沙漠湖泊穿越',
    slug: 'tengger-lakes',
    location: '内蒙古 · 阿拉善',
    cover: 'cover-tengger',
    status: 'finished',
    setAt: now,
    startTime: at(now, -24, 8),
    endTime: at(now, -22, 18),
    isDemo: false,
    members: ['user-suhe'],
    type: 'club',
    summary: '三天走遍沙漠腹地的五个湖泊。',
    description: ['一次俱乐部内部的沙漠穿越，全程由救援车跟随。'],
    registration: { from: at(now, -60, 9), to: at(now, -30, 20), limit: 30, taken: 28, approval: false },
    startLocation: '月亮湖',
    endLocation: '通湖草原',
    notices: [],
  },
  {
    id: 'event-kumtag',
    name: '库木塔格星空夜航训练',
    slug: 'kumtag-night',
    location: '新疆 · 鄯善',
    cover: 'cover-kumtag',
    status: 'registration_open',
    setAt: now,
    startTime: at(now, 26, 19),
    endTime: at(now, 27, 23),
    isDemo: false,
    members: [],
    type: 'training',
    summary: '两个晚上，练习只靠路书和航向在沙漠里找路。',
    description: ['每车两人，领航员和车手轮换。结束后在沙丘上看银河。'],
    registration: { from: at(now, -2, 9), to: at(now, 20, 20), limit: 24, taken: 9, approval: false },
    startLocation: '沙漠公园北门',
    endLocation: '沙漠公园北门',
    notices: [],
  },
  {
    id: 'event-mingsha',
    name: '鸣沙山路书入门场',
    slug: 'mingsha-demo',
    location: '甘肃 · 敦煌',
    cover: 'cover-tengger',
    status: 'published',
    setAt: now,
    startTime: soon(now) + DAY_MS,
    endTime: soon(now) + 30 * DAY_MS,
    isDemo: true,
    members: [],
    type: 'training',
    summary: '随时可以来，一个小时学会看路书。',
    description: ['不计名次，想跑几遍都可以。'],
    registration: { from: at(now, -90, 9), to: at(now, 29, 20), limit: null, taken: 312, approval: false },
    startLocation: '鸣沙山北门',
    endLocation: '鸣沙山北门',
    notices: [],
  },
  {
    id: 'event-badain',
    name: '巴丹吉林车队内部赛',
    slug: 'badain-club',
    location: '内蒙古 · 阿拉善右旗',
    cover: 'cover-kumtag',
    status: 'registration_open',
    setAt: now,
    startTime: at(now, 33, 8),
    endTime: at(now, 35, 18),
    isDemo: false,
    members: [],
    type: 'club',
    summary: '老队员的年度聚会，凭邀请码报名。',
    description: ['沿着湖泊之间的沙梁跑三天，晚上住在牧民家。', '邀请码在车队群里。'],
    registration: { from: at(now, -5, 9), to: at(now, 25, 20), limit: 16, taken: 11, approval: false, invite: true },
    startLocation: '巴丹湖',
    endLocation: '诺尔图',
    notices: [],
  },
]
