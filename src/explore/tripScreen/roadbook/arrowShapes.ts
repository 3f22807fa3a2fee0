// How manoeuvres are drawn, on a square of 200 units with y growing downward.

export interface ArrowMove {
  /**
   * The shaft alone, as SVG path data. It stops short of `tip` to leave the head its room: in
   * `right` it ends at x 156, and the tip lies at 176.
   */
  path: string
  /**
   * The same point as the path's first `M`; whoever moves one has to move the other.
   */
  start: [number, number]
  /**
   * The heads are drawn around the origin, so they fit here once they are turned by `headAngle`.
   */
  tip: [number, number]
  /** In degrees, 0 to the right and -90 up. */
  headAngle: number
  /** The road that goes on straight ahead. */
  context?: string
}

/**
 * Starts at 104, where the shaft of a full turn begins to bend, so the road ahead joins it without
 * a gap.
 */
const AHEAD = 'M100 104 L100 40'
/**
 * Slight turns begin to bend lower, at 112, so this one starts lower too.
 */
const AHEAD_SLIGHT = 'M100 108 L100 40'

/** @public */
export const ARROW_MOVES: Readonly<Record<string, ArrowMove>> = {
  straight: { path: 'M100 172 L100 44', start: [100, 172], tip: [100, 26], headAngle: -90 },
  right: {
    path: 'M100 172 L100 104 Q100 84 120 84 L156 84',
    start: [100, 172],
    tip: [176, 84],
    headAngle: 0,
    context: AHEAD,
  },
  left: {
    path: 'M100 172 L100 104 Q100 84 80 84 L44 84',
    start: [100, 172],
    tip: [24, 84],
    headAngle: 180,
    context: AHEAD,
  },
  uturn: {
    path: 'M118 172 L118 80 Q118 52 94 52 Q70 52 70 80 L70 132',
    start: [118, 172],
    tip: [70, 152],
    headAngle: 90,
  },
  slight_right: {
    path: 'M100 172 L100 112 Q100 100 110 90 L146 54',
    start: [100, 172],
    tip: [160, 40],
    headAngle: -45,
    context: AHEAD_SLIGHT,
  },
  slight_left: {
    path: 'M100 172 L100 112 Q100 100 90 90 L54 54',
    start: [100, 172],
    tip: [40, 40],
    headAngle: -135,
    context: AHEAD_SLIGHT,
  },
  start: { path: 'M100 176 L100 60', start: [100, 176], tip: [100, 42], headAngle: -90 },
}

/** Ends in a disc in place of a head. */
export const ARRIVE_GLYPH: ArrowMove = {
  path: 'M100 176 L100 132',
  start: [100, 176],
  tip: [100, 122],
  headAngle: 0,
}

/** With their point at the origin, to the right. */
export const ARROW_HEADS = {
  triangle: 'M2 0 L-22 -14 L-22 14 Z',
  swept: 'M4 0 L-24 -16 L-15 0 L-24 16 Z',
  round: 'M3 0 Q-4 -3 -22 -15 Q-27 -17 -25 -11 L-19 0 L-25 11 Q-27 17 -22 15 Q-4 3 3 0 Z',
  chevron: 'M-20 -15 L0 0 L-20 15',
}

/**
 * Offsets rise from 0 to 1. The last colour is also the `headColor` of `BRAND`, so a shaft that
 * ends in it meets its head without a seam.
 */
export const ARROW_GRADIENT_STOPS: readonly [offset: number, color: string][] = [
  [0, '#FFC59A'],
  [0.55, '#FF7A3D'],
  [1, '#F0420A'],
]

export interface ArrowStyle {
  /**
   * A colour, or the word `gradient`, which is no colour and has to be told apart before drawing.
   */
  stroke: string
  width: number
  /**
   * Dash and gap in turn: `2 19` gives marks of 2 units with 19 between them. Without it the line
   * is solid.
   */
  dash?: string
  head: keyof typeof ARROW_HEADS
  headColor: string
  /**
   * Multiplies the head's own size: `swept` is 28 units long, and 30.8 at 1.1.
   */
  headScale: number
  /** A wide road lies under the path; 0 for none. */
  roadWidth: number
  context: { color: string; width: number; dash?: string }
  dot: { fill?: string; outline?: string; radius: number }
}

/**
 * Three other styles spread this one, so a change here reaches them wherever they don't override
 * it. The spread is shallow: a `dot` or `context` given there replaces the whole object, which is
 * why the dot of `chevron` has no fill.
 */
const BRAND: ArrowStyle = {
  stroke: 'gradient',
  width: 13,
  head: 'swept',
  headColor: '#F0420A',
  headScale: 1.1,
  roadWidth: 0,
  context: { color: '#D9D2C5', width: 12 },
  dot: { fill: '#FFB98A', outline: '#FFFFFF', radius: 8 },
}

/** @public */
export const ARROW_STYLES: Readonly<Record<string, ArrowStyle>> = {
  brand: BRAND,
  classic: {
    stroke: '#165DFF',
    width: 11,
    head: 'triangle',
    headColor: '#165DFF',
    headScale: 1,
    roadWidth: 0,
    context: { color: '#111111', width: 6 },
    dot: { fill: '#111111', radius: 8 },
  },
  brand_road: {
    ...BRAND,
    width: 9,
    head: 'round',
    headScale: 1.05,
    roadWidth: 26,
    context: { color: '#E4DED2', width: 26 },
    dot: { fill: '#1A1714', radius: 7 },
  },
  ink: {
    stroke: '#1A1714',
    width: 9,
    head: 'triangle',
    headColor: '#FF5A1F',
    headScale: 1.15,
    roadWidth: 0,
    context: { color: '#C9C2B5', width: 5, dash: '1 10' },
    dot: { fill: '#1A1714', radius: 7 },
  },
  chevron: {
    ...BRAND,
    width: 8,
    head: 'chevron',
    headScale: 1,
    context: { color: '#D9D2C5', width: 7 },
    dot: { outline: '#F0420A', radius: 6 },
  },
  steps: { ...BRAND, width: 11, dash: '2 19', context: { color: '#D9D2C5', width: 7 } },
}

/**
 * `hasOwn` keeps inherited names such as `toString` from passing as entries. The cast holds only
 * while `fallback` is a key of the record, which the compiler doesn't check.
 */
const own = <T>(record: Readonly<Record<string, T>>, name: string | null, fallback: string): T =>
  (name !== null && Object.hasOwn(record, name) ? record[name] : record[fallback]) as T

/**
 * `arrive` is asked for first because it has no entry in `ARROW_MOVES` and would come out as
 * `straight`, as null and unknown names do.
 */
export const arrowMove = (move: string | null): ArrowMove =>
  move === 'arrive' ? ARRIVE_GLYPH : own(ARROW_MOVES, move, 'straight')

/**
 * Takes any string; a name without an entry gets `brand`, never undefined.
 */
export const arrowStyleOf = (style: string): ArrowStyle => own(ARROW_STYLES, style, 'brand')
