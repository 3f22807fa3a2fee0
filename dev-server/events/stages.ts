/*
 * Works out the stages of an event, their gates and the record that clients get. The plan comes
 * first, from the event's own times; then stagesOf lays the organiser's changes and moved starts
 * over it. Nothing is stored, so a change to the event shows in the next call. Gates hold times
 * and not states, and gatesOf compares them with the moment it is given.
 */
import type { Box } from './boxes'
import { DAY_MS, type DemoEvent, HOUR_MS, MINUTE_MS } from './catalogue'
import { boxesOf } from './roadbooks'

/** Open when left out; shut for good without a time. */
interface Gate {
  /**
   * Without it a gate that is present stays shut, however late it gets.
   */
  opensAt?: number
  /**
   * When left out, clients are told 'not_yet_open'.
   */
  reason?: string
  message: string
}

export type GateKey = 'roadbook.download' | 'roadbook.preview' | 'stage.start' | 'penalty.view' | 'photo.capture'

/**
 * gatesOf answers for each of these, also where a stage has no such gate. A new key has to be
 * added here too, or clients will not hear of it.
 */
const GATE_KEYS: GateKey[] = ['roadbook.download', 'roadbook.preview', 'stage.start', 'penalty.view', 'photo.capture']

export interface Stage {
  id: string
  no: number
  name: string
  day: number
  startPlace: string
  startNotice: string
  maxSpeedKph?: number
  /**
   * Only 'fixed' gives each driver a planned start; for the other two there is none.
   */
  startMode: 'fixed' | 'rolling' | 'rolling_window'
  startTime: number
  window?: { from: number; to: number }
  gates: Partial<Record<GateKey, Gate>>
  status?: string
}

/** The demo's stages: one for each way to start, one that is opened while you wait, and a long one. */
export const stagesOf = (event: DemoEvent): Stage[] =>
  plannedStages(event).flatMap((stage) => {
    // Withdrawal and closing are taken out because they are not fields of a stage. What remains is
    // spread last below, so it wins over the plan.
    const { isWithdrawn, shutFor, ...changes } = event.changes?.[stage.id] ?? {}
    const startTime = event.movedStarts?.[stage.id] ?? stage.startTime
    // Replaces the planned gate for the start, its opening time included, so the stage does not
    // open by itself while shutFor is set.
    const shut = shutFor ? { 'stage.start': { message: shutFor, reason: 'closed_by_organizer' } } : {}
    // An empty list makes flatMap drop the stage.
    return isWithdrawn ? [] : [{ ...stage, startTime, gates: { ...stage.gates, ...shut }, ...changes }]
  })

/**
 * The stages before any change. A withdrawn stage is still among them, which lets changeStage in
 * Events find it and bring it back. Events other than these two have no stages.
 */
