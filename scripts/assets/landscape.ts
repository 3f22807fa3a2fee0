// What both cover pictures are made of: ridges that a seed decides, drawn far to near.

export const WIDTH = 1600
export const HEIGHT = 1000

/** Numbers from 0 to 1 that are the same at every run. */
export function randomFrom(seed: number): () => number {
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let t = Math.imul(state ^ (state >>> 15), 1 | state)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) / 4_294_967_296
  }
}

export type Point = [x: number, y: number]

/** A mountain line through the given points, broken ever finer; `roughness` is how far the first break may stray. */
export function ridge(seed: number, through: Point[], roughness: number, rounds = 7): Point[] {
  const random = randomFrom(seed)
  let line = through
  let stray = roughness
  for (let round = 0; round < rounds; round++) {
    line = line.flatMap((point, i) => {
      const next = line[i + 1]
      if (!next) return [point]
      const middle: Point = [(point[0] + next[0]) / 2, (point[1] + next[1]) / 2 + (random() - 0.5) * 2 * stray]
      return [point, middle]
    })
    stray *= 0.52
  }
  return line
}

export const linePath = (points: Point[]) =>
  points.map(([x, y], i) => `${i ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('')

/** The land below a line. */
export const landPath = (points: Point[]) => `${linePath(points)}V${HEIGHT}H${points[0]?.[0] ?? 0}Z`

export const verticalGradient = (id: string, stops: [offset: number, colour: string][]) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="0" y2="1">${stops
    .map(([offset, colour]) => `<stop offset="${offset}" stop-color="${colour}"/>`)
    .join('')}</linearGradient>`

export const scene = (definitions: string, content: string) => `
  <svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">
    <defs>${definitions}</defs>${content}
  </svg>`
