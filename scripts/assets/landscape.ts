// What both cover pictures are made of: ridges, trees and light, decided by seeds so that every run draws the same.

export const WIDTH = 1600
export const HEIGHT = 1080

/** Cards fade the lower half of a cover into their own colour, so the scene is cut to sit high in the picture. */
const CUT_ABOVE = 80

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
 * The sides of a range that face the sun: below each summit a broken spine parts light from shade, and the light fades
 * towards the valley. `reach` is how far down the face it comes.
 */
export function sunlitFaces(
  id: string,
  line: Point[],
  summits: number[],
  { sun, reach, colour }: { sun: Point; reach: number; colour: string },
): string {
  const random = randomFrom(reach)
  const faces = summits.map((near) => {
    const [x, y] = line
      .filter((point) => Math.abs(point[0] - near) < 60)
      .reduce((highest, point) => (point[1] < highest[1] ? point : highest))
    const side = x < sun[0] ? 1 : -1
    const crest: Point[] = []
    let lowest = y
    for (const point of side > 0 ? line : [...line].reverse()) {
      if ((point[0] - x) * side <= 0) continue
      lowest = Math.max(lowest, point[1])
      if (point[1] < lowest - 12) break
      crest.push(point)
    }
    const end = crest.at(-1)?.[0] ?? x
    const spine = Array.from({ length: 11 }, (_, i): Point => {
      const down = (1 - i / 11) ** 1.2
      const step = (i % 2 ? 0.12 : -0.05) * (0.2 + random() * 1.2) * Math.sqrt(down)
      return [x + side * reach * (down * 0.3 + step), y + reach * (down + (i % 2 ? 0.03 : 0))]
    })
    return `<path d="${linePath([[x, y], ...crest, [end + side * reach * 0.3, y + reach], ...spine])}Z" fill="url(#${id}-light)"/>`
  })
  return `<clipPath id="${id}-range"><path d="${landPath(line)}"/></clipPath>
    <linearGradient id="${id}-light" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${colour}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></linearGradient>
    <g clip-path="url(#${id}-range)">${faces.join('')}</g>`
}

/** A conifer standing at a place: boughs that hang, grow longer towards the ground and are never quite even. */
export function conifer(random: () => number, x: number, y: number, height: number): string {
  const boughs = Math.max(5, Math.round(height ** 0.58))
  const step = (height * 0.92) / boughs
  /** One side from the top down, as the ends and the bends between them. */
  const side = (direction: 1 | -1) => {
    const ends: Point[] = [[x, y - height]]
    const bends: Point[] = []
    for (let i = 1; i <= boughs; i++) {
      const out = direction * height * (0.015 + 0.15 * (i / boughs) ** 0.9) * (0.65 + random() * 0.55)
      const under = y - height + i * step
      bends.push([x + out * 0.45, under - step * 0.5], [x + out * 0.6, under + step * 0.1])
      ends.push([x + out, under + step * (0.1 + random() * 0.5)], [x + out * 0.3, under])
    }
    return { ends, bends }
  }
  const place = ([px, py]: Point = [x, y]) => `${px.toFixed(1)} ${py.toFixed(1)}`
  const trunk = Math.max(0.6, height * 0.011)
  const right = side(1)
  const left = side(-1)
  const down = right.bends.map((bend, i) => `Q${place(bend)} ${place(right.ends[i + 1])}`)
  const up = left.bends.map((bend, i) => `Q${place(bend)} ${place(left.ends[i])}`).reverse()
  return `M${place(right.ends[0])}${down.join('')}L${place([x + trunk, y])}H${(x - trunk).toFixed(1)}L${place(left.ends.at(-1))}${up.join('')}Z`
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

/** Blades of grass along a line, in tufts. */
export function grass(seed: number, line: Point[], gap: number, height: number): string {
  const random = randomFrom(seed)
  const blades: string[] = []
  for (let x = 0; x < WIDTH; x += gap * (0.3 + random() * 1.4)) {
    const tall = height * (0.4 + random() * random() * 1.2)
    const lean = (random() - 0.3) * tall * 0.7
    const y = heightAt(line, x) + 4
    blades.push(
      `M${(x - 1.6).toFixed(1)} ${y.toFixed(1)}Q${(x + lean * 0.2).toFixed(1)} ${(y - tall * 0.6).toFixed(1)} ${(x + lean).toFixed(1)} ${(y - tall).toFixed(1)}Q${(x + lean * 0.3 + 2).toFixed(1)} ${(y - tall * 0.5).toFixed(1)} ${(x + 1.8).toFixed(1)} ${y.toFixed(1)}Z`,
    )
  }
  return blades.join('')
}

/** Flowers in the grass below a line: they stand in groups and are larger towards the viewer. */
export function flowers(seed: number, line: Point[], groups: number, depth: number): string {
  const random = randomFrom(seed)
  return Array.from({ length: groups }, () => {
    const near = random() ** 0.8
    const middle = random() * WIDTH
    const spread = 12 + near * 60
    return Array.from({ length: 3 + Math.floor(random() * 7) }, () => {
      const x = middle + (random() + random() - 1) * spread
      const y = heightAt(line, middle) - 4 + near * depth + (random() - 0.5) * spread * 0.3
      return `<circle cx="${x.toFixed(0)}" cy="${y.toFixed(0)}" r="${(0.9 + near * 1.9 * (0.6 + random() * 0.6)).toFixed(1)}"/>`
    }).join('')
  }).join('')
}

/** A bank of thin cloud: streaks that lie over each other, densest in the middle. */
export function cloud(seed: number, x: number, y: number, length: number, thickness: number): string {
  const random = randomFrom(seed)
  return Array.from({ length: 7 }, () => {
    const width = length * (0.3 + random() * 0.45)
    const left = x + (length - width) * random()
    const top = y + (random() - 0.5) * thickness * 2.2
    const high = thickness * (0.25 + random() * 0.35)
    return `<path d="M${left.toFixed(0)} ${top.toFixed(0)}q${(width * 0.4).toFixed(0)} ${(-high * 1.6).toFixed(0)} ${width.toFixed(0)} 0q${(-width * 0.5).toFixed(0)} ${high.toFixed(0)} ${(-width).toFixed(0)} 0Z"/>`
  }).join('')
}

export const verticalGradient = (
  id: string,
  from: number,
  to: number,
  stops: [offset: number, colour: string, opacity?: number][],
) =>
  `<linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="0" y1="${from}" x2="0" y2="${to}">${stops
    .map(
      ([offset, colour, opacity = 1]) => `<stop offset="${offset}" stop-color="${colour}" stop-opacity="${opacity}"/>`,
    )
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
  <svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT - CUT_ABOVE}" viewBox="0 ${CUT_ABOVE} ${WIDTH} ${HEIGHT - CUT_ABOVE}">
    <defs>${definitions}</defs>${content}
  </svg>`
