// The ladder of levels, the ways to earn points, and what the demo accounts have earned so far.

export const LEVELS = [
  { name: '初行者', xp: 0, reward: null },
  { name: '问路人', xp: 200, reward: '解锁地貌「胡杨林」' },
  { name: '行路者', xp: 600, reward: '解锁载具「山地车」' },
  { name: '识途者', xp: 1400, reward: '图鉴头像「沙海」' },
  { name: '开路者', xp: 2800, reward: null },
  { name: '越岭者', xp: 5000, reward: '图鉴头像「雪线」' },
  { name: '远行者', xp: 8000, reward: '提前 24 小时报名活动' },
  { name: '穿越者', xp: 12_000, reward: '限定头像「无人区」' },
  { name: '领航者', xp: 18_000, reward: '受邀参与路书试跑' },
  { name: '传奇行者', xp: 26_000, reward: '纪念徽章与专属编号' },
] as const

const rule = (kind: string, label: string, points: string, note = '', audience = '所有人') => ({
  kind,
  label,
  points,
  note,
  audience,
})

/**
 * These are texts to show: Growth doesn't calculate with the points, which are worded for people.
 * levelDetail finds an event's label by its kind, so each kind used in XP_HISTORY needs a rule
 * here, or its event goes out without a label.
 */
export const XP_RULES = [
  rule('distance', '行驶里程', '每 10 公里 +5，每天最多 +200', '按服务器收到的轨迹计算'),
  rule('stage_finish', '完成赛段', '+80', '到达终点并确认完赛', '参赛者'),
  rule('event_finish', '完成整场活动', '+300，首次完赛再 +100', '全部赛段完成', '参赛者'),
  rule('explore_route_finish', '走完探索路线', '+60'),
  rule('explore_checkin', '打卡点', '每个 +5，同一地点每天一次'),
  rule('explore_new_city', '到达新城市', '+30'),
  rule('story', '发布旅程故事', '+20，每周最多 3 篇'),
  rule('story_featured', '故事被精选', '+100'),
  rule('route_adopted', '贡献的路线被采纳', '+500', '', '路线共建者'),
]

export interface XpEvent {
  kind: string
  points: number
  note: string | null
  /**
   * An age instead of a date, which levelDetail subtracts from the current time, so the events
   * look equally recent whenever the server runs.
   */
  daysAgo: number
}

const event = (daysAgo: number, kind: string, points: number, note: string | null = null): XpEvent => ({
  daysAgo,
  kind,
  points,
  note,
})

/**
 * Keyed by user id; a user who isn't listed counts as having 0 points. The level comes from `xp`
 * alone, which is not the sum of `events`: those of the first user add up to 870 of 3460. The
 * single events do follow XP_RULES: 131 km hold 13 full tens at 5 points each, which makes 65.
 */
export const XP_HISTORY: Record<string, { xp: number; coBuilder: boolean; events: XpEvent[] }> = {
  'user-linyuan': {
    xp: 3460,
    coBuilder: true,
    events: [
      event(2, 'stage_finish', 80, '祁连山试跑 · 第二赛段'),
      event(2, 'distance', 65, '131 公里'),
      event(6, 'story_featured', 100, '《盐湖边的一夜》'),
      event(7, 'story', 20, '《盐湖边的一夜》'),
      event(13, 'explore_new_city', 30, '德令哈'),
      event(13, 'explore_route_finish', 60, '翡翠湖环线'),
      event(13, 'explore_checkin', 15, '3 个打卡点'),
      event(31, 'route_adopted', 500, '阿克塞老县城—月牙湖'),
    ],
  },
  'user-suhe': {
    xp: 135,
    coBuilder: false,
    events: [event(1, 'explore_checkin', 10, '2 个打卡点'), event(4, 'explore_route_finish', 60, '鸣沙山晨跑线')],
  },
}
