/*
 * Draws one route of an activity as a row that can be tapped, with its picture, its main facts
 * and, for those who take part, how far they have come. The progress is what the route record
 * says, unless a journey on this same route has ended on this phone; then that ending decides.
 * `RouteProgress` turns the outcome into a coloured word.
 */
import { Image, StyleSheet, Text, View } from 'react-native'
import { formatDistanceM, formatDuration, routeDates } from '@/events/eventFormats'
import type { ActivityRoute } from '@/explore/catalogue/activityRecords'
import { useLiveJourney } from '@/explore/liveJourney'
import { Glyph } from '@/ui/Glyph'
import { CardRow, palette, SmallTag } from '@/ui/screenKit'

interface ActivityRouteRowProps {
  route: ActivityRoute
  /** For those who take part. */
  showsProgress: boolean
  onPress: () => void
}

export function ActivityRouteRow({ route, showsProgress, onPress }: ActivityRouteRowProps) {
  const progress = useLiveJourney(({ ended }) => {
    // With no ended journey the left side is undefined and matches no route, so the record's own
    // progress stands. An ending on another route changes nothing here either.
    if (ended?.routeId !== route.id) return route.myProgress
    // Giving up puts a route back to not started: early with `in_progress` gives null. A route
    // finished on an earlier trip stays so: early with `finished` gives `finished`. An ending that
    // was not early gives `finished` whatever the record says.
    return ended.early && route.myProgress !== 'finished' ? null : 'finished'
  })
  // Facts that are missing stay in the array as empty values and are filtered out before joining,
  // so no separator is left hanging. With no check-in points the last entry is `false` and not a
  // text about 0 of them.
  const facts = [
    routeDates(route.startDate, route.endDate),
    formatDistanceM(route.distanceM),
    formatDuration(route.durationMinutes),
    route.transportLabel,
    route.checkinCount > 0 && `${route.checkinCount} 个打卡点`,
  ]
  return (
    <CardRow onPress={onPress}>
      {route.coverThumbUrl ? (
        <Image aria-hidden source={{ uri: route.coverThumbUrl }} style={styles.picture} />
      ) : (
        <View style={[styles.picture, styles.noPicture]}>
          <Glyph name="map-outline" size={24} color={palette.textMuted} />
        </View>
      )}
      <View style={styles.texts}>
        <View style={styles.head}>
          <Text numberOfLines={1} style={styles.name}>
            {route.name}
          </Text>
          {route.contributed ? <SmallTag tone="accent" label="途友推荐" /> : null}
        </View>
        {route.tagline ? (
          <Text numberOfLines={1} style={styles.tagline}>
            {route.tagline}
          </Text>
        ) : null}
        <Text style={styles.facts}>{facts.filter(Boolean).join(' · ')}</Text>
        {showsProgress ? <RouteProgress progress={progress} /> : null}
      </View>
      <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
    </CardRow>
  )
}

/**
 * The keys are the values that `myProgress` can have besides null. Null has no entry and is
 * handled in `RouteProgress`, which shows 未出发 in the muted colour.
 */
const PROGRESS = {
  finished: { label: '已走完', color: palette.successText },
  in_progress: { label: '继续', color: palette.accentText },
}

/** @public */
export function RouteProgress({ progress }: { progress: ActivityRoute['myProgress'] }) {
  const { label, color } = progress ? PROGRESS[progress] : { label: '未出发', color: palette.textMuted }
  return <Text style={[styles.progress, { color }]}>{label}</Text>
}

const styles = StyleSheet.create({
  picture: { width: 84, height: 84, borderRadius: 10, backgroundColor: palette.surfaceRaised },
  noPicture: { alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, gap: 2 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flexShrink: 1, fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  tagline: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  facts: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  progress: { fontSize: 12, lineHeight: 18, fontWeight: '700' },
})
