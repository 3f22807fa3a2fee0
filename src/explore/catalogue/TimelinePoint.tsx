/*
 * Draws one point of a route as a row: a rail with the symbol and a connecting line on the left,
 * the name, distance and tags on the right. Stacked in order, the rows form one continuous
 * timeline. The caller decides through the press handler whether a row can be opened, and the
 * chevron and the tappable wrapper both follow from it.
 */
import { StyleSheet, Text, View } from 'react-native'
import { formatDistanceM } from '@/events/eventFormats'
import { Glyph } from '@/ui/Glyph'
import { palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { PointSymbol } from '../points/PointSymbol'
import { PointTags } from '../points/PointTags'
import { isMinorPoint, pointMeta } from '../points/pointTexts'
import { RequiredTag } from '../points/RequiredTag'
import type { RoutePoint } from './routeRecords'

interface TimelinePointProps {
  point: RoutePoint
  /**
   * Leaves out the line below the symbol, so that the timeline ends at this point.
   */
  isLast: boolean
  /** For points with more to read. */
  onPress?: () => void
}

export function TimelinePoint({ point, isLast, onPress }: TimelinePointProps) {
  // A minor point gets a 20 instead of a 30 symbol, a lighter name and a lower row, while its
  // content stays the same.
  const isMinor = isMinorPoint(point)
  const distance = formatDistanceM(point.alongM)
  // Built once and wrapped in one of two ways below, so that plain and tappable rows cannot drift
  // apart.
  const content = (
    <>
      <View style={styles.rail}>
        <PointSymbol size={isMinor ? 20 : 30} symbol={point.symbol} required={point.checkin === 'required'} />
        {isLast ? null : <View style={styles.line} />}
      </View>
      <View style={[styles.body, isMinor && styles.minorBody]}>
        <View style={styles.head}>
          <Text numberOfLines={1} style={[styles.name, isMinor && styles.minorName]}>
            {point.name}
          </Text>
          {point.checkin === 'required' ? <RequiredTag /> : null}
          <View style={styles.end}>
            {distance ? <Text style={styles.distance}>{distance}</Text> : null}
            {onPress ? <Glyph name="chevron-forward" size={15} color={palette.textMuted} /> : null}
          </View>
        </View>
        <PointTags tags={pointMeta(point)} />
      </View>
    </>
  )
  // Without a handler the row is a plain View, and no hint promises an introduction that is not
  // there.
  if (!onPress) return <View style={styles.entry}>{content}</View>
  return (
    <Tappable accessibilityHint="查看这个点的介绍" onPress={onPress} style={styles.entry}>
      {content}
    </Tappable>
  )
}

/**
 * The rail is wider than the larger symbol and centres its children, so symbols of 20 and 30 share
 * one axis. Its line has flex 1 and takes whatever height the body gives the row, which keeps it
 * joined to the next point however many tags there are.
 */
const styles = StyleSheet.create({
  entry: { flexDirection: 'row', gap: 12 },
  rail: { width: 34, alignItems: 'center' },
  line: { flex: 1, width: 2, marginVertical: 5, backgroundColor: palette.border },
  body: { flex: 1, minHeight: 56, gap: 2, paddingTop: 4, paddingBottom: 14 },
  minorBody: { minHeight: 38, paddingTop: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1, fontSize: 15, lineHeight: 22, fontWeight: '700', color: palette.text },
  minorName: { fontSize: 13, lineHeight: 20, fontWeight: '400', color: palette.textMuted },
  end: { flexDirection: 'row', alignItems: 'center', gap: 4, marginLeft: 'auto' },
  distance: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
