/*
 * Draws the notes column of a box. The measured width and the state of the picture go into
 * notesLayout, which decides on sizes and contents; the components here only place what it
 * returns. A picture, once shown, replaces the words, and the symbols then move to its right side.
 * Heading, waypoint ordinal and coordinates lie over either of them in the lower corners. The
 * whole column is one press target, so the layers above it let touches through.
 */
import { useId, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { FixedText } from '@/ui/FixedText'
import { spokenContent } from '@/ui/spokenContent'
import { normalizeDegrees } from '../navigation'
import type { BoxLook } from './BoxDistances'
import { useBoxPicture } from './boxPictures'
import { type NotesBlock, type NotesLayout, notesLayout } from './notesLayout'
import { SymbolImage } from './SymbolImage'

/**
 * The ordinal is null for a box that has none. Without onPress the column can't be pressed and is
 * not announced as a button.
 */
interface Props extends BoxLook {
  waypointOrdinal: number | null
  onPress?: (item: RoadbookItem) => void
}

/** The column of a small phone, until this one has been measured. */
const USUAL_WIDTH = 100

/** What to mind at a box: symbols, words or a picture, the heading, and where it lies. */
export function BoxNotes(props: Props) {
  const { item, scale, onPress } = props
  // Starting from a plausible width rather than 0 gives the first render a usable layout; the
  // measured width then replaces it.
  const [width, setWidth] = useState(USUAL_WIDTH)
  const { notesImageSvgXml: svgXml, notesImageLocalUri: localUri, notesImageUrl: url } = item
  // Inline SVG goes first. Only without it, or with an empty one, are the local file and the URL
  // handed over.
  const picture = useBoxPicture(svgXml ? { svgXml } : { localUri, url })
  // Laid out anew when the picture's state changes, because words and picture claim the same
  // space.
  const layout = notesLayout({ ...props, width, hasPicture: picture.isShown })
  const { size, heading, ordinal, coordinates } = layout
  const wordsId = useId()
  // Name and body in reading order; a missing block adds nothing. The result is attached only if
  // it isn't empty and the words are really on the screen, not a picture in their place.
  const spoken = [layout.name, layout.body].flatMap((block) => block?.text ?? []).join('，')

  // The picture ends short of the symbols: with symbols of 30 it stops 40 from the right edge,
  // without any it stops at 8. The heading is rounded before it is normalised, so 359.6 reaches
  // normalizeDegrees as 360. The lower right corner is moved by the layout only when there are
  // coordinates to show.
  return (
    <Pressable
      style={styles.column}
      disabled={!onPress}
      onLayout={({ nativeEvent }) => setWidth(Math.floor(nativeEvent.layout.width))}
      onPress={() => onPress?.(item)}
      {...(onPress && {
        role: 'button',
        accessibilityLabel: '路书格备注区域',
        ...(spoken && !picture.isShown && spokenContent(spoken, wordsId)),
        accessibilityHint: '点击后按当前格位置向前或向后翻动路书',
      })}
    >
      <View style={[styles.picture, { top: 2 * scale, right: layout.symbols.length > 0 ? layout.symbolSize + 10 : 8 }]}>
        {picture.draw({ width: '100%', height: layout.picture ?? 0 })}
      </View>
      {picture.isShown ? (
        <View style={styles.besidePicture}>
          <Symbols layout={layout} />
        </View>
      ) : (
        <Words id={wordsId} layout={layout} />
      )}
      {heading !== null && (
        <FixedText
          style={[
            styles.heading,
            { fontSize: size.heading, lineHeight: size.heading * 1.3, minWidth: size.heading * 2.4 },
          ]}
        >
          {normalizeDegrees(Math.round(heading))}°
        </FixedText>
      )}
      <View style={[styles.corner, coordinates && { bottom: layout.cornerBottom }]}>
        {ordinal !== null && <Ordinal ordinal={ordinal} size={size.ordinal} />}
        {coordinates && (
          <FixedText style={[styles.coordinates, { fontSize: size.coordinates, lineHeight: size.coordinates * 1.35 }]}>
            {coordinates.latitude}
            {'\n'}
            {coordinates.longitude}
          </FixedText>
        )}
      </View>
    </Pressable>
  )
}

/**
 * Returns a fragment, so the parent decides the direction: under each other beside a picture, in a
 * row among the words. The speed sign comes last, and a limit of 0 would be drawn too, as only
 * null means none.
 */
const Symbols = ({ layout: { symbols, symbolSize, speedLimit } }: { layout: NotesLayout }) => (
  <>
    {symbols.map((placement) => (
      <SymbolImage key={placement.id} placement={placement} size={symbolSize} />
    ))}
    {speedLimit !== null && <SpeedSign limit={speedLimit} size={symbolSize} />}
  </>
)

/**
 * The symbols stand either above all text or beside its first block, as the layout says.
 */
function Words({ id, layout }: { id: string; layout: NotesLayout }) {
  const { name, body, symbolsAbove, symbols, speedLimit } = layout
  // The first block shares its row with the symbols. It is the name, or the body if there is no
  // name; in that case the body stays in normal weight and is not repeated below.
  const first = name ?? body
  // A speed limit alone is enough to need the row of signs.
  const hasSymbols = symbols.length > 0 || speedLimit !== null
  return (
    <View id={id} style={styles.words}>
      {symbolsAbove && hasSymbols && (
        <View style={styles.above}>
          <Symbols layout={layout} />
        </View>
      )}
      <View style={styles.beside}>
        {first && <Block block={first} isBold={first === name} />}
        {!symbolsAbove && hasSymbols && (
          <View style={styles.signs}>
            <Symbols layout={layout} />
          </View>
        )}
      </View>
      {name && body && <Block block={body} />}
    </View>
  )
}

/**
 * Size, line height and number of lines come from the layout together. Text beyond that number of
 * lines is cut, so it can't run into the corners below.
 */
const Block = ({ block, isBold }: { block: NotesBlock; isBold?: boolean }) => (
  <FixedText
    numberOfLines={block.lines}
    style={[styles.text, isBold && styles.bold, { fontSize: block.size, lineHeight: block.lineHeight }]}
  >
    {block.text}
  </FixedText>
)

/**
 * Everything is a share of the size, so the sign keeps its proportions. At 40 the ring is 3.8
 * thick and the figure 18.8 high; a limit of 49.6 is shown as 50.
 */
const SpeedSign = ({ limit, size }: { limit: number; size: number }) => (
  <View style={[styles.sign, { width: size, height: size, borderRadius: size / 2, borderWidth: 0.095 * size }]}>
    <FixedText style={[styles.figure, { fontSize: 0.47 * size, lineHeight: 0.57 * size }]}>
      {Math.round(limit)}
    </FixedText>
  </View>
)

/**
 * The size is only a minimum for the width: a short number sits in a circle, a longer one
 * stretches it to a pill of the same height.
 */
const Ordinal = ({ ordinal, size }: { ordinal: number; size: number }) => (
  <View style={[styles.ordinal, { minWidth: size, height: size, borderRadius: size / 2 }]}>
    <FixedText style={[styles.figure, { fontSize: size / 2, lineHeight: size * 0.65 }]}>{ordinal}</FixedText>
  </View>
)

const INK = '#111111'

/**
 * The layers over the column set pointerEvents to none, so a press on a word, symbol or picture
 * still reaches the Pressable beneath.
 */
const styles = StyleSheet.create({
  column: { flex: 1, backgroundColor: '#FFFFFF' },
  picture: { position: 'absolute', left: 8, pointerEvents: 'none' },
  besidePicture: { position: 'absolute', top: 8, right: 4, gap: 3, pointerEvents: 'none' },
  words: { position: 'absolute', top: 5, left: 5, right: 3, pointerEvents: 'none' },
  above: { flexDirection: 'row', justifyContent: 'center', gap: 3, marginTop: 3, marginBottom: 5 },
  beside: { flexDirection: 'row', gap: 3 },
  // The signs are higher than a line of small type, which they must not push down.
  signs: { flexDirection: 'row', gap: 3, marginTop: -3, marginBottom: -6 },
  text: { flexGrow: 1, flexShrink: 1, color: INK },
  bold: { fontWeight: '800' },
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
  figure: { color: INK, fontWeight: '800' },
  sign: {
    alignItems: 'center',
    justifyContent: 'center',
    borderColor: '#FF9400',
    backgroundColor: '#FFFFFF',
  },
})
