/*
 * Turns a roadbook's boxes into the rules, notes and time limits shown to a driver. Zones come
 * from pairs of opening and closing boxes, single rules from waypoints, and the kinds of rule
 * found then select the notes. The penalties are only worded here, not calculated.
 */
import type { Box } from '../events/boxes'
import type { Roadbook } from '../events/roadbooks'
import type { Stage } from '../events/stages'

const km = (metres: number) => (metres / 1000).toFixed(2)

/** Zones by the codes of their first and last box. */
const ZONES = [
  { from: 'dz', to: 'fz', type: 'speed_limit', name: '限速区' },
  { from: 'dn_speed', to: 'fn', type: 'neutralization', name: '中立区' },
  { from: 'da', to: 'fa', type: 'average_speed', name: '均速区' },
] as const

/**
 * Keyed by the zone's `type`, so a new kind of zone needs an entry here too.
 */
const SUMMARIES = {
  speed_limit: (limit: number) => `限速 ${limit} km/h，每超过 1 km/h 加罚 2 秒；超速 40 km/h 以上交裁判组处理。`,
  neutralization: (limit: number) => `限速 ${limit} km/h，提前离开按剩余时间的两倍加罚。`,
  average_speed: (limit: number) => `平均 ${limit} km/h，偏差超过 5 km/h 加罚 1 分钟。`,
}

/**
 * A speed limit wins over an average speed; with neither, the limit reads 0.
 */
const limitOf = ({ waypoint }: Box) => Number(waypoint?.rules.speed_limit_kph ?? waypoint?.rules.average_speed_kph ?? 0)

function zoneRules(boxes: Box[]) {
  return boxes.flatMap((box, index) => {
    const zone = ZONES.find(({ from }) => from === box.waypoint?.code)
    // Takes the nearest closing box from this one onwards, so the boxes must be in driving order.
    // A zone that never closes yields no rule.
    const end = zone && boxes.slice(index).find(({ waypoint }) => waypoint?.code === zone.to)
    if (!zone || !end) return []
    return [
      {
        rule_type: zone.type,
        name: zone.name,
        range_label: `KM ${km(box.metres)} – ${km(end.metres)}`,
        penalty_summary: SUMMARIES[zone.type](limitOf(box)),
      },
    ]
  })
}

/**
 * `type` is matched against the rules' `rule_type` and removed before sending.
 */
const NOTES = [
  { type: 'speed_limit', category: 'speed', label: '超速', text: '限速区内按持续 3 秒以上的最高车速计算。' },
  { type: 'average_speed', category: 'average_speed', label: '控速', text: '均速区比的是稳，太快太慢都会罚。' },
  { type: 'waypoint_required', category: 'waypoint', label: '漏点', text: '没有进入航点的有效半径，每个加罚 2 分钟。' },
  { type: 'neutralization', category: 'neutralization', label: '中立区', text: '中立区内请慢行，不能提前离开。' },
]

/** What a driver can be penalised for on a stage, derived from its roadbook. */
export function penaltySheet(stage: Stage, { boxes, versionNo, publishedAt }: Roadbook) {
  const waypoints = boxes.filter(
    ({ waypoint }) => waypoint && ['wpc', 'wps', 'wpm', 'checkpoint'].includes(waypoint.code),
  )
  const metres = boxes.at(-1)?.metres ?? 0
  // 12.5 metres per second is 45 km/h: a stage of 50 km gets 4000 seconds as its target and 12000
  // as its maximum.
  const targetSeconds = Math.round(metres / 12.5)
  // Zones come first, then at most twelve waypoints in roadbook order; checkpoints count towards
  // the twelve but keep their own type, so they alone don't bring in the note on missed waypoints.
  const rules = [
    ...zoneRules(boxes),
    ...waypoints.slice(0, 12).map((box) => ({
      rule_type: box.waypoint?.code === 'checkpoint' ? 'checkpoint' : 'waypoint_required',
      name: box.waypoint?.name ?? '',
      range_label: `KM ${km(box.metres)}`,
      penalty_summary: '漏过加罚 2 分钟。',
    })),
  ]
  return {
    stage_no: stage.no,
    stage_name: stage.name,
    roadbook_version_no: versionNo,
    generated_at: new Date(publishedAt).toISOString(),
    baseline: {
      ...(stage.maxSpeedKph && { max_speed_kph: stage.maxSpeedKph }),
      max_allowed_time_seconds: targetSeconds * 3,
      target_seconds: targetSeconds,
      roadbook_distance_m: Math.round(metres),
      scoring_mode: 'race',
    },
    rider_notes: NOTES.filter(({ type }) => rules.some((rule) => rule.rule_type === type)).map(
      ({ type: _, ...note }) => note,
    ),
    rules,
  }
}
