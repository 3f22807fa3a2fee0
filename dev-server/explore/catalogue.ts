/*
 * Holds the demo routes and activities and works out what depends on position or time. Routes are
 * built once, when the module loads: their length is summed along the line, and each place is
 * snapped to a point of it. Activities are shared, mutable objects whose dates are offsets in
 * days, turned into times when asked. moveEnd writes a fixed end onto an activity, endOf and
 * hasEnded read it, and renewActivities takes it away again.
 */
import { DAY_MS } from '../events/catalogue'
import { bendsOf, lineThrough, metresBetween, type Point } from '../events/route'
import { STAGE_ROUTE } from '../events/stageRoute'
import { CORRIDOR_PLACES, type Place, RIVER_PLACES, TOWN_PLACES, YADAN_PLACES } from './places'

export interface DemoRoute {
  id: string
  activityId: string
  name: string
  tagline: string
  mode: 'walk' | 'cycling' | 'drive'
  /** Latitude and longitude. */
  line: Point[]
  lengthM: number
  minutes: number
  difficulty: string
  highlights: string[]
  audience: string
  takeaway: string
  notice: string
  contributor?: string
  places: RoutePlace[]
}

/**
 * lat and lng are those of a point on the route's line, not of the place's own offset. key counts
 * from 1 in the order of the list, as in route-corridor-3, and check-ins refer to it, so
 * reordering the places changes what a stored key means.
 */
export interface RoutePlace extends Place {
  key: string
  lat: number
  lng: number
  alongM: number
}

/**
 * A user must stand in members to start a journey, and the journey's upload scope is measured
 * against minUploadScope.
 */
export interface DemoActivity {
  id: string
  name: string
  tagline: string
  city: string
  endPlace: string | null
  scope: 'city' | 'multi_city'
  type: 'self_drive' | 'city_walk' | 'cycling'
  cover: string
  difficulty: string
  minutes: number
  inDays: boolean
  joinPolicy: 'open' | 'approval' | 'invite_only'
  tags: string[]
  featured: boolean
  /** In days from now; null has no end. */
  days: [from: number, to: number | null]
  /** The operator has moved the end to this time. */
  endsAt?: number
  registration: [from: number, to: number] | null
  limit: number | null
  taken: number
  members: string[]
  description: string
  notice: string
  season: string
  bestTime: string
  risky: boolean
  minUploadScope: 'full' | 'checkins' | 'none'
}

function routeOf(
  route: Omit<DemoRoute, 'line' | 'lengthM' | 'places'> & { line: Point[]; places: Place[] },
): DemoRoute {
  // One entry for each point of the line, the metres up to it: steps of 0, 300 and 200 give 0,
  // 300, 500.
  const along: number[] = []
  let lengthM = 0
  for (const [index, point] of route.line.entries()) {
    lengthM += metresBetween(route.line[index - 1] ?? point, point)
    along.push(lengthM)
  }
  const [start = [0, 0]] = route.line
  const places = route.places.map((place, index): RoutePlace => {
    const [east, north] = place.at
    // at is read as kilometres east and north of the line's start. A degree of latitude is taken
    // as 111.32 km, so 11.132 north adds 0.1; a degree of longitude shrinks with the cosine of the
    // latitude, to about 85.3 km at 40 degrees.
    const wanted: Point = [start[0] + north / 111.32, start[1] + east / (111.32 * Math.cos((start[0] * Math.PI) / 180))]
    const distances = route.line.map((point) => metresBetween(point, wanted))
    // The nearest point of the line, not the nearest spot between two points; of equal distances
    // the first wins. An empty line gives -1, and the place then keeps its wanted position with
    // alongM 0.
    const nearest = distances.indexOf(Math.min(...distances))
    const [lat, lng] = route.line[nearest] ?? wanted
    return { ...place, key: `${route.id}-${index + 1}`, lat, lng, alongM: Math.round(along[nearest] ?? 0) }
  })
  return { ...route, lengthM: Math.round(lengthM), places }
}

/**
 * These are the offsets that routeOf reads too, so a route must be given one list for both its
 * line and its places.
 */
const through = (lat: number, lng: number, places: Place[]) =>
  lineThrough(
    { lat, lng },
    places.map(({ at }) => at),
  )

/**
 * The journey test takes the first route and needs a place with a check-in there, so the order
 * matters.
 */
