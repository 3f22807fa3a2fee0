import { Pressable, StyleSheet, Text, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { numberOrNull } from '@/server/readers'
import { type SymbolPlacement, survivesNotesImage } from '../symbols'
import { isMaskedWaypoint, splitSymbolPlacements } from '../waypoints'
import type { BoxLook } from './BoxDistances'
import { hasNotesPicture, NotesImage } from './boxPictures'
import { formatRoadbookCoordinates, getNotesText } from './boxTexts'
import { SymbolImage } from './SymbolImage'

interface Props extends BoxLook {
  waypointOrdinal: number | null
  onPress?: (item: RoadbookItem) => void
}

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

/** What to mind at a box: symbols, words or a picture, the heading, and where it lies. */
export function BoxNotes(props: Props) {
  const { item, height, scale, previewLayout, landscapeLayout, waypointOrdinal, onPress } = props
  const size = sizes(scale, landscapeLayout)
  const right = splitSymbolPlacements(item, true).right
  const hasPicture = hasNotesPicture(item)
  const text = getNotesText(item, { titleOnly: landscapeLayout && height <= HIGHEST_SHORT_TEXT })
  const hasText = !hasPicture && (text.title !== null || text.body.length > 0)
  const smallSymbol = (previewLayout ? 32 : 42) * scale
  const limit = numberOrNull(item.speedLimitKph)

  const heading = numberOrNull(item.headingDeg)
  const headingHeight = heading === null ? 0 : size.heading * 1.3 + 4
  const coordinates = isMaskedWaypoint(item) ? null : formatRoadbookCoordinates(item.lat, item.lng)
  const ordinal = isMaskedWaypoint(item) ? null : waypointOrdinal
  const cornerHeight = (coordinates ? size.coordinates * 2.7 + 2 : 0) + (ordinal === null ? 0 : size.ordinal + 2)

  // In a low box symbols stand to the right of the words, else above them.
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
  // A single line has no room for more than the name.
  const body = lines > 1 || text.title === null ? text.body : []

  return (
    <Pressable
      style={styles.column}
      disabled={!onPress}
      onPress={() => onPress?.(item)}
      {...(onPress && {
        role: 'button',
        accessibilityLabel: '路书格备注区域',
        accessibilityHint: '点击后按当前格位置向前或向后翻动路书',
      })}
    >
      {hasPicture ? (
        <PictureWithSymbols
          item={item}
          symbols={right.filter(survivesNotesImage).slice(0, 2)}
          symbolSize={smallSymbol}
          top={2 * scale}
          size={Math.max(40, Math.min(140 * scale, height - headingHeight - 6))}
        />
      ) : (
        <View style={[styles.symbols, isLow && styles.lowSymbols]}>
          {right.slice(0, 2).map((placement) => (
            <SymbolImage key={placement.id} placement={placement} size={symbolSize} />
          ))}
          {right.length === 0 && limit !== null && <SpeedSign limit={limit} size={symbolSize} fontSize={20 * scale} />}
        </View>
      )}
      {hasText && lines >= 1 && (
        <Text
          allowFontScaling={false}
          numberOfLines={lines}
          style={[
            styles.text,
            { top, fontSize: size.body, lineHeight, right: Math.max(besideSymbols, isBesideCorner ? 62 * scale : 0) },
          ]}
        >
          {text.title !== null && <Text style={[styles.title, { fontSize: size.title }]}>{text.title}</Text>}
          {text.title !== null && body.length > 0 && '\n'}
          {body.join('\n')}
        </Text>
      )}
      {heading !== null && (
        <Text
          allowFontScaling={false}
          style={[
            styles.heading,
            { fontSize: size.heading, lineHeight: size.heading * 1.3, minWidth: size.heading * 2.4 },
          ]}
        >
          {((Math.round(heading) % 360) + 360) % 360}°
        </Text>
      )}
      <View style={styles.corner}>
        {ordinal !== null && <Ordinal ordinal={ordinal} size={size.ordinal} />}
        {coordinates && (
          <Text
            allowFontScaling={false}
            style={[styles.coordinates, { fontSize: size.coordinates, lineHeight: size.coordinates * 1.35 }]}
          >
            {coordinates.latitude}
            {'\n'}
            {coordinates.longitude}
          </Text>
        )}
      </View>
    </Pressable>
  )
}

interface PictureProps {
  item: RoadbookItem
  symbols: SymbolPlacement[]
  symbolSize: number
  top: number
  size: number
}

const PictureWithSymbols = ({ item, symbols, symbolSize, top, size }: PictureProps) => (
  <>
    <View style={[styles.picture, { top, right: symbols.length > 0 ? symbolSize + 10 : 8 }]}>
      <NotesImage item={item} size={size} />
    </View>
    <View style={styles.besidePicture}>
      {symbols.map((placement) => (
        <SymbolImage key={placement.id} placement={placement} size={symbolSize} />
      ))}
    </View>
  </>
)

const SpeedSign = ({ limit, size, fontSize }: { limit: number; size: number; fontSize: number }) => (
  <View style={[styles.sign, { width: size, height: size, borderRadius: size / 2 }]}>
    <Text allowFontScaling={false} style={[styles.signText, { fontSize, lineHeight: fontSize * 1.2 }]}>
      {Math.round(limit)}
    </Text>
  </View>
)

const Ordinal = ({ ordinal, size }: { ordinal: number; size: number }) => (
  <View style={[styles.ordinal, { minWidth: size, height: size, borderRadius: size / 2 }]}>
    <Text allowFontScaling={false} style={[styles.ordinalText, { fontSize: size / 2, lineHeight: size * 0.65 }]}>
      {ordinal}
    </Text>
  </View>
)

const INK = '#111111'

const styles = StyleSheet.create({
  column: { flex: 1, backgroundColor: '#FFFFFF' },
  symbols: {
    position: 'absolute',
    top: 8,
    left: 4,
    right: 4,
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 3,
    pointerEvents: 'none',
  },
  lowSymbols: { top: 4, justifyContent: 'flex-end' },
  picture: { position: 'absolute', left: 8, pointerEvents: 'none' },
  besidePicture: { position: 'absolute', top: 8, right: 4, gap: 3, pointerEvents: 'none' },
  text: { position: 'absolute', left: 6, color: INK, pointerEvents: 'none' },
  title: { fontWeight: '800' },
  heading: {
    position: 'absolute',
    left: 0,
    bottom: 0,
    paddingHorizontal: 3,
    paddingVertical: 1,
    textAlign: 'center',
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
    color: INK,
    backgroundColor: '#FFF200',
    borderTopWidth: 1.5,
    borderRightWidth: 1.5,
    borderColor: INK,
    pointerEvents: 'none',
  },
  corner: { position: 'absolute', right: 3, bottom: 3, alignItems: 'flex-end', gap: 2, pointerEvents: 'none' },
  coordinates: {
    paddingHorizontal: 1,
    textAlign: 'right',
    fontVariant: ['tabular-nums'],
    color: INK,
    borderWidth: 0.5,
    borderColor: INK,
    backgroundColor: '#FFFFFF',
  },
  ordinal: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 2,
    borderWidth: 2,
    borderColor: INK,
    backgroundColor: '#FFFFFF',
  },
  ordinalText: { color: INK, fontWeight: '800' },
  sign: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 4,
    borderColor: '#FF9400',
    backgroundColor: '#FFFFFF',
  },
  signText: { color: INK, fontWeight: '800' },
})
