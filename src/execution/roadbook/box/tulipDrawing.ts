import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull, ofTable } from '@/server/readers'
import { normalizeDegrees } from '../navigation'

// The way through a box, drawn from its turn alone: the car comes from below, the arrow is where it goes.

const TURN_TYPE_ANGLES: Record<string, number> = {
  straight: 0,
  keep_left: -20,
  keep_right: 20,
  slight_left: -45,
  slight_right: 45,
  left: -90,
  right: 90,
  sharp_left: -135,
  sharp_right: 135,
  uturn: -180,
}

const WIDTH = 240
const HEIGHT = 174
const ENTRY = '120 150'
const JUNCTION = { x: 120, y: 92 }
const EXIT_LENGTH = 58
const HEAD_LENGTH = 20
const HEAD_HALF_WIDTH = 15
const SHARPEST_TURN = 155
const UTURN_OFFSET = 44
/** From here on the road that is not taken is drawn as well. */
const STUB_FROM = 25
const INK = '#050505'
const ROUTE = '#101CFF'

/** Into (−180, 180]. @public */
export function normalizeTurnAngle(angle: number): number {
  const turn = normalizeDegrees(angle + 180) - 180
  return turn === -180 ? 180 : turn
}

/** Degrees to the right of straight on; null for a box that doesn't say. */
export function resolveTurnAngle({ turnAngleDeg, turnType }: RoadbookItem): number | null {
  const angle = numberOrNull(turnAngleDeg)
  if (angle !== null) return normalizeTurnAngle(angle)
  return ofTable(TURN_TYPE_ANGLES, turnType) ?? null
}

export interface TulipPaths {
  route: string
  arrow: string
  /** The road straight on, for a turn that leaves it. */
  context: string | null
}

const tenth = (value: number) => Math.round(value * 10) / 10

export function buildTulipPaths(angle: number | null): TulipPaths {
  const turn = normalizeTurnAngle(angle ?? 0)
  const { x, y } = JUNCTION
  const entry = `M${ENTRY} L${x} ${y}`
  const context = `M${x} ${y} L120 28`
  if (Math.abs(turn) > SHARPEST_TURN) {
    const side = x + UTURN_OFFSET * (turn > 0 && turn < 180 ? 1 : -1)
    return {
      route: `${entry} C120 44 ${side} 44 ${side} 92 L${side} 124`,
      arrow: `M${side - HEAD_HALF_WIDTH} 104 L${side} 124 L${side + HEAD_HALF_WIDTH} 104`,
      context,
    }
  }
  const sin = Math.sin((turn * Math.PI) / 180)
  const cos = Math.cos((turn * Math.PI) / 180)
  /** So far along the exit, and so far to its right. */
  const at = (along: number, right = 0) =>
    `${tenth(x + along * sin + right * cos)} ${tenth(y - along * cos + right * sin)}`
  const tip = at(EXIT_LENGTH)
  const base = EXIT_LENGTH - HEAD_LENGTH
  return {
    route: `${entry} L${tip}`,
    arrow: `M${at(base, HEAD_HALF_WIDTH)} L${tip} L${at(base, -HEAD_HALF_WIDTH)}`,
    context: Math.abs(turn) >= STUB_FROM ? context : null,
  }
}

const stroke = (path: string | null, color: string, width: number) =>
  path &&
  `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`

export function buildTulipSvg(angle: number | null): string {
  const { route, arrow, context } = buildTulipPaths(angle)
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}">`,
    stroke(context, INK, 7) ?? '',
    stroke(route, ROUTE, 11),
    stroke(arrow, ROUTE, 11),
    `<circle cx="120" cy="150" r="8" fill="${INK}"/></svg>`,
  ].join('')
}