export const ROUTES: DemoRoute[] = [
  routeOf({
    id: 'route-yadan-sunset',
    activityId: 'activity-yadan',
    name: '魔鬼城日落线',
    tagline: '追着影子，从营地开到戈壁边',
    mode: 'drive',
    line: STAGE_ROUTE,
    minutes: 95,
    difficulty: '中等',
    highlights: ['四处最像动物的岩体', '全程硬质土路，城市 SUV 也能走', '终点正对落日'],
    audience: '想慢慢看风景的一家人，第一次开非铺装路面的司机。',
    takeaway: '一张有影子的全家福，和一段自己开出来的路线。',
    notice: '景区内请沿既有车辙行驶，不要碾压岩体之间的细沙。\n大风天气请听从营地工作人员安排。',
    places: YADAN_PLACES,
  }),
  routeOf({
    id: 'route-dunhuang-town',
    activityId: 'activity-dunhuang',
    name: '绿洲老城一日',
    tagline: '博物馆、市场和一座会唱歌的沙山',
    mode: 'walk',
    line: through(40.1421, 94.6478, TOWN_PLACES),
    minutes: 180,
    difficulty: '轻松',
    highlights: ['不用开车', '午饭就在路上', '傍晚到沙山，光线最好'],
    audience: '带孩子的家庭，只有一天时间的人。',
    takeaway: '听到沙子的声音。',
    notice: '博物馆需要提前一天预约。',
    places: TOWN_PLACES,
  }),
  routeOf({
    id: 'route-danghe-ride',
    activityId: 'activity-dunhuang',
    name: '党河骑行道',
    tagline: '顺风去，逆风回',
    mode: 'cycling',
    line: through(40.1102, 94.5601, RIVER_PLACES),
    minutes: 70,
    difficulty: '轻松',
    highlights: ['全程自行车道'],
    audience: '会骑车就行。',
    takeaway: '',
    notice: '',
    contributor: '沙州老周',
    places: RIVER_PLACES,
  }),
  routeOf({
    id: 'route-corridor',
    activityId: 'activity-corridor',
    name: '河西走廊三十站',
    tagline: '从嘉峪关到敦煌，一家人的一个星期',
    mode: 'drive',
    line: through(39.8012, 98.2159, CORRIDOR_PLACES),
    minutes: 2700,
    difficulty: '中等',
    highlights: ['三十个地方，想停就停', '每天不超过两小时车程'],
    audience: '时间够、不赶路的人。',
    takeaway: '一整条丝绸之路。',
    notice: '戈壁路段加油站间隔超过一百公里，见到就加满。',
    places: CORRIDOR_PLACES,
  }),
]

/** Where a route turns, for its roadbook: sharper bends that lie between its places. */
export const turnsOf = ({ line, places }: DemoRoute) =>
  bendsOf(line).filter(
    ({ turn, metres }) => Math.abs(turn) > 50 && places.every(({ alongM }) => Math.abs(alongM - metres) > 150),
  )

/**
 * Days count from the present, so the demo does not age: 9 to 40 stays ahead, while -200 to -190
 * is over whenever it is read. minutes is a total even for a trip of several days: 7 * 1440 is
 * 10080.
 */
