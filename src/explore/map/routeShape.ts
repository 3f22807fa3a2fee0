import type { Position } from '../exploreTrip'
import type { MapWindow } from './mapWindow'
import { boundsOf, type Pixel, project } from './tileMath'

// A route's line as paths for one window of the map: what has been travelled, what lies ahead, and arrows on it.

const M_PER_DEGREE = 111_320
const ARROWS_APART = 90
/** A path's ends lie so far outside the window that nobody sees them. */
const BEYOND = 40

export interface RouteShape {
  walked: string
  ahead: string
  arrows: string
}

/** Everything about a line that no zoom changes. */
export interface MeasuredLine {
  /** In pixels of zoom 0. */
  places: readonly Pixel[]
  /** In metres from the start. */
  along: readonly number[]
  box: { first: Pixel; last: Pixel } | null
}

export function measureLine(line: readonly Position[]): MeasuredLine {
  let metres = 0
  const along = line.map((vertex, index) => {
    const before = line[index - 1]
    if (before) {
      const east = (vertex.lng - before.lng) * M_PER_DEGREE * Math.cos((before.lat * Math.PI) / 180)
      metres += Math.hypot(east, (vertex.lat - before.lat) * M_PER_DEGREE)
    }
    return metres
  })
  const bounds = boundsOf(line)
  return {
    places: line.map((vertex) => project(vertex, 0)),
    along,
    box: bounds && {
      first: project({ lat: bounds.north, lng: bounds.west }, 0),
      last: project({ lat: bounds.south, lng: bounds.east }, 0),
    },
  }
}

/** Draws with one decimal, relative to the window's corner. */
class Pen {
  path = ''
  private last: Pixel | null = null

  constructor(private readonly window: MapWindow) {}

  /** Leaves out what nobody sees: segments outside the window, and steps of less than a pixel. */
  line(from: Pixel, to: Pixel, isLast: boolean): void {
    const { left, top, right, bottom } = this.window
    const isOutside =
      Math.max(from.x, to.x) < left - BEYOND ||
      Math.min(from.x, to.x) > right + BEYOND ||
      Math.max(from.y, to.y) < top - BEYOND ||
      Math.min(from.y, to.y) > bottom + BEYOND
    if (isOutside) {
      this.last = null
      return
    }
    if (!this.last) this.path += `M${this.spot(from)}`
    const start = this.last ?? from
    if (!isLast && Math.abs(to.x - start.x) < 1 && Math.abs(to.y - start.y) < 1) {
      this.last = start
      return
    }
    this.path += `L${this.spot(to)}`
    this.last = to
  }

  /** An open chevron, 6 long and 8 wide. */
  arrow({ x, y }: Pixel, angle: number): void {
    const { left, top, right, bottom } = this.window
    if (x < left || x > right || y < top || y > bottom) return
    const turned = (dx: number, dy: number): Pixel => ({
      x: x + dx * Math.cos(angle) - dy * Math.sin(angle),
      y: y + dx * Math.sin(angle) + dy * Math.cos(angle),
    })
    this.path += `M${this.spot(turned(-3, -4))}L${this.spot(turned(3, 0))}L${this.spot(turned(-3, 4))}`
  }

  private spot = ({ x, y }: Pixel) => `${(x - this.window.left).toFixed(1)} ${(y - this.window.top).toFixed(1)}`
}

export function routeShape({ places, along }: MeasuredLine, window: MapWindow, walkedM: number): RouteShape {
  const scale = 2 ** window.zoom
  const onSheet = ({ x, y }: Pixel): Pixel => ({ x: x * scale - window.sheetX, y: y * scale - window.sheetY })
  const walked = new Pen(window)
  const ahead = new Pen(window)
  const arrows = new Pen(window)
  let run = 0
  let from: Pixel | null = null
  for (const [index, place] of places.entries()) {
    const to = onSheet(place)
    if (from) {
      const [start = 0, end = 0] = [along[index - 1], along[index]]
      const length = Math.hypot(to.x - from.x, to.y - from.y)
      const isLast = index === places.length - 1
      if (end <= walkedM) walked.line(from, to, isLast)
      else if (start >= walkedM) ahead.line(from, to, isLast)
      else {
        const part = (walkedM - start) / (end - start)
        const here = { x: from.x + (to.x - from.x) * part, y: from.y + (to.y - from.y) * part }
        walked.line(from, here, true)
        ahead.line(here, to, isLast)
      }
      run += length
      if (end > walkedM && run >= ARROWS_APART && length > 0) {
        arrows.arrow({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }, Math.atan2(to.y - from.y, to.x - from.x))
        run = 0
      }
    }
    from = to
  }
  return { walked: walked.path, ahead: ahead.path, arrows: arrows.path }
}

/** A line without a past, such as a planned way. */
export function linePath(line: readonly Position[], window: MapWindow): string {
  const pen = new Pen(window)
  const places = line.map((vertex) => {
    const { x, y } = project(vertex, window.zoom)
    return { x: x - window.sheetX, y: y - window.sheetY }
  })
  for (const [index, to] of places.entries()) {
    const from = places[index - 1]
    if (from) pen.line(from, to, index === places.length - 1)
  }
  return pen.path
}
