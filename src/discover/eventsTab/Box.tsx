/*
 * Draws a single roadbook box as a card, and a separate summary of the place a drive has reached.
 * Both take everything through props and share one style sheet, so that instructions look alike in
 * the two. The card is memoised by shallow comparison: a changed box must arrive as a new item
 * object, since a change made inside the old one would not be drawn.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formatCoordinate, formatDistanceMeters } from '@/events/eventFormats'
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'
import { palette, SectionLabel } from '@/ui/screenKit'
import { twoDigits } from '@/ui/texts/localTime'
import { BoxPictures } from './BoxPictures'

/**
 * Both flags are off unless asked for, so a plain box has neither the highlight nor the drawings.
 */
interface BoxProps {
  item: RoadbookItem
  isCurrent?: boolean
  hasPictures?: boolean
}

/** A box of a roadbook, as it stands on the phone. */
export const Box = memo(({ item, isCurrent = false, hasPictures = false }: BoxProps) => {
  // A missing title falls back to the number: box 6 without one shows "06" in the badge and "节点 6"
  // as its title. An empty title is kept as it is, while an empty instruction is left out.
  const { seqNo, title, instruction, distanceM, lat, lng } = item
  return (
    <View style={[styles.box, isCurrent && styles.current]}>
      <View style={styles.badge}>
        <Text style={styles.number}>{twoDigits(seqNo)}</Text>
      </View>
      <View style={styles.texts}>
        <Text style={styles.title}>{title ?? `节点 ${seqNo}`}</Text>
        {instruction ? <Text style={styles.instruction}>{instruction}</Text> : null}
        {hasPictures ? <BoxPictures item={item} /> : null}
        <View style={styles.meta}>
          <Text style={styles.muted}>{formatDistanceMeters(distanceM)}</Text>
          <Text style={styles.muted}>{`${formatCoordinate(lat)}, ${formatCoordinate(lng)}`}</Text>
        </View>
      </View>
    </View>
  )
})

/**
 * The item may be absent, as when the position points past the end of the boxes. The text then
 * tells the driver to follow the roadbook, as it does for an empty instruction.
 */
interface CurrentPlaceProps {
  label: string
  place: string
  item: RoadbookItem | null | undefined
}

/** Where the drive is in its roadbook. */
export const CurrentPlace = ({ label, place, item }: CurrentPlaceProps) => (
  <View style={styles.place}>
    <SectionLabel>{label}</SectionLabel>
    <Text style={styles.placeName}>{place}</Text>
    <Text style={styles.instruction}>{item?.instruction || '继续按路书行驶'}</Text>
  </View>
)

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    gap: 12,
    padding: 12,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceRaised,
  },
  current: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  badge: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    backgroundColor: palette.accentSoft,
  },
  number: { fontSize: 14, fontWeight: '800', color: palette.text },
  texts: { flex: 1, gap: 6 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  instruction: { fontSize: 14, lineHeight: 20, color: palette.textSoft },
  meta: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 10 },
  place: { gap: 4, padding: 14, borderRadius: 16, backgroundColor: palette.surfaceRaised },
  placeName: { fontSize: 17, lineHeight: 24, fontWeight: '700', color: palette.text },
  muted: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
})
