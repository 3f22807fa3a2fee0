import { encodePng } from './png'
import type { Strokes } from './strokes'

// Paints the demo content's pictures: a sky, a sun and ranges of hills one before the other, with a drawing on top
// if wished. Phones can't show SVG pictures, so it has to be pixels.

type Rgb = [number, number, number]

interface Range {
  /** Height of its foot and of its highest point, as parts of the picture from the top. */
  foot: number
  top: number
  shape: 'dune' | 'peak' | 'mesa'
  /** How many hills fit into the width of a square picture. */
  hills: number
  color: string
}

export interface Scene {
  sky: [string, string]
  sun?: { x: number; y: number; radius: number; color: string }
  ranges: Range[]
  drawing?: Strokes
}

const rgb = (color: string): Rgb => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16)) as Rgb
const mix = ([r, g, b]: Rgb, [toR, toG, toB]: Rgb, part: number): Rgb => [
  r + (toR - r) * part,
  g + (toG - g) * part,
  b + (toB - b) * part,
]
const ease = (t: number) => t * t * (3 - 2 * t)

/** The same number from 0 to 1 for the same place. */
function dice(place: number, seed: number): number {
  const wave = Math.sin(place * 127.1 + seed * 311.7) * 43758.5453
  return wave - Math.floor(wave)
}

function noise(x: number, seed: number): number {
  const left = Math.floor(x)
  return dice(left, seed) + (dice(left + 1, seed) - dice(left, seed)) * ease(x - left)
}

/** How high a range stands at a place, from 0 at its foot to 1. */
function heightOf({ shape, hills }: Range, x: number, seed: number): number {
  const at = x * hills
  if (shape === 'dune') return noise(at, seed) * 0.85 + noise(at * 2.3, seed + 9) * 0.15
  if (shape === 'mesa') {
    const rock = noise(at * 1.4, seed)
    const flat = ease(Math.min(1, Math.max(0, (rock - 0.45) * 9)))
    return flat * (0.7 + 0.25 * dice(Math.round(at * 0.7), seed)) + noise(at * 9, seed + 5) * 0.05
  }
  const crag = [1, 2.1, 4.3, 8.9].map((scale, i) => (1 - Math.abs(2 * noise(at * scale, seed + i) - 1)) / 2 ** i)
  return crag.reduce((sum, part) => sum + part, 0) / 1.875
}

/** The distance of a place to the nearest line of a drawing. */
function distances({ lines, rings }: Strokes): (x: number, y: number) => number {
  const pieces = lines.flatMap((line) =>
    line.slice(1).map(([bx, by], i) => {
      const [ax, ay] = line[i] ?? [bx, by]
      return { ax, ay, dx: bx - ax, dy: by - ay, square: (bx - ax) ** 2 + (by - ay) ** 2 || 1 }
    }),
  )
  return (x, y) => {
    let nearest = Number.POSITIVE_INFINITY
    for (const { ax, ay, dx, dy, square } of pieces) {
      const along = Math.min(1, Math.max(0, ((x - ax) * dx + (y - ay) * dy) / square))
      const awayX = x - ax - along * dx
      const awayY = y - ay - along * dy
      nearest = Math.min(nearest, awayX * awayX + awayY * awayY)
    }
    nearest = Math.sqrt(nearest)
    for (const [cx, cy, radius] of rings) {
      nearest = Math.min(nearest, Math.abs(Math.sqrt((x - cx) ** 2 + (y - cy) ** 2) - radius))
    }
    return nearest
  }
}

const LINE_WIDTH = 3.6

export function paint(scene: Scene, width: number, height: number, seed: number): Buffer {
  const aspect = width / height
  const [skyTop, skyFoot] = scene.sky.map(rgb) as [Rgb, Rgb]
  const sun = scene.sun && { ...scene.sun, color: rgb(scene.sun.color) }
  const ranges = scene.ranges.map((range, i) => ({
    ...range,
    color: rgb(range.color),
    // The horizon of each half pixel column.
    crest: Array.from({ length: width * 2 }, (_, column) => {
      const up = heightOf(range, (column / (width * 2)) * aspect, seed + i * 17)
      return range.foot - (range.foot - range.top) * up
    }),
  }))

  const colorAt = (column: number, y: number): Rgb => {
    for (let i = ranges.length - 1; i >= 0; i -= 1) {
      const range = ranges[i]
      const crest = range?.crest[column] ?? 1
      // Haze lies at the foot of each range.
      if (range && y >= crest)
        return mix(range.color, skyFoot, Math.min(0.35, (y - crest) * 0.9) * (i < ranges.length - 1 ? 1 : 0.2))
    }
    const sky = mix(skyTop, skyFoot, ease(Math.min(1, y / 0.75)))
    if (!sun) return sky
    const away = Math.sqrt(((column / (width * 2) - sun.x) * aspect) ** 2 + (y - sun.y) ** 2)
    if (away < sun.radius) return sun.color
    return mix(sky, sun.color, 0.45 * Math.exp((sun.radius - away) * 7))
  }

  /** Where an edge runs through a pixel it takes four samples, elsewhere one is enough. */
  const hasEdge = (x: number, y: number): boolean => {
    const top = y / height
    const foot = (y + 1) / height
    for (const { crest } of ranges) {
      const left = crest[x * 2] ?? 1
      const right = crest[x * 2 + 1] ?? 1
      if ((left > top || right > top) && (left < foot || right < foot)) return true
    }
    if (!sun) return false
    const away = Math.sqrt((((x + 0.5) / width - sun.x) * aspect) ** 2 + ((y + 0.5) / height - sun.y) ** 2)
    return Math.abs(away - sun.radius) < 1 / height
  }
  const pixelAt = (x: number, y: number): Rgb => {
    if (!hasEdge(x, y)) return colorAt(x * 2, (y + 0.5) / height)
    const above = mix(colorAt(x * 2, (y + 0.25) / height), colorAt(x * 2 + 1, (y + 0.25) / height), 0.5)
    const below = mix(colorAt(x * 2, (y + 0.75) / height), colorAt(x * 2 + 1, (y + 0.75) / height), 0.5)
    return mix(above, below, 0.5)
  }

  const distanceTo = scene.drawing && distances(scene.drawing)
  const pixels = new Uint8Array(width * height * 3)
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      let color = pixelAt(x, y)
      if (distanceTo) {
        const away = distanceTo(((x + 0.5) / width) * 100, ((y + 0.5) / height) * 100)
        const edge = ((LINE_WIDTH / 2 - away) * width) / 100 + 0.5
        color = mix(color, [255, 255, 255], Math.min(1, Math.max(0, edge)))
      }
      const at = (y * width + x) * 3
      pixels[at] = color[0]
      pixels[at + 1] = color[1]
      pixels[at + 2] = color[2]
    }
  }
  return encodePng(width, height, pixels)
}
