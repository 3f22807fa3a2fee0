// What both cover pictures are made of: ridges, trees and light, decided by seeds so that every run draws the same.

export const WIDTH = 1600
export const HEIGHT = 1000

export type Point = [x: number, y: number]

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

/** A mountain line through the given points, broken ever finer; `roughness` is how far the first break may stray. */
export function ridge(seed: number, through: Point[], roughness: number, rounds = 6): Point[] {
  const random = randomFrom(seed)
  let line = through
  let stray = roughness
  for (let round = 0; round < rounds; round++) {
    line = line.flatMap((point, i) => {
      const next = line[i + 1]
      if (!next) return [point]
      return [point, [(point[0] + next[0]) / 2, (point[1] + next[1]) / 2 + (random() - 0.5) * 2 * stray] as Point]
    })
    stray *= 0.5
  }
  return line
}

/** The line's height above a place. */
export function heightAt(line: Point[], x: number): number {
  const i = line.findIndex((point) => point[0] >= x)
  const right = line[i] ?? line[line.length - 1]
  const left = line[i - 1] ?? right
  if (!left || !right || left[0] === right[0]) return right?.[1] ?? 0
  return left[1] + ((right[1] - left[1]) * (x - left[0])) / (right[0] - left[0])
}

export const linePath = (points: Point[]) =>
  points.map(([x, y], i) => `${i ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('')

/** The land below a line. */
export const landPath = (points: Point[]) => `${linePath(points)}V${HEIGHT}H${points[0]?.[0] ?? 0}Z`

/**
 * The sides of a range that the sun reaches: from each summit down the ridge to the right, and back along a jagged
 * spur. `reach` is how far a spur runs down the face.
 */
export function litFaces(seed: number, line: Point[], summits: number[], reach: number): string {
  const random = randomFrom(seed)
  return summits
    .map((x) => {
      const start = line.findIndex((point) => point[0] >= x)
      const summit = line[start]
      if (!summit) return ''
      const depth = reach * (0.75 + random() * 0.5)
      const crest = line.slice(start).filter(([px, py]) => px - summit[0] < depth * 1.15 && py >= summit[1] - 4)
      const end = crest[crest.length - 1] ?? summit
      const foot: Point = [summit[0] + depth * 0.16, summit[1] + depth * 1.25]
      const spur = ridge(
        Math.floor(random() * 1e6),
        [end, [end[0] - depth * 0.2, end[1] + depth * 0.3], foot],
        depth * 0.1,
        3,
      )
      const back = ridge(
        Math.floor(random() * 1e6),
        [foot, [summit[0] - depth * 0.04, summit[1] + depth * 0.6], summit],
        depth * 0.14,
        3,
      )
      return `${linePath([...crest, ...spur, ...back])}Z`
    })
    .join('')
}

/** A conifer standing at a place, its branches a little uneven. */
export function conifer(random: () => number, x: number, y: number, height: number): string {
  const tiers = Math.max(4, Math.round(height / 14))
  const side = (direction: 1 | -1) =>
    Array.from({ length: tiers }, (_, i) => {
      const drop = (i + 1) / tiers
      const out = height * 0.2 * drop * (0.8 + random() * 0.4)
      return [
        [x + direction * out, y - height * (1 - drop) * 0.94 - height * 0.05],
        [x + direction * out * 0.5, y - height * (1 - drop) * 0.94 - height * 0.07],
      ] as Point[]
    })
  const right = side(1).flat()
  const left = side(-1).flat().reverse()
  return `${linePath([[x, y - height], ...right, [x + height * 0.02, y], [x - height * 0.02, y], ...left])}Z`
}

/** Conifers along a line, thinning out where `density` falls. */
export function forest(
  seed: number,
  line: Point[],
  gap: number,
  height: number,
  density: (x: number) => number,
): string {
  const random = randomFrom(seed)
  const trees: string[] = []
  for (let x = -20; x < WIDTH + 20; x += gap * (0.5 + random())) {
    if (random() > density(x)) continue
    trees.push(
      conifer(random, x, heightAt(line, Math.max(0, Math.min(WIDTH, x))) + 6, height * (0.55 + random() * 0.75)),
    )
  }
  return trees.join('')
}

export const verticalGradient = (id: string, from: number, to: number, stops: [offset: number, colour: string][]) =>
  `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="0" y1="${from}" x2="0" y2="${to}">${stops
    .map(([offset, colour]) => `<stop offset="${offset}" stop-color="${colour}"/>`)
    .join('')}</linearGradient>`

/** Light that fades with the distance from its source. */
export const glow = (id: string, x: number, y: number, radius: number, colour: string, strength: number) =>
  `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="${x}" cy="${y}" r="${radius}">${[
    1, 0.56, 0.26, 0.08, 0,
  ]
    .map(
      (level, i) => `<stop offset="${i / 4}" stop-color="${colour}" stop-opacity="${(level * strength).toFixed(3)}"/>`,
    )
    .join('')}</radialGradient>`

export const scene = (definitions: string, content: string) => `
  <svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">
    <defs>${definitions}</defs>${content}
  </svg>`
