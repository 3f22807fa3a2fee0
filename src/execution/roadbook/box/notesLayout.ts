import { numberOrNull } from '@/server/readers'
import { type SymbolPlacement, survivesNotesImage } from '../symbols'
import { isMaskedWaypoint, splitSymbolPlacements } from '../waypoints'
import type { BoxLook } from './BoxDistances'
import { formatRoadbookCoordinates, getNotesText, type NotesText } from './boxTexts'
import { countLines } from './countLines'

/** Higher boxes are a tablet's. */
const HIGHEST_PHONE_BOX = 200
/** A lower box has no room for the coordinates above the heading. */
const HIGH_BOX = 150

/** Type that is smaller than this can't be read in a moving car, however low the box. */
const SMALLEST_TYPE = 11.5
const LINE_HEIGHT = 1.3
const TOP = 5
const SIDES = 8
const SYMBOL_GAP = 3
/** A line of fewer characters falls apart. */
const SHORTEST_LINE = 5.5
const LARGEST_GROWTH = 2

const sizesOf = ({ scale, landscapeLayout }: NotesLook) => ({
  title: Math.max((landscapeLayout ? 18 : 15) * scale, 13),
  body: Math.max(13 * scale, SMALLEST_TYPE),
  heading: Math.max((landscapeLayout ? 25 : 22) * scale, 17),
  coordinates: Math.max(8 * scale, 7.5),
  ordinal: Math.max(28 * scale, 20),
})

type Sizes = ReturnType<typeof sizesOf>

export interface NotesBlock {
  text: string
  size: number
  lineHeight: number
  /** The text ends with "…" where these are too few. */
  lines: number
}

export interface NotesLayout {
  size: Sizes
  symbols: SymbolPlacement[]
  symbolSize: number
  /** Above the words, or to the right of the first of them. */
  symbolsAbove: boolean
  /** The picture's height; null for a box without one. */
  picture: number | null
  speedLimit: number | null
  /** The name of a box, and what to do there. */
  name: NotesBlock | null
  body: NotesBlock | null
  heading: number | null
  ordinal: number | null
  coordinates: ReturnType<typeof formatRoadbookCoordinates>
  cornerBottom: number
}

interface NotesLook extends BoxLook {
  /** How wide the column of the notes is. */
  width: number
  waypointOrdinal: number | null
  /** A picture stands for the words, once it can be shown. */
  hasPicture: boolean
}

/** What stands in the notes of a box, and how much of it fits. */
export function notesLayout(look: NotesLook): NotesLayout {
  const { item, width, height, scale, previewLayout, hasPicture } = look
  const size = sizesOf(look)
  const foot = footOf(look, size)
  const { heading, ordinal, coordinates, cornerBottom } = foot
  const { right } = splitSymbolPlacements(item, true)
  const symbols = (hasPicture ? right.filter(survivesNotesImage) : right).slice(0, 2)
  const speedLimit = right.length === 0 && !hasPicture ? numberOrNull(item.speedLimitKph) : null
  const symbolSize = (previewLayout ? 32 : 42) * scale
  const wordless = { symbolsAbove: true, picture: null, name: null, body: null }
  const layout = { ...wordless, size, symbols, symbolSize, speedLimit, heading, ordinal, coordinates, cornerBottom }

  if (hasPicture) {
    const picture = Math.max(40, Math.min(140 * scale, height - foot.headingHeight - 6))
    const hasRoomBeside = !foot.isRaised && (ordinal === null || width >= 1.5 * height)
    const hasRoom = hasRoomBeside || height - foot.heightWithCoordinates >= picture
    return { ...layout, picture, coordinates: hasRoom ? coordinates : null }
  }
  const { title, body } = getNotesText(item)
  if (title !== null || body.length > 0) return withWords(layout, look, foot)
  const hasRoom = height - foot.heightWithCoordinates >= symbolSize + 8
  const room = height - (hasRoom ? foot.heightWithCoordinates : foot.height) - 10
  const largest = Math.max(20, Math.min(64 * scale, room))
  return { ...layout, symbolSize: largest, coordinates: hasRoom ? coordinates : null }
}

/** The heading on the left; on the right the corner with the waypoint's number and its coordinates. */
function footOf({ item, width, height, waypointOrdinal }: NotesLook, size: Sizes) {
  const heading = numberOrNull(item.headingDeg)
  const headingHeight = heading === null ? 0 : size.heading * LINE_HEIGHT + 4
  // A masked waypoint must not show where it lies.
  const isMasked = isMaskedWaypoint(item)
  const ordinal = isMasked ? null : waypointOrdinal
  const ordinalHeight = ordinal === null ? 0 : size.ordinal + 2
  const cornerHeight = ordinalHeight + size.coordinates * 2.7 + 2
  const besideHeading = width - (heading === null ? 0 : size.heading * 2.4)
  // Where both have no room side by side, the corner stands above the heading, or does without the coordinates.
  const isRaised = besideHeading < size.coordinates * 6.6 + 8
  const isShown = !isMasked && (!isRaised || height >= HIGH_BOX)
  return {
    heading,
    headingHeight,
    ordinal,
    coordinates: isShown ? formatRoadbookCoordinates(item.lat, item.lng) : null,
    isRaised,
    cornerBottom: isRaised ? headingHeight : 3,
    height: 2 + Math.max(headingHeight, ordinalHeight),
    heightWithCoordinates: 2 + (isRaised ? headingHeight + cornerHeight : Math.max(headingHeight, cornerHeight)),
  }
}