export const ACTIVITIES: DemoActivity[] = [
  {
    id: 'activity-yadan',
    name: '雅丹落日自驾',
    tagline: '在风刻出来的城市里开一个下午',
    city: '敦煌',
    endPlace: '雅丹营地',
    scope: 'city',
    type: 'self_drive',
    cover: 'rocks',
    difficulty: '中等',
    minutes: 180,
    inDays: false,
    joinPolicy: 'open',
    tags: ['一家人', '摄影', '第一次自驾'],
    featured: true,
    days: [-30, 150],
    registration: [-30, 140],
    limit: null,
    taken: 214,
    members: ['user-linyuan', 'user-suhe'],
    description:
      '魔鬼城不吓人，吓人的是赶路。这条线不计时，想停多久就停多久：手机会告诉你前面那块石头像什么，也会记下你走过的路。',
    notice: '车辆需要有备胎和至少五升饮用水。\n景区内全程没有手机信号，请提前下载离线地图。',
    season: '四月到十月',
    bestTime: '下午四点出发，正好赶上日落。',
    risky: true,
    minUploadScope: 'checkins',
  },
  {
    id: 'activity-dunhuang',
    name: '敦煌慢慢走',
    tagline: '用脚和车轮认识一片绿洲',
    city: '敦煌',
    endPlace: null,
    scope: 'city',
    type: 'city_walk',
    cover: 'dunes',
    difficulty: '轻松',
    minutes: 180,
    inDays: false,
    joinPolicy: 'open',
    tags: ['亲子', '美食', '不用开车'],
    featured: false,
    days: [-60, null],
    registration: null,
    limit: null,
    taken: 67,
    members: ['user-linyuan'],
    description: '两条路线，一条走路，一条骑车。每个地方都有一小段介绍，也有一件可以做的小事。',
    notice: '',
    season: '全年',
    bestTime: '',
    risky: false,
    minUploadScope: 'none',
  },
  {
    id: 'activity-corridor',
    name: '河西走廊家庭自驾周',
    tagline: '三十个地方，一辆车，七天',
    city: '嘉峪关',
    endPlace: '敦煌',
    scope: 'multi_city',
    type: 'self_drive',
    cover: 'mountains',
    difficulty: '中等',
    minutes: 7 * 1440,
    inDays: true,
    joinPolicy: 'approval',
    tags: ['长途', '一家人'],
    featured: true,
    days: [9, 40],
    registration: [-5, 6],
    limit: 40,
    taken: 28,
    members: [],
    description: '沿着雪山和戈壁之间的走廊一路向西。每天的路不长，剩下的时间留给停车。',
    notice: '报名需要审核。儿童请使用安全座椅。',
    season: '五月、九月',
    bestTime: '避开七月中午的高温。',
    risky: false,
    minUploadScope: 'full',
  },
  {
    id: 'activity-stars',
    name: '戈壁观星夜',
    tagline: '只告诉朋友的一片黑暗',
    city: '酒泉',
    endPlace: null,
    scope: 'city',
    type: 'self_drive',
    cover: 'evening',
    difficulty: '轻松',
    minutes: 300,
    inDays: false,
    joinPolicy: 'invite_only',
    tags: ['摄影', '露营'],
    featured: false,
    days: [16, 17],
    registration: [-3, 14],
    limit: 20,
    taken: 12,
    members: [],
    description: '没有灯，没有路牌。位置在出发前一天发给报名的人。',
    notice: '请带够保暖的衣服。',
    season: '秋冬',
    bestTime: '没有月亮的晚上。',
    risky: false,
    minUploadScope: 'none',
  },
  {
    id: 'activity-poplars',
    name: '金色胡杨摄影周',
    tagline: '一年只有十天',
    city: '酒泉',
    endPlace: null,
    scope: 'city',
    type: 'self_drive',
    cover: 'evening',
    difficulty: '轻松',
    minutes: 240,
    inDays: false,
    joinPolicy: 'open',
    tags: ['摄影'],
    featured: false,
    days: [-200, -190],
    registration: [-230, -201],
    limit: 100,
    taken: 100,
    members: [],
    description: '已经结束的一届，照片还在。',
    notice: '',
    season: '十月',
    bestTime: '',
    risky: false,
    minUploadScope: 'checkins',
  },
]

/**
 * A deep copy taken at load, before a request can change an activity; nested lists such as members
 * are copied too.
 */
const AT_FIRST = structuredClone(ACTIVITIES)

/** The activities outlive a reset of the server, which takes back what has become of them since. */
export function renewActivities(): void {
  // The objects are filled anew in place, so whoever holds a reference to an activity sees the
  // restored one.
  for (const [index, activity] of ACTIVITIES.entries()) {
    // The first copy has no endsAt key, so Object.assign alone would leave a moved end standing;
    // undefined clears it. The clone keeps AT_FIRST untouched for the next reset.
    Object.assign(activity, { endsAt: undefined }, structuredClone(AT_FIRST[index]))
  }
}

export const isoIn = (days: number, now = Date.now()): string => new Date(now + days * DAY_MS).toISOString()

/** Null where there is none. */
export function endOf({ days: [, to], endsAt }: DemoActivity): string | null {
  // A moved end wins over days.
  if (endsAt !== undefined) return new Date(endsAt).toISOString()
  return to === null ? null : isoIn(to)
}

/**
 * An end given in days is counted from the present, not from time: with days up to 40 it lies 40
 * days from now, whichever moment is asked about. An end at exactly time has not passed.
 */
export const hasEnded = (activity: DemoActivity, time = Date.now()): boolean => Date.parse(endOf(activity) ?? '') < time

/** The operator ends an activity early, or extends it. Gives whether there is one. */
export function moveEnd(activityId: string, to: number): boolean {
  const activity = ACTIVITIES.find(({ id }) => id === activityId)
  // A time in milliseconds, not a number of days. Written on the shared object, it is seen by the
  // next endOf or hasEnded.
  if (activity) activity.endsAt = to
  return activity !== undefined
}
