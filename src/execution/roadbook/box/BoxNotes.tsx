import { Pressable, StyleSheet, Text, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import type { SymbolPlacement } from '../symbols'
import type { BoxLook } from './BoxDistances'
import { NotesImage } from './boxPictures'
import { notesLayout } from './notesLayout'
import { SymbolImage } from './SymbolImage'

interface Props extends BoxLook {
  waypointOrdinal: number | null
  onPress?: (item: RoadbookItem) => void
}

/** What to mind at a box: symbols, words or a picture, the heading, and where it lies. */
export function BoxNotes(props: Props) {
  const { item, scale, onPress } = props
  const layout = notesLayout(props, props.waypointOrdinal)
  const { size, symbols, symbolSize, words, heading, ordinal, coordinates } = layout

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
      {layout.picture === null ? (
        <View style={[styles.symbols, layout.isLow && styles.lowSymbols]}>
          {symbols.map((placement) => (
            <SymbolImage key={placement.id} placement={placement} size={symbolSize} />
          ))}
          {layout.speedLimit !== null && (
            <SpeedSign limit={layout.speedLimit} size={symbolSize} fontSize={20 * scale} />
          )}
        </View>
      ) : (
        <PictureWithSymbols
          item={item}
          symbols={symbols}
          symbolSize={symbolSize}
          top={2 * scale}
          size={layout.picture}
        />
      )}
      {words && (
        <Text
          allowFontScaling={false}
          numberOfLines={words.lines}
          style={[
            styles.text,
            { top: words.top, fontSize: size.body, lineHeight: words.lineHeight, right: words.right },
          ]}
        >
          {words.title !== null && <Text style={[styles.title, { fontSize: size.title }]}>{words.title}</Text>}
          {words.title !== null && words.body.length > 0 && '\n'}
          {words.body.join('\n')}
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
