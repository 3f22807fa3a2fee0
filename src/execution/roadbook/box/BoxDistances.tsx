/*
 * Draws the distance column of a box: the total above, the partial at the lower left, and up to
 * two symbols with the box number at the lower right. The column measures its own width, and every
 * type size follows from that width and the given height, so the first render works with a width
 * of 0 and is corrected after layout. The total can be pressed twice to hand the item to the
 * caller, but only if the caller passed a handler.
 */
import { useId, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { FixedText } from '@/ui/FixedText'
import { spokenContent } from '@/ui/spokenContent'
import { fitFontSizeToWidth } from '../../fittedFigures'
import { useDoublePress } from '../../useDoublePress'
import { splitSymbolPlacements } from '../waypoints'
import { formatRoadbookDistance, getDistanceBackground } from './boxTexts'
import { SymbolImage } from './SymbolImage'

const DOUBLE_TAP_MS = 280
/** Figures of this size can be read from an arm's length. */
const READABLE_SIZE = 34
/**
 * Both shares are used twice, for the size of the figures and in the styles that divide the
 * column. They have to stay shared, or figures would be fitted to areas that they don't have.
 */
const UPPER_SHARE = 0.58
const PARTIAL_SHARE = 0.62
/** In a lower box the symbols stand beside the number, not above it. */
const LOW_BOX = 120

/**
 * Also the base of the notes column's props, so both columns of a box take the same measures.
 */
export interface BoxLook {
  item: RoadbookItem
  height: number
  /** The box's height against the full one. */
  scale: number
  previewLayout: boolean
  landscapeLayout: boolean
}

interface Props extends BoxLook {
  onDoublePressTotal?: (item: RoadbookItem) => void
}

/** Shows the distance from the start above, that from the box before below, and the box's number. */
export function BoxDistances({ item, height, scale, previewLayout, landscapeLayout, onDoublePressTotal }: Props) {
  const [width, setWidth] = useState(0)
  const press = useDoublePress(() => onDoublePressTotal?.(item), DOUBLE_TAP_MS)
  // Landscape enlarges the figures by 18 percent on top of the box's scale.
  const grown = (landscapeLayout ? 1.18 : 1) * scale
  const total = formatRoadbookDistance(item.distanceM)
  const partial = formatRoadbookDistance(item.segmentDistanceM)
  // The wish is 49 or 34 points times the growth, never below the readable size, but the height
  // has the last word. At scale 1 in portrait, outside the preview, a box 150 high keeps 49, since
  // the cap is about 73; one 80 high is held to about 39. The width is fitted after that.
  const totalSize = fitFontSizeToWidth({
    // Boxes under each other keep one size until a hundred kilometres.
    label: total.length < 5 ? '00.00' : total,
    availableWidth: width - 6,
    preferredFontSize: Math.min(
      Math.max((previewLayout ? 34 : 49) * grown, READABLE_SIZE),
      UPPER_SHARE * 0.84 * height,
    ),
    minFontSize: 12,
  })
  // Same scheme for the lower part. At a height of 80 the cap is 0.42 × 0.78 × 80, about 26, so
  // the wished 32 is not reached.
  const partialSize = fitFontSizeToWidth({
    label: partial,
    availableWidth: PARTIAL_SHARE * width - 4,
    preferredFontSize: Math.min(Math.max((previewLayout ? 22 : 32) * grown, 22), (1 - UPPER_SHARE) * 0.78 * height),
    minFontSize: 12,
  })
  const weight = landscapeLayout ? styles.bolder : null
  const figure = (size: number) => [styles.figure, weight, { fontSize: size, lineHeight: size * 1.18 }]
  // The corner has room for two symbols at most; further ones on the left side are not drawn here.
  const symbols = splitSymbolPlacements(item, true).left.slice(0, 2)
  const isLow = height < LOW_BOX
  const totalId = useId()
  // What is left beside the partial. For a width of 100 and a height of 150 that is 35 by 59.
  const corner = { width: (1 - PARTIAL_SHARE) * width - 3, height: (1 - UPPER_SHARE) * height - 4 }
  // The box number takes its share first: 25 of the width in a low box, where it stands beside the
  // symbols, otherwise 20 of the height. Two symbols in 35 by 59 get min(17.5, 39) = 17.5 each.
  // Math.max keeps an empty list from dividing by zero.
  const room = isLow
    ? Math.min((corner.width - 25) / Math.max(1, symbols.length), corner.height)
    : Math.min(corner.width / Math.max(1, symbols.length), corner.height - 20)
  const symbolSize = Math.min((previewLayout ? 32 : 42) * scale, room)

  // Before the column is measured, the symbol size comes out negative, which is why symbols wait
  // for a width above 0. Without a handler the total is disabled and is not announced as a button.
  return (
    <View
      style={[styles.column, { backgroundColor: getDistanceBackground(item, true) }]}
      onLayout={({ nativeEvent }) => setWidth(Math.floor(nativeEvent.layout.width))}
    >
      <Pressable
        style={styles.total}
        disabled={!onDoublePressTotal}
        onPress={press}
        {...(onDoublePressTotal && {
          role: 'button',
          accessibilityLabel: '路书格总里程',
          ...spokenContent(total, totalId),
          accessibilityHint: '双击后将大里程重置为这一格的总里程',
        })}
      >
        <FixedText id={totalId} numberOfLines={1} style={figure(totalSize)}>
          {total}
        </FixedText>
      </Pressable>
      <View style={styles.lower}>
        <View style={styles.partial}>
          <FixedText numberOfLines={1} style={figure(partialSize)}>
            {partial}
          </FixedText>
        </View>
        <View style={[styles.corner, isLow && styles.lowCorner]}>
          <View style={styles.symbols}>
            {width > 0 &&
              symbols.map((placement) => <SymbolImage key={placement.id} placement={placement} size={symbolSize} />)}
          </View>
          <FixedText style={styles.number}>{item.seqNo}</FixedText>
        </View>
      </View>
    </View>
  )
}

const INK = '#111111'

const styles = StyleSheet.create({
  column: { flex: 1 },
  total: { height: `${100 * UPPER_SHARE}%`, alignItems: 'center', justifyContent: 'center' },
  figure: { color: INK, fontWeight: '700', fontVariant: ['tabular-nums'], letterSpacing: -0.5 },
  bolder: { fontWeight: '800' },
  lower: { flex: 1, flexDirection: 'row' },
  partial: {
    width: `${100 * PARTIAL_SHARE}%`,
    alignItems: 'center',
    justifyContent: 'center',
    borderTopWidth: 1.5,
    borderRightWidth: 1.5,
    borderColor: INK,
  },
  corner: { flex: 1, alignItems: 'flex-end', justifyContent: 'flex-end' },
  lowCorner: { flexDirection: 'row' },
  symbols: { flexDirection: 'row', justifyContent: 'flex-end', paddingRight: 2, paddingBottom: 1 },
  number: {
    minWidth: 24,
    height: 20,
    lineHeight: 20,
    paddingHorizontal: 4,
    textAlign: 'center',
    fontSize: 13,
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
    color: '#FFFFFF',
    backgroundColor: INK,
  },
})
