import type { Box } from '../events/boxes'
import { MINUTE_MS } from '../events/catalogue'
import type { DriveStart } from '../events/plannedStarts'
import { metresBetween, type Point } from '../events/route'
import type { StoredPoint, Track } from '../tracks/tracks'
import { diceOf } from './dice'
import type { RaceStage } from './races'

export interface Penalty {
  title: string
  rule: string
  actual: string
  algorithm: string
  formula: string
  rationale: string
  ms: number
  at: number | null
  revoked?: string
}

export interface Ruling {
  label: string
  ms: number
  reason: string
}

/** A crew's drive of a stage, as the referees see it. */
export interface Drive {
  status: 'normal' | 'dnf' | 'dq' | 'dns'
  reason: string | null
  startedAt: number
  /** Timed from the schedule on, not from when the car left the start. */
  isPlannedStart: boolean
  elapsedMs: number
  penalties: Penalty[]
  rulings: Ruling[]
  /** By the number of their box; null without a track to tell. */
  passes: Passes | null
}

type Passes = Map<number, { at: number; distance: number }>

const MISSED_MS = 2 * MINUTE_MS
const SPEEDING_MS_PER_KPH = 2000

const missed = (name: string, radius: number): Penalty => ({
  title: `漏过航点 · ${name}`,
  rule: `进入航点 ${radius} 米以内`,
  actual: '轨迹没有进入有效半径',
  algorithm: '按上传的轨迹与航点的最近距离判定',
  formula: '1 个 × 2 分钟 = 2 分钟',
  rationale: '每漏过一个航点加罚两分钟。',
  ms: MISSED_MS,
  at: null,
})

const speeding = (limit: number, top: number, at: number): Penalty => ({
  title: '限速区超速',
  rule: `限速 ${limit} km/h`,
  actual: `最高 ${top} km/h`,
  algorithm: '取限速区内持续 3 秒以上的最高车速',
  formula: `(${top} − ${limit}) × 2 秒 = ${(top - limit) * 2} 秒`,
  rationale: '每超过 1 km/h 加罚两秒。',
  ms: (top - limit) * SPEEDING_MS_PER_KPH,
  at,
})

const radiusOf = (box: Box) => Number(box.waypoint?.rules.validation_radius_meters ?? 0)

/** So far a receiver trembles while the car stands. */
const TREMBLE_M = 5

/** Where a way comes closest to a place; who stands there was there on arrival. */
function closest(points: StoredPoint[], place: Point): { at: number; distance: number } | null {
  let best: { at: number; distance: number } | null = null
  points.forEach((point, index) => {
    const before = points[index - 1] ?? point
    for (let part = 0.1; part <= 1; part += 0.1) {
      const on = (a: number, b: number) => a + (b - a) * part
      const distance = metresBetween([on(before.lat, point.lat), on(before.lng, point.lng)], place)
      if (!best || distance < best.distance - TREMBLE_M)
        best = { at: on(before.device_time, point.device_time), distance }
    }
  })
  return best
}

function passOf(points: StoredPoint[], box: Box) {
  const nearest = box.waypoint && closest(points, box.point)
  return nearest && nearest.distance <= radiusOf(box) ? nearest : null
}

/** At the finish; who stands behind it before ending the stage loses nothing by that. */
export function endOfDrive(points: StoredPoint[], boxes: Box[]): number | undefined {
  const finish = boxes.at(-1)
  const pass = finish && passOf(points, finish)
  return pass ? Math.round(pass.at) : points.at(-1)?.device_time
}

/** Why a drive has no time. */
function giveUpOf({ points, finishNote }: Pick<Track, 'points' | 'finishNote'>, finish?: Box): string | null {
  if (finishNote?.early) return ['提前结束', finishNote.reason].filter(Boolean).join('：')
  return finish && passOf(points, finish) ? null : '没有到达终点'
}

/**
 * Judged by the track that the phone sent: which waypoints it passed, and how fast it was between them. Who gave up
 * hasn't missed what was still to come.
 */