export function plannedStages(event: DemoEvent): Stage[] {
  if (event.id === 'event-qilian') return qilianStages(event)
  if (event.id !== 'event-yadan') return []
  const { setAt, startTime } = event
  // The third stage counts from the time of setting up and not from the event's start. Set up at
  // 10:00, it opens its preview at 10:01, its download at 10:02 and its start at 10:05, and the
  // window closes at 14:05. An event set up an hour back has all three open already.
  const windowFrom = setAt + 5 * MINUTE_MS
  // A day after the event's start. The gate for the start opens thirty minutes before this.
  const longStart = startTime + DAY_MS
  return [
    {
      id: 'stage-yadan-1',
      no: 1,
      name: '魔鬼城环线',
      day: 1,
      startPlace: '雅丹营地发车拱门',
      startNotice: '请提前五分钟到发车区排队，按发车表依次出发。',
      maxSpeedKph: 80,
      startMode: 'fixed',
      startTime,
      gates: {},
    },
    {
      id: 'stage-yadan-2',
      no: 2,
      name: '孔雀岩短道',
      day: 1,
      startPlace: '雅丹营地北口',
      startNotice: '到达后不停车，直接驶入发车区。',
      maxSpeedKph: 70,
      startMode: 'rolling',
      startTime: startTime + HOUR_MS,
      gates: { 'penalty.view': { message: '罚规由裁判长在赛段结束后公布。', reason: 'closed_by_organizer' } },
    },
    {
      id: 'stage-yadan-3',
      no: 3,
      name: '沙梁到城堡岩',
      day: 1,
      startPlace: '沙梁北侧停车区',
      startNotice: '请在窗口时间内驶入发车区，窗口关闭后不再发车。',
      startMode: 'rolling_window',
      startTime: windowFrom,
      window: { from: windowFrom, to: windowFrom + 4 * HOUR_MS },
      gates: {
        'roadbook.preview': { opensAt: setAt + MINUTE_MS, message: '路书稍后开放预览。' },
        'roadbook.download': { opensAt: setAt + 2 * MINUTE_MS, message: '路书稍后开放下载。' },
        'stage.start': { opensAt: windowFrom, message: '发车窗口还没有打开。' },
      },
    },
    {
      id: 'stage-yadan-4',
      no: 4,
      name: '疏勒河三百公里',
      day: 2,
      startPlace: '疏勒河古道路口',
      startNotice: '全程没有补给，请加满油并带足饮水。',
      maxSpeedKph: 100,
      startMode: 'fixed',
      startTime: longStart,
      gates: {
        'stage.start': { opensAt: longStart - 30 * MINUTE_MS, message: '发车前三十分钟开放。' },
        'photo.capture': { message: '本赛段不开放拍照。', reason: 'not_enabled' },
      },
    },
  ]
}

/** Two days in the mountains, for those whom the organiser has let in. */
const qilianStages = ({ startTime }: DemoEvent): Stage[] =>
  ['大冬树垭口', '八一冰川'].map((name, index) => ({
    id: `stage-qilian-${index + 1}`,
    no: index + 1,
    name,
    day: index + 1,
    startPlace: '祁连县城发车点',
    startNotice: '发车前请检查轮胎和备胎。',
    startMode: 'fixed',
    startTime: startTime + index * DAY_MS,
    gates: {},
  }))

/** The gates as they stand now; one with an opening time opens by itself. */
export const gatesOf = (stage: Stage, now: number) =>
  Object.fromEntries(
    GATE_KEYS.map((key) => {
      const gate = stage.gates[key]
      // No gate means open. The opening time itself counts as open.
      if (!gate || (gate.opensAt !== undefined && gate.opensAt <= now)) {
        return [key, { allowed: true, reason: 'allowed', opens_at: null, message: null }]
      }
      const opensAt = gate.opensAt === undefined ? null : new Date(gate.opensAt).toISOString()
      return [key, { allowed: false, reason: gate.reason ?? 'not_yet_open', opens_at: opensAt, message: gate.message }]
    }),
  ) as Record<GateKey, { allowed: boolean; reason: string; opens_at: string | null; message: string | null }>

/**
 * The last box lies at the end of the stage, so its distance is the length: 19,234 m gives 19.23.
 * Without boxes it is 0.
 */
const lengthKm = (boxes: Box[]) => Number(((boxes.at(-1)?.metres ?? 0) / 1000).toFixed(2))

/**
 * Length and start point come from the first version's boxes; a later version changes only texts,
 * so they still hold. The start time is not in the record, and callers that need it take it from
 * the stage.
 */
export function stageRecord(event: DemoEvent, stage: Stage) {
  const boxes = boxesOf(event.id, stage.id)
  // The first box stands at the start. A stage without a roadbook gets 0, 0.
  const [lat, lng] = boxes[0]?.point ?? [0, 0]
  return {
    id: stage.id,
    stage_no: stage.no,
    stage_code: `SS${stage.no}`,
    stage_name: stage.name,
    stage_day: stage.day,
    start_place: stage.startPlace,
    start_notice: stage.startNotice,
    start_location: {
      name: stage.startPlace,
      address: '甘肃省敦煌市雅丹国家地质公园西侧',
      lat,
      lng,
      coord_system: 'wgs84',
    },
    distance_km: lengthKm(boxes),
    ...(stage.maxSpeedKph && { max_speed_kph: stage.maxSpeedKph }),
    status: stage.status ?? 'published',
  }
}
