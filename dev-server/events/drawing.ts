import { encodePng } from '../pictures/png'
import { pathOf, type Strokes } from '../pictures/strokes'

/** Lines of one width and colour in a box of 100 by 100. */
export interface Layer extends Strokes {
  width: number
  color: string
}

const PAPER = 255

/** How far a place lies from the nearest line of a layer. */
function distance({ lines, rings }: Strokes, x: number, y: number): number {
  let nearest = Number.POSITIVE_INFINITY
  for (const line of lines) {
    for (let i = 1; i < line.length; i += 1) {
      const [ax, ay] = line[i - 1] ?? [0, 0]
      const [bx, by] = line[i] ?? [0, 0]
      const square = (bx - ax) ** 2 + (by - ay) ** 2 || 1
      const along = Math.min(1, Math.max(0, ((x - ax) * (bx - ax) + (y - ay) * (by - ay)) / square))
      nearest = Math.min(nearest, Math.hypot(x - ax - along * (bx - ax), y - ay - along * (by - ay)))
    }
  }
  for (const [cx, cy, radius] of rings) nearest = Math.min(nearest, Math.abs(Math.hypot(x - cx, y - cy) - radius))
  return nearest
}

export function drawPng(layers: Layer[], side: number): Buffer {
  const pixels = new Uint8Array(side * side * 3).fill(PAPER)
  for (const layer of layers) {
    const ink = [1, 3, 5].map((at) => Number.parseInt(layer.color.slice(at, at + 2), 16))
    for (let y = 0; y < side; y += 1) {
      for (let x = 0; x < side; x += 1) {
        const away = distance(layer, ((x + 0.5) * 100) / side, ((y + 0.5) * 100) / side)
        const cover = Math.min(1, Math.max(0, ((layer.width / 2 - away) * side) / 100 + 0.5))
        if (cover === 0) continue
        const at = (y * side + x) * 3
        for (const [i, value] of ink.entries()) {
          pixels[at + i] = Math.round((pixels[at + i] ?? PAPER) * (1 - cover) + value * cover)
        }
      }
    }
  }
  return encodePng(side, side, pixels)
}

export function drawSvg(layers: Layer[]): string {
  const paths = layers.map(
    (layer) => `<path d="${pathOf(layer)}" stroke="${layer.color}" stroke-width="${layer.width}"/>`,
  )
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" fill="none" stroke-linecap="round" stroke-linejoin="round">${paths.join('')}</svg>`
}
