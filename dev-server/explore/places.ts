/*
 * Holds the stops of four demo routes as plain data, with positions in kilometres from the route's
 * start. Three lists are written out by hand, while the corridor's thirty places are computed from
 * fifteen rows that are run through twice. Fields that do not apply to a place are left out, and
 * records.ts turns the gaps into null, false or an empty string for the app.
 */
import type { SymbolCode } from './symbols'

/** A place on a route: what a visitor reads there. */
export interface Place {
  name: string
  /**
   * Has to be a drawing in symbols.ts. Together with checkin it also decides whether the place
   * counts as a sight or a facility.
   */
  symbol: SymbolCode
  /** In km east and north of the route's start. */
  at: [number, number]
  /**
   * Either value makes the place count and score as a check-in place; without it the app is told
   * 'none' and the place is worth nothing for a check-in.
   */
  checkin?: 'checkin' | 'required'
  intro?: string
  tip?: string
  address?: string
  ticket?: string
  open?: string
  closed?: string
  /**
   * In minutes.
   */
  stay?: number
  booking?: boolean
  /**
   * Widens the check-in radius from 60 to 120 m and allows checking in by hand.
   */
  indoor?: boolean
  /**
   * Captions, not files: one picture is drawn for each, its scene and seed worked out from the
   * positions of place and caption.
   */
  photos?: string[]
  /**
   * Left-out parts get defaults in tripRecord: the type becomes 'generic', required becomes false
   * and success becomes null. A task adds to the full score whether or not it is required.
   */
  task?: { name: string; instruction: string; type?: 'photo' | 'answer'; required?: boolean; success?: string }
}

/** Among the wind-carved rocks; the line through them is the one that the desk's car drives. */
export const YADAN_PLACES: Place[] = [
  {
    name: '雅丹营地',
    symbol: 'camp',
    at: [0, 0],
    intro: '出发前在这里加满水、放低胎压。营地有热水和公共厕所，晚上九点后熄灯。',
    tip: '营地之后二十公里没有信号，路书和地图请先存到手机。',
    stay: 15,
    photos: ['营地的清晨'],
  },
  {
    name: '金狮迎宾',
    symbol: 'rocks',
    at: [1.62, 0.78],
    checkin: 'required',
    intro:
      '风从西北来，把整块岩台削成一头蹲着的狮子。上午的光从侧面照过来，鬃毛一样的层理最清楚。\n\n岩体很脆，请不要攀爬。最好的位置在路右侧的平台，能停四辆车。',
    tip: '逆光时往回走三十米再拍。',
    stay: 20,
    photos: ['狮头朝东', '岩壁上的层理'],
    task: { name: '和狮子合影', instruction: '拍一张人和岩体同框的照片。', type: 'photo', success: '拍得好！' },
  },
  { name: '补给车', symbol: 'water', at: [3.5, 1.3], tip: '只有中午在。', open: '11:00–14:00' },
  {
    name: '舰队出海',
    symbol: 'rocks',
    at: [4.55, 1.9],
    checkin: 'checkin',
    intro: '几十座长条形的岩体朝同一个方向排开，像一支正在出港的舰队。黄昏时影子有几百米长。',
    stay: 30,
    photos: ['黄昏的舰队'],
    task: { name: '数一数', instruction: '最前面一排有几艘“船”？', type: 'answer', required: true },
  },
  {
    name: '风口观景台',
    symbol: 'view',
    at: [5.7, 2.5],
    checkin: 'checkin',
    intro: '这一带的最高点，能看到来时的整条路。风大时请关好车门再下车。',
    closed: '大风橙色预警时关闭',
    stay: 15,
    photos: ['从观景台回望'],
  },
  {
    name: '孔雀岩',
    symbol: 'rocks',
    at: [7.4, 3.4],
    checkin: 'checkin',
    intro: '细颈、小头、拖着长尾，回头看着你来的方向。',
    stay: 10,
    photos: ['孔雀回头'],
  },
  {
    name: '落日终点',
    symbol: 'dune',
    at: [10.1, 4.5],
    checkin: 'required',
    intro: '最后一道岩脊外就是戈壁。坐在引擎盖上等太阳落下去，再沿主路回营地，大约四十分钟。',
    tip: '日落后气温降得很快，带一件外套。',
    stay: 40,
    photos: ['戈壁上的落日'],
  },
]

