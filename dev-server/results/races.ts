import { DAY_MS, type DemoEvent, HOUR_MS } from '../events/catalogue'
import { stageRecord, stagesOf } from '../events/stages'
import { diceOf, pick } from './dice'

export interface RaceStage {
  id: string
  no: number
  name: string
  km: number
  startMode: 'fixed' | 'rolling' | 'rolling_window'
  /** When the first car starts. */
  startTime: number
}

export interface RaceGroup {
  id: string
  name: string
  /** 3: every third crew belongs to the group. */
  every: number
  stageIds: string[]
}

/** How the results of a stage, or of the whole event, are given out. */
export type Release = 'waiting' | 'locked' | 'preliminary' | 'final'

/** An event as its results see it. */
export interface Race {
  id: string
  name: string
  status: string
  startTime: number
  /** "standard" is won by who is closest to the standard time. */
  scoring: 'race' | 'standard'
  crews: number
  groups: RaceGroup[]
  stages: RaceStage[]
  /** The role of a user who drove a service vehicle. */
  serviceRole?: string
  /** How the results of a past event were published; those of the demo event are published from the desk. */
  releases?: { stages: Release[]; total: Release }
}

export function demoRace(event: DemoEvent): Race {
  const stages = stagesOf(event).map((stage) => ({
    id: stage.id,
    no: stage.no,
    name: stage.name,
    km: stageRecord(event, stage).distance_km,
    startMode: stage.startMode,
    startTime: stage.startTime,
  }))
  const ids = stages.map((stage) => stage.id)
  return {
    id: event.id,
    name: event.name,
    status: event.status,
    startTime: event.startTime,
    scoring: 'race',
    crews: 300,
    groups: [
      { id: 'group-car', name: '汽车组', every: 1, stageIds: ids },
      { id: 'group-rookie', name: '新秀组', every: 6, stageIds: ids.slice(0, 2) },
    ],
    stages,
  }
}

const PLACES = [
  '巴丹吉林',
  '阿尔金山',
  '罗布泊',
  '乌兰布和',
  '昆仑山口',
  '可可西里',
  '库布其',
  '额济纳',
  '柴达木',
  '喀纳斯',
]
const KINDS = ['沙漠挑战赛', '越野拉力', '穿越赛', '探索嘉年华', '高原拉力']
const STAGE_NAMES = [
  '胡杨谷',
  '黑戈壁',
  '盐湖大道',
  '鸣沙梁',
  '骆驼岭',
  '风蚀走廊',
  '枯河滩',
  '烽火台',
  '月亮泉',
  '红柳沟',
]

const PAST_EVENTS = 59

/** A driver with the results of fifteen years. */
export const OLD_HAND = 'user-linyuan'

/** Fifteen years of that driver, the newest first. Some events show what seldom happens. */
export function pastRaces(now: number): Race[] {
  return Array.from({ length: PAST_EVENTS }, (_, index): Race => {
    const dice = diceOf(`race ${index}`)
    const startTime = Math.floor((now - (9 + index * 88 + dice() * 30) * DAY_MS) / DAY_MS) * DAY_MS + HOUR_MS
    const id = `event-past-${PAST_EVENTS - index}`
    const count = index === 7 ? 0 : 1 + Math.floor(dice() * 5)
    const stages = Array.from({ length: count }, (_, at) => ({
      id: `${id}-ss${at + 1}`,
      no: at + 1,
      name: pick(STAGE_NAMES, dice),
      km: Math.round((40 + dice() * 240) * 10) / 10,
      startMode: 'fixed' as const,
      startTime: startTime + at * DAY_MS,
    }))
    const ids = stages.map((stage) => stage.id)
    return {
      id,
      name: `${new Date(startTime).getFullYear()} ${pick(PLACES, dice)}${pick(KINDS, dice)}`,
      status: 'finished',
      startTime,
      scoring: index === 3 ? 'standard' : 'race',
      crews: 40 + Math.floor(dice() * 80),
      groups: [{ id: `${id}-t1`, name: pick(['T1 组', '汽油组', '柴油组'], dice), every: 2, stageIds: ids }],
      stages,
      ...(index === 5 && { serviceRole: 'media' }),
      releases: {
        stages: stages.map((_, at) => (index === 0 && at === count - 1 ? 'locked' : 'final')),
        total: index === 0 ? 'locked' : index === 1 ? 'preliminary' : 'final',
      },
    }
  })
}
