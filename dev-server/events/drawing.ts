/*
 * Renders layers of lines and rings either as PNG pixels or as SVG text. For PNG, `pieces` splits
 * a layer into segments and rings that know their distance to a point, `coverage` turns the
 * distances into a smooth edge, and `drawPng` blends the colour over white. `drawSvg` leaves the
 * drawing to the viewer and can write in several manners.
 */
import { encodePng } from '../pictures/png'
import { pathOf, type Strokes } from '../pictures/strokes'

/** Lines of one width and colour in a box of 100 by 100. */
export interface Layer extends Strokes {
  width: number
  /**
   * Has to be `#rrggbb`, because `drawPng` reads the hex pairs by position.
   */
  color: string
}

const PAPER = 255

interface Piece {
  /** The part of the picture that the piece can touch: left, top, right, bottom. */
  reach: [number, number, number, number]
  distance: (x: number, y: number) => number
}

const pieces = ({ lines, rings }: Strokes): Piece[] => [
  ...lines.flatMap((line) =>
    line.slice(1).map(([bx, by], i): Piece => {
      // `slice(1)` shifts the index by one, so `line[i]` is the point before `[bx, by]`.
      const [ax, ay] = line[i] ?? [bx, by]
      // A segment without length would divide by zero; with 1 it counts as a single point.
      const square = (bx - ax) ** 2 + (by - ay) ** 2 || 1
      return {
        reach: [Math.min(ax, bx), Math.min(ay, by), Math.max(ax, bx), Math.max(ay, by)],
        distance: (x, y) => {
          // The nearest place on the segment, from 0 at its start to 1 at its end. Clamping it
          // gives the strokes round ends.
          const along = Math.min(1, Math.max(0, ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / square))
          return Math.sqrt((x - ax - along * (bx - ax)) ** 2 + (y - ay - along * (by - ay)) ** 2)
        },
      }
    }),
  ),
  ...rings.map(
    ([cx, cy, radius]): Piece => ({
      reach: [cx - radius, cy - radius, cx + radius, cy + radius],
      distance: (x, y) => Math.abs(Math.sqrt((x - cx) ** 2 + (y - cy) ** 2) - radius),
    }),
  ),
]

/** How much of each pixel a layer covers, from 0 to 1. */
function coverage(layer: Layer, side: number): Float32Array {
  const covered = new Float32Array(side * side)
  const pixel = 100 / side
  // Reaches one pixel beyond the stroke, so that the soft edge isn't cut off.
  const margin = layer.width / 2 + pixel
  for (const { reach, distance } of pieces(layer)) {
    const [left, top, right, bottom] = reach
    const first = (edge: number) => Math.max(0, Math.floor((edge - margin) / pixel))
    const last = (edge: number) => Math.min(side - 1, Math.ceil((edge + margin) / pixel))
    for (let y = first(top); y <= last(bottom); y += 1) {
      for (let x = first(left); x <= last(right); x += 1) {
        // Measured at the pixel's middle. With pixels of size 1 and a width of 4, a distance of
        // 1.5 gives 1, 2 gives 0.5 and 2.5 gives 0.
        const part = (layer.width / 2 - distance((x + 0.5) * pixel, (y + 0.5) * pixel)) / pixel + 0.5
        const at = y * side + x
        // The maximum, not the sum, or the joints where pieces overlap would come out darker than
        // the rest of a soft edge. It also lifts negative parts to 0.
        covered[at] = Math.max(covered[at] ?? 0, Math.min(1, part))
      }
    }
  }
  return covered
}

export function drawPng(layers: Layer[], side: number): Buffer {
  const pixels = new Uint8Array(side * side * 3).fill(PAPER)
  for (const layer of layers) {
    // `#d32f2f` becomes 211, 47 and 47.
    const ink = [1, 3, 5].map((at) => Number.parseInt(layer.color.slice(at, at + 2), 16))
    coverage(layer, side).forEach((part, at) => {
      if (part === 0) return
      for (let i = 0; i < 3; i += 1) {
        pixels[at * 3 + i] = Math.round((pixels[at * 3 + i] ?? PAPER) * (1 - part) + (ink[i] ?? 0) * part)
      }
    })
  }
  return encodePng(side, side, pixels)
}

/** How a drawing program writes its files: with a style sheet, without a frame; and one that broke off on its way. */
export type Manner = 'plain' | 'styled' | 'frameless' | 'broken'

/**
 * Matches the round ends that the PNG gets from its distances.
 */
const ROUND = { 'stroke-linecap': 'round', 'stroke-linejoin': 'round' }

export function drawSvg(layers: Layer[], manner: Manner = 'plain'): string {
  const isStyled = manner === 'styled'
  const looks = layers.map(({ color, width }) => ({ fill: 'none', stroke: color, 'stroke-width': width, ...ROUND }))
  // Writes one look in two ways: `stroke:#1c1c1e` for the style sheet, `stroke="#1c1c1e"` for
  // attributes.
  const written = (look: object, between: string, around: string) =>
    Object.entries(look).map(([name, value]) => `${name}${between}${around}${value}${around}`)
  const sheet = looks.map((look, index) => `.way-${index}{${written(look, ':', '').join(';')}}`).join('')
  const paths = layers.map((layer, index) => {
    const look = isStyled ? `class="way-${index}"` : written(looks[index] ?? {}, '=', '"').join(' ')
    return `<path d="${pathOf(layer)}" ${look}/>`
  })
  // Without a `viewBox` the drawing doesn't scale with the size it is shown at.
  const frame = manner === 'frameless' ? 'width="100" height="100"' : 'viewBox="0 0 100 100"'
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${frame}>${isStyled ? `<style>${sheet}</style>` : ''}<path d="M0 0h100v100H0z" fill="#ffffff"/>${paths.join('')}</svg>`
  // Cuts before the last path, so the top layer and the closing tag are gone.
  return manner === 'broken' ? svg.slice(0, svg.lastIndexOf('<path')) : svg
}
