/*
 * Computes two kinds of 256 by 256 tile as palette indices: the ground, and a mostly transparent
 * layer of road signs and heights. No tile needs another: positions are fractions of the world and
 * chance comes from hashed coordinates, so neighbours agree at their edges. paintGround fills its
 * pixels from a coarse grid of heights and lays roads and tracks over them. paintLabels asks the
 * same roadAt and heightAt, which keeps its signs on the drawn roads.
 */
import type { IndexedPicture } from '../pictures/png'
import { ROUTES } from './catalogue'

// The country: hills with contour lines, salt lakes, oases, a net of roads, and the demo routes as tracks. The same
// place looks the same in every tile and at every zoom. The world is one unit wide and high.

const SIDE = 256
/** Heights are worked out so many pixels apart. */
const STEP = 8
/**
 * One more than the 32 steps, so that the last pixels also have a node to the right and below.
 */
const NODES = SIDE / STEP + 1

const BANDS = ['#B9D3DC', '#D5DFBE', '#EFE9D6', '#EEE3C8', '#EADAB9', '#E3CFAA', '#D9C19A', '#CDB38C']
/**
 * Places in GROUND, right after the eight bands; the order there must stay the same.
 */
const [CONTOUR, TRACK, ROAD_EDGE, ROAD] = [8, 9, 10, 11]
const GROUND = [...BANDS, '#CDB795', '#A98B62', '#C9A45C', '#FBE3A0']

/** The same number from 0 to 1 for the same place. */
function dice(x: number, y: number, octave: number): number {
  // Math.imul keeps the products in 32 bits, and >>> 0 makes the result unsigned, so the quotient
  // stays below 1.
  let hash = Math.imul(x, 374761393) ^ Math.imul(y, 668265263) ^ Math.imul(octave, 1442695041)
  hash = Math.imul(hash ^ (hash >>> 13), 1274126177)
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32
}

/**
 * Flat at 0 and 1, so slopes run on without a crease from one cell to the next.
 */
const ease = (t: number) => t * t * (3 - 2 * t)

/** Hills of some 20 km, with smaller ones on them as far as a zoom can show them. */
function heightAt(x: number, y: number, zoom: number): number {
  let height = 0
  let weight = 0.5
  // Below zoom 7 the loop does not run and the height is 0. Weights of 0.5, 0.24, 0.11 and so on
  // add up to less than 0.96, which bounds the height.
  for (let octave = 11; octave <= zoom + 4; octave += 1) {
    const cells = 2 ** octave
    const left = Math.floor(x * cells)
    const top = Math.floor(y * cells)
    const across = ease(x * cells - left)
    const down = ease(y * cells - top)
    const upper = dice(left, top, octave) * (1 - across) + dice(left + 1, top, octave) * across
    const lower = dice(left, top + 1, octave) * (1 - across) + dice(left + 1, top + 1, octave) * across
    height += weight * (upper * (1 - down) + lower * down)
    weight /= 2.1
  }
  return height
}

interface RoadNet {
  /** In parts of the world. */
  spacing: number
  fromZoom: number
}

const HIGHWAYS: RoadNet = { spacing: 2 ** -10.4, fromZoom: 9 }
const LANES: RoadNet = { spacing: 2 ** -12.6, fromZoom: 13 }

/** Where a road that runs along one axis is on the other. */
const roadAt = (road: number, along: number, { spacing }: RoadNet): number =>
  spacing * (road + 0.28 * Math.sin(along / spacing + road * 1.7) + 0.06 * Math.sin((along / spacing) * 5.3 + road))

type Dot = (x: number, y: number, size: number, color: number) => void

function drawRoads(net: RoadNet, zoom: number, left: number, top: number, dot: Dot, size: number, color: number): void {
  if (zoom < net.fromZoom) return
  const pixel = 2 ** -zoom / SIDE
  for (const isAcross of [false, true]) {
    const [across, along] = isAcross ? [top, left] : [left, top]
    // A road strays at most 0.34 of the spacing from its number, so one more on either side
    // catches those that bend into the tile. Neighbours never meet, as at least 0.32 stays between
    // them.
    const first = Math.floor(across / net.spacing) - 1
    const last = Math.ceil((across + SIDE * pixel) / net.spacing) + 1
    for (let road = first; road <= last; road += 1) {
      // Starts and ends outside the tile, so that dots centred beyond the edge still show their
      // inner part.
      for (let step = -size; step < SIDE + size; step += 1) {
        const place = (roadAt(road, along + step * pixel, net) - across) / pixel
        if (place < -size || place > SIDE + size) continue
        if (isAcross) dot(step, place, size, color)
        else dot(place, step, size, color)
      }
    }
  }
}