export function recordedDrive(
  run: Pick<Track, 'points' | 'finishNote'>,
  boxes: Box[],
  start: DriveStart | null,
): Drive {
  const { points } = run
  const { at: startedAt, isPlanned } = start ?? { at: 0, isPlanned: false }
  const passes: Passes = new Map()
  const penalties: Penalty[] = []
  let zone: { from: number; limit: number } | null = null
  const reason = giveUpOf(run, boxes.at(-1))
  const reached = reason ? boxes.slice(0, boxes.findLastIndex((box) => passOf(points, box)) + 1) : boxes
  reached.forEach((box, index) => {
    if (!box.waypoint) return
    const pass = passOf(points, box)
    if (!pass) {
      penalties.push(missed(box.waypoint.name, radiusOf(box)))
      return
    }
    // A driver who waited at the start passed it when the time began.
    passes.set(index, { at: Math.max(startedAt, Math.round(pass.at)), distance: pass.distance })
    const from = zone
    if (from) {
      const inside = points.filter((point) => point.device_time >= from.from && point.device_time <= pass.at)
      const top = Math.round(Math.max(0, ...inside.map((point) => (point.speed ?? 0) * 3.6)))
      if (top > from.limit) penalties.push(speeding(from.limit, top, Math.round(from.from)))
    }
    const limit = box.waypoint.rules.speed_limit_kph
    zone = limit ? { from: pass.at, limit: Number(limit) } : null
  })
  const elapsedMs = (endOfDrive(points, boxes) ?? startedAt) - startedAt
  const status = reason ? 'dnf' : 'normal'
  return { status, reason, startedAt, isPlannedStart: isPlanned, elapsedMs, penalties, rulings: [], passes }
}

export const NOT_DRIVEN: Drive = {
  status: 'dns',
  reason: '没有发车',
  startedAt: 0,
  isPlannedStart: false,
  elapsedMs: 0,
  penalties: [],
  rulings: [],
  passes: null,
}

const ENDS: [until: number, status: Drive['status'], reason: string][] = [
  [0.02, 'dnf', '变速箱故障，由救援车拖回营地'],
  [0.035, 'dnf', '超过赛段关门时间'],
  [0.045, 'dns', '未到发车区'],
  [0.05, 'dq', '在限速区内逆行'],
]

/** A drive for everybody who sent no track. `own`: of a user, who finds something of everything in the detail. */
export function sampleDrive(words: string, stage: RaceStage, { startedAt, own }: { startedAt: number; own: boolean }) {
  const dice = diceOf(`${words} ${stage.id}`)
  const speed = own ? 54 + dice() * 9 : 46 + dice() * 22
  const end = dice()
  const [, status = 'normal', reason = null] = (!own && ENDS.find(([until]) => end < until)) || []
  const elapsedMs = Math.round((stage.km / speed) * 3_600_000)
  const top = 50 + 1 + Math.floor(dice() * 14)
  const drive: Drive = {
    status,
    reason,
    startedAt,
    isPlannedStart: stage.startMode === 'fixed',
    elapsedMs,
    penalties: [],
    rulings: [],
    passes: null,
  }
  if (own || dice() < 0.3) drive.penalties.push(speeding(50, top, startedAt + Math.round(elapsedMs * 0.3)))
  if (!own) {
    if (dice() < 0.12) drive.penalties.push(missed('隐藏航点', 90))
    return drive
  }
  drive.penalties.push({ ...missed('遮蔽航点', 90), revoked: '航点牌被风吹倒，裁判长复核后撤销' })
  drive.rulings.push({ label: '救援停车', ms: -45_000, reason: '在沙沟协助 217 号车脱困，补回停车的时间。' })
  return drive
}

/** The waypoints of a drive without a track, passed at an even pace. */
export function samplePasses({ startedAt, elapsedMs }: Drive, boxes: Box[]): Passes {
  const dice = diceOf(`passes ${startedAt}`)
  const length = boxes.at(-1)?.metres || 1
  return new Map(
    boxes.flatMap((box, index) =>
      box.waypoint
        ? [
            [
              index,
              {
                at: startedAt + Math.round((elapsedMs * box.metres) / length),
                distance: dice() * radiusOf(box) * 0.4,
              },
            ] as const,
          ]
        : [],
    ),
  )
}

const sum = (items: { ms: number }[]) => items.reduce((total, item) => total + item.ms, 0)

export const systemPenalty = (drive: Drive) => sum(drive.penalties.filter((penalty) => !penalty.revoked))
export const manualPenalty = (drive: Drive) => sum(drive.rulings)
