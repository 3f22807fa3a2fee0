/*
 * Lays out label and value pairs as wrapping tiles, with a font size chosen from an estimate of
 * how wide each value will be.
 */
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { palette } from '@/ui/theme'

/** Chinese and other wide characters take a whole place, all others about half of one. */
const widthOf = (value: string): number =>
  [...value].reduce((sum, sign) => sum + (sign.charCodeAt(0) > 0x2e7f ? 1 : 0.56), 0)

/** @public */
export const statFontSize = (value: string): number => {
  // Ten digits give 5.6 and so size 14; "3:45:12" gives 3.92 and size 16. The spread goes by code
  // points, so a surrogate pair counts once, as wide.
  const width = widthOf(value)
  return width <= 5.2 ? 16 : width <= 6.4 ? 14 : 12
}

/**
 * Exactly four tiles get the wider 46% basis and wrap as two rows of two. Other counts keep 22%,
 * and growing fills the row.
 */
export const StatTiles = ({ items }: { items: { label: string; value: string }[] }) => (
  <View style={styles.tiles}>
    {items.map(({ label, value }, index) => (
      <View
        // biome-ignore lint/suspicious/noArrayIndexKey: two may have the same label.
        key={index}
        style={[styles.tile, items.length === 4 && styles.half]}
      >
        <FittedText numberOfLines={2} style={[styles.value, { fontSize: statFontSize(value) }]}>
          {value}
        </FittedText>
        <Text style={styles.label}>{label}</Text>
      </View>
    ))}
  </View>
)

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  tile: {
    flexGrow: 1,
    flexBasis: '22%',
    minWidth: 72,
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 6,
    paddingVertical: 12,
    borderRadius: 14,
    backgroundColor: palette.surfaceRaised,
  },
  half: { flexBasis: '46%' },
  value: { textAlign: 'center', lineHeight: 22, fontWeight: '800', color: palette.text },
  label: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
