/** Latitude and longitude in degrees. */
export type Point = [number, number]

const KM_PER_DEGREE = 111.32
const EARTH_RADIUS_M = 6_371_000
const STEPS = 30

const radians = (degrees: number) => (degrees * Math.PI) / 180

/** A smooth curve through four values in a row, between the middle two. */
const between = (a: number, b: number, c: number, d: number, t: number) =>
  0.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t ** 3)

/** A fine line through bends that are given in km east and north of the start. */
export function lineThrough(start: { lat: number; lng: number }, bends: Point[]): Point[] {
  const bend = (index: number) => bends[Math.min(bends.length - 1, Math.max(0, index))] ?? [0, 0]
  return Array.from({ length: (bends.length - 1) * STEPS + 1 }, (_, step) => {
    const index = Math.floor(step / STEPS)
    const around = [-1, 0, 1, 2].map((offset) => bend(index + offset)) as [Point, Point, Point, Point]
    const along = (axis: 0 | 1) => {
      const [a, b, c, d] = around
      return between(a[axis], b[axis], c[axis], d[axis], (step % STEPS) / STEPS)
    }
    const lat = start.lat + along(1) / KM_PER_DEGREE
    const lng = start.lng + along(0) / (KM_PER_DEGREE * Math.cos(radians(start.lat)))
    return [Number(lat.toFixed(7)), Number(lng.toFixed(7))]
  })
}

export function metresBetween([lat0, lng0]: Point, [lat1, lng1]: Point): number {
  const half =
    Math.sin(radians(lat1 - lat0) / 2) ** 2 +
    Math.cos(radians(lat0)) * Math.cos(radians(lat1)) * Math.sin(radians(lng1 - lng0) / 2) ** 2
  return 2 * EARTH_RADIUS_M * Math.atan2(Math.sqrt(half), Math.sqrt(1 - half))
}

/** Along a line, rounded. */
export const metresOf = (line: Point[]): number =>
  Math.round(line.reduce((sum, point, i) => sum + metresBetween(line[i - 1] ?? point, point), 0))

/** What lies within so many metres from the start. */
export function startOfLine(line: Point[], metres: number): Point[] {
  let along = 0
  const end = line.findIndex((point, i) => {
    along += metresBetween(line[i - 1] ?? point, point)
    return along > metres + 1
  })
  return end < 0 ? line : line.slice(0, end)
}

function bearing([lat0, lng0]: Point, [lat1, lng1]: Point): number {
  const east = Math.sin(radians(lng1 - lng0)) * Math.cos(radians(lat1))
  const north =
    Math.cos(radians(lat0)) * Math.sin(radians(lat1)) -
    Math.sin(radians(lat0)) * Math.cos(radians(lat1)) * Math.cos(radians(lng1 - lng0))
  return ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360
}

export interface Bend {
  point: Point
  /** From the start, along the line. */
  metres: number
  /** The direction that the route takes from here. */
  heading: number
  /** Degrees to the right of the direction that it came from; to the left when negative. */
  turn: number
}

/** How far before and after a bend its turn is measured. */
const SIGHT = Math.round(STEPS * 0.4)

/** The bends that a line was drawn through. */
export function bendsOf(line: Point[]): Bend[] {
  const bends: Bend[] = []
  let metres = 0
  for (const [index, point] of line.entries()) {
    metres += metresBetween(line[index - 1] ?? point, point)
    if (index % STEPS !== 0) continue
    const before = line[index - SIGHT]
    const after = line[index + SIGHT]
    const arrival = before && bearing(before, point)
    const heading = after ? bearing(point, after) : (arrival ?? 0)
    const turn = ((heading - (arrival ?? heading) + 540) % 360) - 180
    bends.push({ point, metres, heading, turn })
  }
  return bends
}
