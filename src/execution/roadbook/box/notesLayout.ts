import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { type SymbolPlacement, survivesNotesImage } from '../symbols'
import { isMaskedWaypoint, splitSymbolPlacements } from '../waypoints'
import type { BoxLook } from './BoxDistances'
import { formatRoadbookCoordinates, getNotesText } from './boxTexts'

/** On a phone that lies on its side a box has room for its title alone. */
const HIGHEST_SHORT_TEXT = 200

const LOW_BOX = 120

/** Type that is smaller than this can't be read in a moving car, however low the box. */
const sizes = (scale: number, landscape: boolean) => ({
  title: Math.max((landscape ? 18 : 15) * scale, 13),
  body: Math.max(13 * scale, 11.5),
  heading: Math.max((landscape ? 25 : 22) * scale, 17),
  coordinates: Math.max(8 * scale, 7.5),
  ordinal: Math.max(28 * scale, 20),
})

const hasNotesPicture = (item: RoadbookItem): boolean =>
  !!(item.notesImageSvgXml || item.notesImageLocalUri || item.notesImageUrl || item.notesImageKey)

/** The words that a driver gets to read, and where they stand. */
interface NotesWords {
  title: string | null
  body: string[]
  lines: number
  lineHeight: number
  top: number
  right: number
}

interface NotesLayout {
  size: ReturnType<typeof sizes>
  /** To the right of the words in a low box, else above them or beside the picture. */
  symbols: SymbolPlacement[]
  symbolSize: number
  isLow: boolean
  /** Its height; null for a box without one. */
  picture: number | null
  speedLimit: number | null
  words: NotesWords | null
  heading: number | null
  ordinal: number | null
  coordinates: ReturnType<typeof formatRoadbookCoordinates>
}

/** What stands in the notes of a box, and how much of it fits. */
export function notesLayout(
  { item, height, scale, previewLayout, landscapeLayout }: BoxLook,
  waypointOrdinal: number | null,
): NotesLayout {
  const size = sizes(scale, landscapeLayout)
  const right = splitSymbolPlacements(item, true).right
  const hasPicture = hasNotesPicture(item)
  const text = getNotesText(item, { titleOnly: landscapeLayout && height <= HIGHEST_SHORT_TEXT })
  const hasText = !hasPicture && (text.title !== null || text.body.length > 0)
  const smallSymbol = (previewLayout ? 32 : 42) * scale
  const limit = numberOrNull(item.speedLimitKph)

  const heading = numberOrNull(item.headingDeg)
  const headingHeight = heading === null ? 0 : size.heading * 1.3 + 4
  const corner = cornerOf(item, waypointOrdinal)
  const cornerHeight =
    (corner.coordinates ? size.coordinates * 2.7 + 2 : 0) + (corner.ordinal === null ? 0 : size.ordinal + 2)

  const isLow = landscapeLayout && hasText && height < LOW_BOX
  const symbolSize = isLow
    ? Math.min(smallSymbol, Math.max(20, height - cornerHeight - 10))
    : hasPicture || hasText
      ? smallSymbol
      : 64 * scale
  const symbolCount = Math.min(2, right.length) || (limit === null ? 0 : 1)
  const top = symbolCount > 0 && !isLow ? 8 + symbolSize + 4 : 5
  const lineHeight = 1.3 * (landscapeLayout ? size.title : size.body)
  const linesAbove = (bottom: number) => Math.floor((height - top - bottom) / lineHeight)
  const fullLines = linesAbove(2 + Math.max(headingHeight, cornerHeight))
  // In a low box the words go down beside the corner.
  const isBesideCorner = landscapeLayout && cornerHeight > 0 && fullLines < 1
  const lines = isBesideCorner ? linesAbove(headingHeight + 2) : fullLines
  const besideSymbols = isLow && symbolCount > 0 ? symbolCount * (symbolSize + 3) + 4 : 5

  return {
    size,
    symbols: (hasPicture ? right.filter(survivesNotesImage) : right).slice(0, 2),
    symbolSize,
    isLow,
    picture: hasPicture ? Math.max(40, Math.min(140 * scale, height - headingHeight - 6)) : null,
    speedLimit: right.length === 0 && !hasPicture ? limit : null,
    words:
      hasText && lines >= 1
        ? {
            title: text.title,
            // A single line has no room for more than the name.
            body: lines > 1 || text.title === null ? text.body : [],
            lines,
            lineHeight,
            top,
            right: Math.max(besideSymbols, isBesideCorner ? 62 * scale : 0),
          }
        : null,
    heading,
    ...corner,
  }
}

/** A masked waypoint must not show where it lies. */
const cornerOf = (item: RoadbookItem, waypointOrdinal: number | null) =>
  isMaskedWaypoint(item)
    ? { ordinal: null, coordinates: null }
    : { ordinal: waypointOrdinal, coordinates: formatRoadbookCoordinates(item.lat, item.lng) }
