import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { type SymbolPlacement, survivesNotesImage } from '../symbols'
import { isMaskedWaypoint, splitSymbolPlacements } from '../waypoints'
import type { BoxLook } from './BoxDistances'
import { formatRoadbookCoordinates, getNotesText, type NotesText } from './boxTexts'
import { countLines } from './countLines'

/** On a phone that lies on its side a box shows its title alone, unless all of its words fit as they are. */
const HIGHEST_SHORT_TEXT = 200
/** Higher boxes are a tablet's, whose words grow as far as they fit. */
const HIGHEST_PHONE_BOX = 200
const LARGEST_GROWTH = 2
const HIGH_BOX = 150

/** Type that is smaller than this can't be read in a moving car, however low the box. */
const SMALLEST_TYPE = 11.5
const LINE_HEIGHT = 1.3
const TOP = 5
const SIDES = 8
const SYMBOL_GAP = 3
/** A line of fewer characters falls apart. */
const SHORTEST_LINE = 5.5

const sizes = (scale: number, landscape: boolean) => ({
  title: Math.max((landscape ? 18 : 15) * scale, 13),
  body: Math.max(13 * scale, SMALLEST_TYPE),
  heading: Math.max((landscape ? 25 : 22) * scale, 17),
  coordinates: Math.max(8 * scale, 7.5),
  ordinal: Math.max(28 * scale, 20),
})

export interface NotesBlock {
  text: string
  size: number
  lineHeight: number
  /** It ends with "…" where these are too few. */
  lines: number
}

export interface NotesLayout {
  size: ReturnType<typeof sizes>
  symbols: SymbolPlacement[]
  symbolSize: number
  /** Above the words, or to the right of the first of them. */
  symbolsAbove: boolean
  /** Its height; null for a box without one. */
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
  /** Of the column. */
  width: number
  waypointOrdinal: number | null
  /** A picture stands for the words, once it can be shown. */
  hasPicture: boolean
}

/** What stands in the notes of a box, and how much of it fits. */
export function notesLayout(look: NotesLook): NotesLayout {
  const { item, width, height, scale, previewLayout, landscapeLayout, hasPicture } = look
  const size = sizes(scale, landscapeLayout)
  const right = splitSymbolPlacements(item, true).right
  const symbols = (hasPicture ? right.filter(survivesNotesImage) : right).slice(0, 2)
  const limit = right.length === 0 && !hasPicture ? numberOrNull(item.speedLimitKph) : null
  const symbolCount = symbols.length || (limit === null ? 0 : 1)
  const isShort = landscapeLayout && height <= HIGHEST_SHORT_TEXT
  const text = getNotesText(item, { titleOnly: isShort })
  const smallSymbol = (previewLayout ? 32 : 42) * scale

  const heading = numberOrNull(item.headingDeg)
  const headingHeight = heading === null ? 0 : size.heading * LINE_HEIGHT + 4
  const { ordinal, coordinates } = cornerOf(item, look.waypointOrdinal)
  const ordinalHeight = ordinal === null ? 0 : size.ordinal + 2
  const bottom = 2 + Math.max(headingHeight, ordinalHeight)
  const cornerHeight = ordinalHeight + size.coordinates * 2.7 + 2
  const besideHeading = width - (heading === null ? 0 : size.heading * 2.4)
  // Where both have no room side by side, the corner stands above the heading, or does without the coordinates.
  const isRaised = besideHeading < size.coordinates * 6.6 + 8
  const bottomWithCoordinates = 2 + (isRaised ? headingHeight + cornerHeight : Math.max(headingHeight, cornerHeight))
  const fitting = !isRaised || height >= HIGH_BOX ? coordinates : null
  const withCoordinates = (isKept: boolean) => (isKept ? fitting : null)
  const cornerBottom = isRaised ? headingHeight : 3
  const common = { size, symbols, speedLimit: limit, heading, ordinal, cornerBottom }
  const wordless = { ...common, symbolsAbove: true, name: null, body: null }

  if (hasPicture) {
    const picture = Math.max(40, Math.min(140 * scale, height - headingHeight - 6))
    const hasRoomBeside = !isRaised && (ordinal === null || width >= 1.5 * height)
    const hasRoom = hasRoomBeside || height - bottomWithCoordinates >= picture
    return { ...wordless, symbolSize: smallSymbol, picture, coordinates: withCoordinates(hasRoom) }
  }
  if (text.title === null && text.body.length === 0) {
    const hasRoom = height - bottomWithCoordinates >= smallSymbol + 8
    const room = height - (hasRoom ? bottomWithCoordinates : bottom) - 10
    const symbolSize = Math.max(20, Math.min(64 * scale, room))
    return { ...wordless, symbolSize, picture: null, coordinates: withCoordinates(hasRoom) }
  }

  const place = (symbolsAbove: boolean, keepsCoordinates: boolean, factor: number, words = text) => {
    const title = Math.max(size.title * factor, SMALLEST_TYPE)
    const symbolSize = symbolsAbove ? smallSymbol : Math.max(20, 1.3 * title)
    const above = symbolsAbove && symbolCount > 0 ? symbolSize + 8 : 0
    const room = {
      width: width - SIDES,
      height: height - TOP - above - (keepsCoordinates && fitting ? bottomWithCoordinates : bottom),
      beside: symbolsAbove ? 0 : symbolCount * (symbolSize + SYMBOL_GAP),
    }
    const { isWhole, ...blocks } = fill(words, room, title, Math.max(size.body * factor, SMALLEST_TYPE))
    const coordinates = withCoordinates(keepsCoordinates)
    return { isWhole, layout: { ...common, ...blocks, symbolsAbove, symbolSize, picture: null, coordinates } }
  }

  if (height > HIGHEST_PHONE_BOX) {
    const largest = Math.min(LARGEST_GROWTH, width / SHORTEST_LINE / size.body)
    for (let factor = largest; factor > 1; factor -= 0.1) {
      for (const symbolsAbove of [true, false]) {
        const { isWhole, layout } = place(symbolsAbove, true, factor)
        if (isWhole) return layout
      }
    }
  }
  // Where the words don't fit, the symbols move beside the name, then the coordinates go, then the type shrinks.
  for (const words of isShort ? [getNotesText(item), text] : [text]) {
    for (const [symbolsAbove, keepsCoordinates] of [
      [true, true],
      [false, true],
      [false, false],
    ] as const) {
      const { isWhole, layout } = place(symbolsAbove, keepsCoordinates, 1, words)
      if (isWhole) return layout
    }
  }
  let factor = 0.95
  while (factor * size.title > SMALLEST_TYPE && !place(false, false, factor).isWhole) factor -= 0.05
  return place(false, false, factor).layout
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

/** A masked waypoint must not show where it lies. */
const cornerOf = (item: RoadbookItem, waypointOrdinal: number | null) =>
  isMaskedWaypoint(item)
    ? { ordinal: null, coordinates: null }
    : { ordinal: waypointOrdinal, coordinates: formatRoadbookCoordinates(item.lat, item.lng) }
