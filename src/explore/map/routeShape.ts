import { approxDistanceM } from '../trip/distance'
import type { Position } from '../trip/exploreTrip'
import type { MapWindow } from './mapWindow'
import { boundsOf, type Pixel, project } from './tileMath'

// A route's line as paths for one window of the map: what has been travelled, what lies ahead, and arrows on it.

const ARROWS_APART = 90
/** How far an arrow reaches from its middle, with half of its stroke. */
const ARROW_REACH = 6
/** A path's ends lie so far outside the window that nobody sees them. */
const BEYOND = 40

/** Neighbouring segments with the space that they take: most windows see few of them. */
interface Block {
  /** The ends of the segments in `places`, the last one excluded. */
  from: number
  to: number
  left: number
  top: number
  right: number
  bottom: number
}

const BLOCK_LENGTH = 32

function blocksOf(places: readonly Pixel[]): Block[] {
  const blocks: Block[] = []
  for (let from = 1; from < places.length; from += BLOCK_LENGTH) {
    const to = Math.min(places.length, from + BLOCK_LENGTH)
    const within = places.slice(from - 1, to)
    const [xs, ys] = [within.map(({ x }) => x), within.map(({ y }) => y)]
    blocks.push({
      from,
      to,
      left: Math.min(...xs),
      top: Math.min(...ys),
      right: Math.max(...xs),
      bottom: Math.max(...ys),
    })
  }
  return blocks
}

export function measureLine(line: readonly Position[]) {
  let metres = 0
  const along = line.map((vertex, index) => {
    const before = line[index - 1]
    if (before) metres += approxDistanceM(before, vertex)
    return metres
  })
  const bounds = boundsOf(line)
  const places = line.map((vertex) => project(vertex, 0))
  let pixels = 0
  const alongPx = places.map(({ x, y }, index) => {
    const before = places[index - 1]
    if (before) pixels += Math.hypot(x - before.x, y - before.y)
    return pixels
  })
  return {
    /** In pixels of zoom 0. */
    places,
    /** In metres from the start. */
    along,
    /** From the start as well, in pixels of zoom 0. */
    alongPx,
    blocks: blocksOf(places),
    box: bounds && {
      first: project({ lat: bounds.north, lng: bounds.west }, 0),
      last: project({ lat: bounds.south, lng: bounds.east }, 0),
    },
  }
}
/** Everything about a line that no zoom changes. */
export type MeasuredLine = ReturnType<typeof measureLine>

/** Draws with one decimal, relative to the window's corner. Works with plain numbers: a route has thousands of them. */
class Pen {
  path = ''
  private isDown = false
  private lastX = 0
  private lastY = 0

  constructor(private readonly window: MapWindow) {}

  /** Leaves out what nobody sees: segments outside the window, and steps of less than a pixel. */
  line(fromX: number, fromY: number, toX: number, toY: number, isLast: boolean): void {
    const { left, top, right, bottom } = this.window
    const isOutside =
      (fromX < left - BEYOND && toX < left - BEYOND) ||
      (fromX > right + BEYOND && toX > right + BEYOND) ||
      (fromY < top - BEYOND && toY < top - BEYOND) ||
      (fromY > bottom + BEYOND && toY > bottom + BEYOND)
    if (isOutside) {
      this.isDown = false
      return
    }
    if (!this.isDown) this.go('M', fromX, fromY)
    this.isDown = true
    if (isLast || Math.abs(toX - this.lastX) >= 1 || Math.abs(toY - this.lastY) >= 1) this.go('L', toX, toY)
  }

  /** The next line begins anew. */
  lift(): void {
    this.isDown = false
  }

  /** An open chevron, 6 long and 8 wide. */
  arrow(x: number, y: number, angle: number): void {
    const { left, top, right, bottom } = this.window
    // An arrow on the border shows in both windows.
    const isBeside = x < left - ARROW_REACH || x > right + ARROW_REACH
    if (isBeside || y < top - ARROW_REACH || y > bottom + ARROW_REACH) return
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
    this.go('M', x - 3 * cos + 4 * sin, y - 3 * sin - 4 * cos)
    this.go('L', x + 3 * cos, y + 3 * sin)
    this.go('L', x - 3 * cos - 4 * sin, y - 3 * sin + 4 * cos)
  }

  private go(how: 'M' | 'L', x: number, y: number): void {
    this.lastX = x
    this.lastY = y
    this.path += `${how}${Math.round((x - this.window.left) * 10) / 10} ${Math.round((y - this.window.top) * 10) / 10}`
  }
}

export function routeShape({ places, along, alongPx, blocks }: MeasuredLine, window: MapWindow, walkedM: number) {
  const scale = 2 ** window.zoom
  const { sheetX, sheetY } = window
  const walked = new Pen(window)
  const ahead = new Pen(window)
  const arrows = new Pen(window)
  const isSeen = (block: Block) =>
    block.right * scale - sheetX >= window.left - BEYOND &&
    block.left * scale - sheetX <= window.right + BEYOND &&
    block.bottom * scale - sheetY >= window.top - BEYOND &&
    block.top * scale - sheetY <= window.bottom + BEYOND
  for (const block of blocks) {
    if (!isSeen(block)) {
      walked.lift()
      ahead.lift()
      continue
    }
    const first = places[block.from - 1] as Pixel
    let fromX = first.x * scale - sheetX
    let fromY = first.y * scale - sheetY
    for (let index = block.from; index < block.to; index += 1) {
      const place = places[index] as Pixel
      const toX = place.x * scale - sheetX
      const toY = place.y * scale - sheetY
      const start = along[index - 1] ?? 0
      const end = along[index] ?? 0
      const isLast = index === places.length - 1
      if (end <= walkedM) walked.line(fromX, fromY, toX, toY, isLast)
      else if (start >= walkedM) ahead.line(fromX, fromY, toX, toY, isLast)
      else {
        const part = (walkedM - start) / (end - start)
        const hereX = fromX + (toX - fromX) * part
        const hereY = fromY + (toY - fromY) * part
        walked.line(fromX, fromY, hereX, hereY, true)
        ahead.line(hereX, hereY, toX, toY, isLast)
      }
      const arrowsUntil = (pixels = 0) => Math.floor((pixels * scale) / ARROWS_APART)
      if (end > walkedM && arrowsUntil(alongPx[index]) > arrowsUntil(alongPx[index - 1])) {
        arrows.arrow((fromX + toX) / 2, (fromY + toY) / 2, Math.atan2(toY - fromY, toX - fromX))
      }
      fromX = toX
      fromY = toY
    }
  }
  return { walked: walked.path, ahead: ahead.path, arrows: arrows.path }
}

/** A line of which nothing has been travelled yet, such as a planned way. */
export function linePath(line: readonly Position[], window: MapWindow): string {
  const pen = new Pen(window)
  const places = line.map((vertex) => {
    const { x, y } = project(vertex, window.zoom)
    return { x: x - window.sheetX, y: y - window.sheetY }
  })
  for (const [index, to] of places.entries()) {
    const from = places[index - 1]
    if (from) pen.line(from.x, from.y, to.x, to.y, index === places.length - 1)
  }
  return pen.path
}