const USUAL = { growth: 1, symbolsAbove: true, hasCoordinates: true }
const SYMBOLS_BESIDE = { ...USUAL, symbolsAbove: false }
const NO_COORDINATES = { ...SYMBOLS_BESIDE, hasCoordinates: false }

function stepsDown(from: number, to: number, step: number): number[] {
  const steps: number[] = []
  for (let value = from; value > to; value -= step) steps.push(value)
  return steps
}

/** The ways to set the words of a box, the best one first. */
function settingsOf({ item, width, height, landscapeLayout }: NotesLook, size: Sizes) {
  const isPhone = height <= HIGHEST_PHONE_BOX
  const largest = isPhone ? 1 : Math.min(LARGEST_GROWTH, width / SHORTEST_LINE / size.body)
  const smallest = SMALLEST_TYPE / size.title
  const larger = stepsDown(largest, 1, 0.1).flatMap((growth) => [
    { ...USUAL, growth },
    { ...SYMBOLS_BESIDE, growth },
  ])
  const usual = [USUAL, SYMBOLS_BESIDE, NO_COORDINATES]
  const smaller = [...stepsDown(0.95, smallest, 0.05), smallest].map((growth) => ({ ...NO_COORDINATES, growth }))
  const words = getNotesText(item)
  // A phone that lies on its side shows the title alone, unless all words fit as they are.
  const fewWords = getNotesText(item, { titleOnly: isPhone && landscapeLayout })
  return [
    ...[...larger, ...usual].map((setting) => ({ ...setting, words })),
    ...[...usual, ...smaller].map((setting) => ({ ...setting, words: fewWords })),
  ]
}

/** The first setting that fits counts; the last one shows what it can. */
function withWords(layout: NotesLayout, look: NotesLook, foot: ReturnType<typeof footOf>): NotesLayout {
  const { size, symbols, speedLimit } = layout
  const symbolCount = symbols.length || (speedLimit === null ? 0 : 1)
  let set = layout
  for (const { words, growth, symbolsAbove, hasCoordinates } of settingsOf(look, size)) {
    const title = Math.max(size.title * growth, SMALLEST_TYPE)
    const body = Math.max(size.body * growth, SMALLEST_TYPE)
    const symbolSize = symbolsAbove ? layout.symbolSize : Math.max(20, 1.3 * title)
    const above = symbolsAbove && symbolCount > 0 ? symbolSize + 8 : 0
    const coordinates = hasCoordinates ? layout.coordinates : null
    const room = {
      width: look.width - SIDES,
      height: look.height - TOP - above - (coordinates ? foot.heightWithCoordinates : foot.height),
      beside: symbolsAbove ? 0 : symbolCount * (symbolSize + SYMBOL_GAP),
    }
    const { isWhole, ...blocks } = fill(words, room, title, body)
    set = { ...layout, ...blocks, symbolsAbove, symbolSize, coordinates }
    if (isWhole) break
  }
  return set
}

interface Room {
  width: number
  height: number
  /** What the symbols take beside the first words. */
  beside: number
}

/** The words in their lines; a long name leaves half of the room to what has to be done. */
function fill({ title, body }: NotesText, room: Room, titleSize: number, bodySize: number) {
  const block = (text: string, size: number, width: number): NotesBlock => ({
    text,
    size,
    lineHeight: LINE_HEIGHT * size,
    lines: countLines(text, width, size),
  })
  const heightOf = (one: NotesBlock | null) => (one ? one.lines * one.lineHeight : 0)
  const hint = body.join('\n')
  const name = title === null ? null : block(title, titleSize, room.width - room.beside)
  const words = hint === '' ? null : block(hint, bodySize, room.width - (name ? 0 : room.beside))
  const isWhole = heightOf(name) + heightOf(words) <= room.height
  if (isWhole) return { isWhole, name, body: words }

  const cut = (one: NotesBlock | null, height: number): NotesBlock | null => {
    const lines = one ? Math.min(one.lines, Math.floor(height / one.lineHeight)) : 0
    return one && lines >= 1 ? { ...one, lines } : null
  }
  const shortName = cut(name, Math.max(words ? room.height / 2 : room.height, name?.lineHeight ?? 0))
  const rest = cut(words, room.height - heightOf(shortName))
  return { isWhole, name: rest ? shortName : cut(name, room.height), body: rest }
}