/** A day on foot in the oasis town. */
export const TOWN_PLACES: Place[] = [
  {
    name: '党河风情线',
    symbol: 'water',
    at: [0, 0],
    checkin: 'checkin',
    intro: '早上的河边属于跑步和打太极的人。沿着栈道往南，能远远看到鸣沙山的轮廓。',
    stay: 20,
    open: '全天开放',
    photos: ['河边的早晨'],
  },
  {
    name: '敦煌博物馆',
    symbol: 'museum',
    at: [1.3, 0.2],
    checkin: 'required',
    intro:
      '从汉简到丝绸，一个小时就能把这座城市的两千年走一遍。\n\n先看二层的汉代烽燧出土物，再回一层看等比例复原的洞窟。讲解每整点一场。',
    ticket: '免费，凭身份证',
    open: '9:00–18:30，17:30 停止入馆',
    closed: '周一闭馆',
    address: '鸣山北路 1390 号',
    stay: 60,
    booking: true,
    indoor: true,
    photos: ['汉代木简', '复原的洞窟'],
    task: { name: '找到最小的一枚简', instruction: '它上面写了几个字？', type: 'answer' },
  },
  { name: '公共厕所', symbol: 'toilet', at: [1.7, -0.1] },
  {
    name: '沙州市场',
    symbol: 'food',
    at: [2.1, -0.5],
    checkin: 'checkin',
    intro: '驴肉黄面、胡羊焖饼、杏皮水。中午人少，晚上热闹。',
    tip: '杏皮水先要一杯，再决定买不买一瓶。',
    address: '阳关东路',
    stay: 45,
    photos: ['夜里的市场'],
  },
  {
    name: '白马塔',
    symbol: 'museum',
    at: [0.7, -1.4],
    checkin: 'checkin',
    intro: '九层土坯白塔，传说是为一匹走到这里再也走不动的白马修的。',
    ticket: '15 元',
    open: '8:30–18:00',
    stay: 20,
    photos: ['白马塔'],
  },
  {
    name: '鸣沙山北坡',
    symbol: 'dune',
    at: [1.5, -4.2],
    checkin: 'required',
    intro: '沿着防护林走到沙山脚下。赤脚上坡，坐下来滑，就能听见沙子的声音。',
    tip: '夏天中午沙子烫脚，请在十点前或五点后上山。',
    stay: 60,
    photos: ['沙脊线', '听沙'],
  },
]

/**
 * Name, symbol and intro of each sight. The length of this list sets where the second round
 * begins, so a new row also shifts which names carry the suffix for the way back.
 */
const CORRIDOR: [string, SymbolCode, string][] = [
  ['嘉峪关城楼', 'museum', '明长城的西端。登楼看祁连雪山，傍晚的城墙是金色的。'],
  ['悬壁长城', 'view', '城墙爬上四十五度的山脊，台阶很陡。'],
  ['黑山岩画', 'rocks', '两千年前的猎人把羊和弓刻在黑色石头上。'],
  ['赤金峡', 'water', '戈壁里突然出现的水库，适合停车吃午饭。'],
  ['玉门老城', 'camp', '中国第一座石油城，街道空着，杨树还在。'],
  ['红柳滩', 'dune', '五月开花，整片滩地是粉红色的。'],
  ['桥湾古城', 'museum', '传说里皇帝梦见的那座城。'],
  ['布隆吉', 'food', '手抓羊肉按斤卖，先称后煮。'],
  ['锁阳城遗址', 'museum', '唐代的军镇，塔尔寺的残塔立在荒草里。'],
  ['大地之子', 'view', '趴在戈壁上的巨大雕塑，脸朝下睡着。'],
  ['无界', 'view', '用脚手架搭起来的白色宫殿，风穿过时会响。'],
  ['瓜州风电场', 'view', '几千台风机排到天边。'],
  ['榆林窟', 'museum', '在峡谷的岩壁上，与莫高窟同源。'],
  ['双塔水库', 'water', '候鸟在四月和十月经过。'],
  ['西湖胡杨', 'dune', '十月上旬最黄，只有十天左右。'],
]

/** Thirty places along the corridor: a family's week in one car. */
export const CORRIDOR_PLACES: Place[] = Array.from({ length: 30 }, (_, index): Place => {
  // The remainder is always within the list, so the fallback is never used; it gives the
  // destructuring a defined value. Index 17 takes row 2, for example.
  const [name, symbol, intro] = CORRIDOR[index % CORRIDOR.length] ?? ['', 'view', '']
  // Indices 5, 11, 17, 23 and 29 become service areas numbered 1 to 5, since ceil(5 / 6) is 1 and
  // ceil(29 / 6) is 5. They take the place of the sight whose turn it was and get neither check-in
  // nor texts. The compulsory check-ins at 0, 9, 18 and 27 never fall on one: a multiple of 9
  // divides by 3, while these indices leave 2.
  const isService = index % 6 === 5
  return {
    name: isService ? `服务区 ${Math.ceil(index / 6)}` : index < CORRIDOR.length ? name : `${name} · 返程`,
    symbol: isService ? 'fuel' : symbol,
    at: [-index * 8.6, 6 * Math.sin(index / 2.4) + index * 0.9],
    ...(!isService && {
      checkin: index % 9 === 0 ? ('required' as const) : ('checkin' as const),
      intro,
      stay: 30 + (index % 4) * 15,
      photos: [name],
    }),
  }
})

/** By bicycle along the river. */
export const RIVER_PLACES: Place[] = [
  { name: '七里镇桥', symbol: 'water', at: [0, 0], checkin: 'checkin', intro: '从桥东头下到河堤路。', stay: 5 },
  {
    name: '葡萄长廊',
    symbol: 'food',
    at: [3.2, 1.1],
    checkin: 'checkin',
    intro: '八月可以进园采摘。',
    stay: 25,
    photos: ['葡萄架下'],
  },
  {
    name: '雷音寺',
    symbol: 'museum',
    at: [6.1, 0.3],
    checkin: 'checkin',
    intro: '安静的寺院，素面很好。',
    stay: 30,
    photos: ['山门'],
  },
  {
    name: '月牙泉小镇',
    symbol: 'camp',
    at: [9.4, -0.8],
    checkin: 'required',
    intro: '终点有存车处和淋浴。',
    stay: 40,
    photos: ['小镇傍晚'],
  },
]
