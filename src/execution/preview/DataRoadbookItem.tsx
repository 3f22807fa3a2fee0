/*
 * Draws one roadbook item as a flat card: its number at the left, the words and diagnostic chips
 * in the middle, and the two distances at the right. Nothing is held in state; the card depends on
 * its three props alone, and memo skips the redraw while all three stay the same. The zone flags
 * are worked out by the parent and change only the border.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { fixedDarkPalette } from '@/ui/theme'
import { formatRoadbookDistance, getRoadbookDiagnostics } from '../roadbook/box/boxTexts'

interface Props {
  /**
   * Compared by identity under memo, so an item changed in place would not be drawn again.
   */
  item: RoadbookItem
  speedZoneActive: boolean
  averageSpeedZoneActive: boolean
}

/** A box in words and numbers. */
export const DataRoadbookItem = memo(function DataRoadbookItem(props: Props) {
  const { item, speedZoneActive, averageSpeedZoneActive } = props
  // The average speed zone wins when both flags are set: the border is then the blue one, not the
  // orange one. With neither flag this is false, which a style array ignores, and the card keeps
  // its thin border.
  const frame = (averageSpeedZoneActive && styles.averageSpeedZone) || (speedZoneActive && styles.speedZone)
  // An empty note falls through to the instruction, and an empty instruction to the fixed
  // sentence, because || skips empty strings too. Chips are keyed by label, so two diagnostics of
  // one item must not share a label.
  return (
    <View style={[styles.card, frame]}>
      <View style={styles.badge}>
        <Text style={styles.number}>{item.seqNo}</Text>
      </View>
      <View style={styles.middle}>
        <Text numberOfLines={2} style={styles.text}>
          {item.notes || item.instruction || '继续按路书行驶'}
        </Text>
        <View style={styles.chips}>
          {getRoadbookDiagnostics(item, true).map(({ label, value }) => (
            <Text key={label} style={styles.chip}>
              {label}
              {value}
            </Text>
          ))}
        </View>
      </View>
      <View style={styles.distances}>
        <Text style={styles.distance}>{formatRoadbookDistance(item.distanceM)} km</Text>
        <Text style={styles.segment}>+ {formatRoadbookDistance(item.segmentDistanceM)} km</Text>
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: 10,
    padding: 12,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: fixedDarkPalette.border,
    backgroundColor: fixedDarkPalette.surface,
  },
  speedZone: { borderWidth: 3, borderColor: '#FF9400' },
  averageSpeedZone: { borderWidth: 3, borderColor: '#1677FF' },
  badge: {
    minWidth: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 17,
    backgroundColor: fixedDarkPalette.accent,
  },
  number: { color: fixedDarkPalette.onAccent, fontSize: 14, fontWeight: '800', fontVariant: ['tabular-nums'] },
  middle: { flex: 1, gap: 7 },
  text: { color: fixedDarkPalette.text, fontSize: 14, lineHeight: 20 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 5 },
  chip: {
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: 7,
    overflow: 'hidden',
    color: fixedDarkPalette.textSoft,
    fontSize: 11,
    lineHeight: 16,
    backgroundColor: fixedDarkPalette.surfaceRaised,
  },
  distances: { alignItems: 'flex-end' },
  distance: {
    color: fixedDarkPalette.text,
    fontSize: 16,
    lineHeight: 22,
    fontWeight: '800',
    fontVariant: ['tabular-nums'],
  },
  segment: { color: fixedDarkPalette.textMuted, fontSize: 12, lineHeight: 17, fontVariant: ['tabular-nums'] },
})