const TRACKS = ROUTES.map(({ line }) =>
  line.map(([lat, lng]): [number, number] => {
    // Web Mercator, with y growing southwards: latitude 0 and longitude 0 give 0.5 and 0.5.
    const sine = Math.sin((lat * Math.PI) / 180)
    return [(lng + 180) / 360, 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)]
  }),
)

function drawTracks(zoom: number, left: number, top: number, dot: Dot): void {
  const scale = 2 ** zoom * SIDE
  for (const track of TRACKS) {
    for (const [index, [bx, by]] of track.entries()) {
      // The first point has none before it and is joined to itself, which gives a single spot.
      const [ax, ay] = track[index - 1] ?? [bx, by]
      const from = [(ax - left) * scale, (ay - top) * scale] as const
      const to = [(bx - left) * scale, (by - top) * scale] as const
      if (Math.max(from[0], to[0]) < -9 || Math.min(from[0], to[0]) > SIDE + 9) continue
      if (Math.max(from[1], to[1]) < -9 || Math.min(from[1], to[1]) > SIDE + 9) continue
      // About one dot per pixel, with a cap on the work for very long pieces at high zooms.
      const steps = Math.min(4000, Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1])) + 1)
      for (let step = 0; step <= steps; step += 1) {
        const part = step / steps
        dot(from[0] + (to[0] - from[0]) * part, from[1] + (to[1] - from[1]) * part, zoom > 13 ? 3 : 2, TRACK)
      }
    }
  }
}

const dotsOn =
  (pixels: Uint8Array): Dot =>
  (x, y, size, color) => {
    const left = Math.round(x - size / 2)
    const top = Math.round(y - size / 2)
    // Clipping the columns matters as much as the rows: a column past the edge would land in the
    // next row of the flat array.
    for (let row = Math.max(0, top); row < Math.min(SIDE, top + size); row += 1) {
      for (let column = Math.max(0, left); column < Math.min(SIDE, left + size); column += 1) {
        pixels[row * SIDE + column] = color
      }
    }
  }

function heightsOf(zoom: number, column: number, row: number): Float64Array {
  const heights = new Float64Array(NODES * NODES)
  for (let j = 0; j < NODES; j += 1) {
    for (let i = 0; i < NODES; i += 1) {
      // The last node of a tile is the first of its neighbour, so the ground joins without a seam.
      const x = (column + i / (NODES - 1)) / 2 ** zoom
      heights[j * NODES + i] = heightAt(x, (row + j / (NODES - 1)) / 2 ** zoom, zoom)
    }
  }
  return heights
}

export function paintGround(zoom: number, column: number, row: number): IndexedPicture {
  const heights = heightsOf(zoom, column, row)
  const pixels = new Uint8Array(SIDE * SIDE)
  // Contour steps per unit of height: none below zoom 11, then 16, doubling every two zooms up to
  // 64.
  const lines = zoom < 11 ? 0 : Math.min(64, 8 * 2 ** Math.floor((zoom - 9) / 2))
  // Levels are never negative, so -1 means that there is no pixel above to compare with; before
  // uses it likewise.
  const above = new Int16Array(SIDE).fill(-1)
  for (let y = 0; y < SIDE; y += 1) {
    const j = Math.floor(y / STEP)
    const down = (y % STEP) / STEP
    let before = -1
    for (let x = 0; x < SIDE; x += 1) {
      const node = j * NODES + Math.floor(x / STEP)
      const across = (x % STEP) / STEP
      const [a = 0, b = 0, c = 0, d = 0] = [
        heights[node],
        heights[node + 1],
        heights[node + NODES],
        heights[node + NODES + 1],
      ]
      const height = (a * (1 - across) + b * across) * (1 - down) + (c * (1 - across) + d * across) * down
      // A height of 0.5 gives floor(0.24 * 15) = band 3. Band 0 gets no contour lines.
      const band = Math.max(0, Math.min(7, Math.floor((height - 0.26) * 15)))
      const level = Math.floor(height * lines)
      const isLine = band > 0 && ((before >= 0 && level !== before) || (above[x] !== -1 && level !== above[x]))
      pixels[y * SIDE + x] = isLine ? CONTOUR : band
      before = level
      above[x] = level
    }
  }
  const dot = dotsOn(pixels)
  const left = column / 2 ** zoom
  const top = row / 2 ** zoom
  const wide = Math.max(2, Math.min(10, zoom - 8))
  // Later layers cover earlier ones. The highways' edge, one pixel wider on each side, is drawn in
  // full before their surface, so crossings stay open.
  drawRoads(LANES, zoom, left, top, dot, Math.max(2, wide - 4), ROAD_EDGE)
  drawTracks(zoom, left, top, dot)
  drawRoads(HIGHWAYS, zoom, left, top, dot, wide + 2, ROAD_EDGE)
  drawRoads(HIGHWAYS, zoom, left, top, dot, wide, ROAD)
  return { palette: GROUND, pixels }
}

