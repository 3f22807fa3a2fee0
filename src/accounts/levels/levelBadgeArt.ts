/*
 * Turns a level into plain shape data for its badge: hexagons, an optional frame, and an emblem
 * followed by pips. `levelBadgeArt` clamps the level first, so the tier, the shade and the pips
 * all derive from the same whole number. Emblems are stored at full size and copied through
 * `scaleShape`, which leaves the shared table unchanged.
 */
import { clampLevel, LEVEL_BADGE_MAX, type LevelTier, levelTier } from './levelTiers'

// The badge of each level as shapes in a square of 100 by 100. The second level of a tier has a second pip; from
// level 5 on the hexagon stands in a frame.

interface ShapeLook {
  fill: string
  stroke?: string
  strokeWidth?: number
  dash?: string
  opacity?: number
}

export type BadgeShapeArt = ShapeLook &
  ({ kind: 'circle'; cx: number; cy: number; r: number } | { kind: 'path'; d: string })

export interface BadgeArt {
  tier: LevelTier
  /** The gradient's colours, top and bottom. */
  fill: [string, string]
  edge: string
  body: string
  inset: string
  frame: { d: string; color: string; width: number } | null
  shapes: BadgeShapeArt[]
}

const WHITE = '#FFFFFF'
const GOLD = '#F5C542'

const FIRST_FRAMED_LEVEL = 5
const FIRST_WIDE_FRAME_LEVEL = 9

const twoDecimals = (value: number) => Math.round(value * 100) / 100

const HEXAGON = [
  [50, 4],
  [89, 26.5],
  [89, 73.5],
  [50, 96],
  [11, 73.5],
  [11, 26.5],
] as const

const closedPath = (corners: (readonly [number, number])[]) =>
  `M${corners.map(([x, y]) => `${twoDecimals(x)} ${twoDecimals(y)}`).join(' L')} Z`

/**
 * Shrinks toward the centre at 50, 50: with 0.88 the top corner moves from y 4 to 50 - 46 * 0.88 =
 * 9.52.
 */
const hexPath = (scale: number) => closedPath(HEXAGON.map(([x, y]) => [50 + (x - 50) * scale, 50 + (y - 50) * scale]))

const star = closedPath(
  Array.from({ length: 10 }, (_, corner) => {
    // Even corners are the tips and odd ones the notches. The -90 degrees below put the first tip
    // straight up, at 60, 15.
    const radius = corner % 2 ? 3 : 7
    const angle = ((corner * 36 - 90) * Math.PI) / 180
    return [60 + radius * Math.cos(angle), 22 + radius * Math.sin(angle)]
  }),
)

const dot = (cx: number, cy: number, r: number): BadgeShapeArt => ({ kind: 'circle', cx, cy, r, fill: WHITE })
const area = (d: string): BadgeShapeArt => ({ kind: 'path', d, fill: WHITE })
const line = (d: string, strokeWidth: number, dash?: string): BadgeShapeArt => ({
  kind: 'path',
  d,
  fill: 'none',
  stroke: WHITE,
  strokeWidth,
  dash,
})

const EMBLEMS: Record<LevelTier['code'], BadgeShapeArt[]> = {
  start: [dot(50, 60, 6), line('M50 50 L50 34', 6, '2 9')],
  trail: [line('M34 68 C48 64 38 52 50 48 S62 36 66 30', 5), dot(66, 30, 4)],
  pioneer: [line('M40 70 L40 28', 5), area('M42 30 L66 37 L42 46 Z')],
  expedition: [
    { kind: 'circle', cx: 50, cy: 48, r: 19, fill: 'none', stroke: WHITE, strokeWidth: 5 },
    area('M50 30 L56 48 L50 66 L44 48 Z'),
  ],
  legend: [area('M26 68 L42 44 L50 54 L60 36 L76 68 Z'), area(star)],
}

const scaledX = (x: number, scale: number) => twoDecimals(50 + (x - 50) * scale)
/**
 * Vertical scaling keeps y 52 in place rather than 50, so at 0.86 a dot at y 60 lands on 58.88.
 */
const scaledY = (y: number, scale: number) => twoDecimals(52 + (y - 52) * scale)

/** Every command used here takes pairs of x and y. */
function scalePath(d: string, scale: number): string {
  // Numbers are taken alternately as x and y, starting with x. A command with a single number,
  // such as H or V, or an arc would shift the pairing for the rest of the path.
  let isX = false
  return d.replace(/-?\d+(\.\d+)?/g, (number) => {
    isX = !isX
    return String(isX ? scaledX(Number(number), scale) : scaledY(Number(number), scale))
  })
}

function scaleShape(shape: BadgeShapeArt, scale: number): BadgeShapeArt {
  // Shapes without a stroke keep an undefined width. The dash pattern is not scaled, so `2 9`
  // stays the same at both emblem sizes.
  const strokeWidth = shape.strokeWidth && twoDecimals(shape.strokeWidth * scale)
  if (shape.kind === 'path') return { ...shape, strokeWidth, d: scalePath(shape.d, scale) }
  const { cx, cy, r } = shape
  return { ...shape, strokeWidth, cx: scaledX(cx, scale), cy: scaledY(cy, scale), r: twoDecimals(r * scale) }
}

export function levelBadgeArt(anyLevel: number): BadgeArt {
  const level = clampLevel(anyLevel)
  const tier = levelTier(level)
  // 0 for odd levels and 1 for even ones, which selects the shade and adds the second pip.
  const second = (level - 1) % 2
  const { fill, edge } = tier.shades[second as 0 | 1]
  // A frame takes the full hexagon, so the body shrinks to 0.88 and the emblem to 0.78 to stay
  // inside it.
  const framed = level >= FIRST_FRAMED_LEVEL
  // One pip sits at x 50, two at 45.5 and 54.5. They are added after the emblem is scaled, so they
  // keep their place and size on every badge.
  const pips = Array.from({ length: second + 1 }, (_, pip) => ({
    ...dot(twoDecimals(50 + (pip - second / 2) * 9), 84, 3),
    opacity: 0.95,
  }))
  return {
    tier,
    fill,
    edge,
    body: hexPath(framed ? 0.88 : 1),
    inset: hexPath(framed ? 0.76 : 0.86),
    frame: framed
      ? {
          d: hexPath(1),
          color: level === LEVEL_BADGE_MAX ? GOLD : edge,
          width: level >= FIRST_WIDE_FRAME_LEVEL ? 5 : 3,
        }
      : null,
    shapes: [...EMBLEMS[tier.code].map((shape) => scaleShape(shape, framed ? 0.78 : 0.86)), ...pips],
  }
}