/** Each row of a sign is one digit in base 32, its five pixels as bits. */
const SIGNS: Record<string, string> = {
  '0': 'ehjlphe',
  '1': '4c4444e',
  '2': 'eh1248v',
  '3': 'eh161he',
  '4': '26aiv22',
  '5': 'vgu11he',
  '6': '68guhhe',
  '7': 'v124888',
  '8': 'ehhehhe',
  '9': 'ehhf12c',
  G: 'ehgnhhf',
  S: 'fgge11u',
}

/**
 * Index 0 is fully transparent, and a new pixel array is all zeros, so the ground shows wherever
 * nothing is written.
 */
const LABELS = ['#00000000', '#FFFFFFE6', '#5C4A33', '#FFFFFF', '#2E7D4F', '#C0392B']
const [HALO, INK, PAPER, LANE_SIGN, HIGHWAY_SIGN] = [1, 2, 3, 4, 5]

function write(dot: Dot, text: string, x: number, y: number, color: number): void {
  for (const [index, sign] of [...text].entries()) {
    for (const [line, digit] of [...(SIGNS[sign] ?? '')].entries()) {
      const bits = Number.parseInt(digit, 32)
      for (let column = 0; column < 5; column += 1) {
        // The highest of the five bits is the leftmost column: 'e' is 14, binary 01110, and sets
        // the middle three.
        if (bits & (16 >> column)) dot(x + (index * 6 + column) * 1.5, y + line * 1.5, 2, color)
      }
    }
  }
}

const widthOf = (text: string) => (text.length * 6 - 1) * 1.5

/** Road numbers and heights, each well inside its tile. */
export function paintLabels(zoom: number, column: number, row: number): IndexedPicture {
  const pixels = new Uint8Array(SIDE * SIDE)
  const dot = dotsOn(pixels)
  const pixel = 2 ** -zoom / SIDE
  for (const net of [HIGHWAYS, LANES]) {
    if (zoom < net.fromZoom + 1 || (column + row) % 3 !== 0) continue
    const y = 60 + Math.floor(dice(column, row, 1) * 120)
    // Roads are counted from the world's edge and not the tile's, so a road carries the same
    // number in each tile that signs it.
    const road = Math.round(column / 2 ** zoom / net.spacing)
    const x = (roadAt(road, row / 2 ** zoom + y * pixel, net) - column / 2 ** zoom) / pixel
    if (x < 40 || x > SIDE - 40) continue
    const text = net === HIGHWAYS ? `G${200 + (road % 60)}` : `S${100 + (road % 400)}`
    const half = widthOf(text) / 2 + 4
    for (let at = -half; at <= half; at += 1) dot(x + at, y, 17, net === HIGHWAYS ? HIGHWAY_SIGN : LANE_SIGN)
    write(dot, text, x - widthOf(text) / 2, y - 5, PAPER)
  }
  // The third argument of dice separates the draws: 1 places the road sign, 2 decides whether
  // there is a height, 3 and 4 place it.
  if (zoom >= 12 && dice(column, row, 2) > 0.55) {
    const [x, y] = [50 + dice(column, row, 3) * 130, 50 + dice(column, row, 4) * 150]
    const height = heightAt((column + x / SIDE) / 2 ** zoom, (row + y / SIDE) / 2 ** zoom, zoom)
    const text = String(Math.round(780 + height * 900))
    for (let line = 0; line < 6; line += 1) {
      for (let at = -line; at <= line; at += 1) dot(x + at, y - 12 + line, 1, INK)
    }
    // The text is first written shifted by a pixel in four directions, so the ink on top gets a
    // light rim.
    for (const [dx, dy] of [
      [-1, 0],
      [1, 0],
      [0, -1],
      [0, 1],
    ] as const) {
      write(dot, text, x - widthOf(text) / 2 + dx, y + dy, HALO)
    }
    write(dot, text, x - widthOf(text) / 2, y, INK)
  }
  return { palette: LABELS, pixels }
}
