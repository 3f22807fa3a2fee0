/*
 * Draws a catalogue card for one activity: a cover with its place and type, then name, tagline, a
 * line of facts and a few tags. Optional facts are gathered as possibly empty values and filtered
 * just before joining, so the separators fit whatever is left. The card keeps no state and reads
 * no clock; the time comes in as now, and a tap reports the activity's id to the parent.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formatDistanceM, formatDuration } from '@/events/eventFormats'
import { raceTiming } from '@/events/eventGroups'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'
import { CoverHeader } from '@/ui/covers'
import { TagRow } from '@/ui/detailKit'
import { CARD, PILL, palette, SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

interface AnytimeCardProps {
  activity: ExploreActivityCard
  /**
   * The time against which raceTiming judges the phase. A new value re-renders the card despite
   * memo, so a parent that passes a fresh time on every render undoes the saving.
   */
  now: number
  /**
   * Should keep its identity between renders, because memo compares it by reference. The id is
   * passed along so that one function can serve all cards.
   */
  onPress: (activityId: string) => void
}

/**
 * Further tags are cut off in their given order: of five, the first three are shown.
 */
const MOST_TAGS = 3

export const AnytimeCard = memo(function AnytimeCard({ activity, now, onPress }: AnytimeCardProps) {
  const { city, endPlace, scope, activityTypeLabel, checkinCount, audienceTags } = activity
  // The arrow needs the multi_city scope and both names; if one is missing, the city alone is
  // used, and an empty city is filtered out below.
  const place = scope === 'multi_city' && city && endPlace ? `${city} → ${endPlace}` : city
  // Ended takes precedence over featured on the cover, so a featured activity loses its 精选 mark
  // once it is over.
  const hasEnded = raceTiming(activity, now).phase === 'ended'
  const facts = [
    formatDuration(activity.durationMinutes, activity.durationUnit),
    formatDistanceM(activity.totalDistanceM),
    activity.difficultyLabel,
    checkinCount > 0 ? `${checkinCount} 个打卡点` : null,
  ]
  return (
    <Tappable onPress={() => onPress(activity.id)} style={styles.card} dim={0.85}>
      <CoverHeader
        coverImageUrl={activity.coverUrl}
        height={124}
        inset={INSET}
        radius={18}
        surface={palette.surface}
        shade="low"
      >
        <View style={styles.top}>
          {hasEnded ? (
            <SmallTag colors={ON_COVER} label="已结束" />
          ) : activity.isFeatured ? (
            <Text style={styles.featured}>精选</Text>
          ) : null}
        </View>
        <Text numberOfLines={1} style={styles.place}>
          {[place, activityTypeLabel].filter(Boolean).join(' · ')}
        </Text>
      </CoverHeader>
      <Text numberOfLines={1} style={styles.name}>
        {activity.name}
      </Text>
      {activity.tagline ? (
        <Text numberOfLines={1} style={styles.tagline}>
          {activity.tagline}
        </Text>
      ) : null}
      <Text numberOfLines={1} style={styles.meta}>
        {facts.filter(Boolean).join(' · ')}
      </Text>
      <TagRow tags={audienceTags.slice(0, MOST_TAGS)} />
    </Tappable>
  )
})

/**
 * Shared by the cover's inset and the card's padding, so the two change together. It may stand
 * below the component because it is read only at render, after the module has loaded.
 */
const INSET = 14
const ON_COVER = { backgroundColor: 'rgba(11, 11, 11, 0.62)', color: '#FFFFFF' }

const styles = StyleSheet.create({
  card: { gap: 6, padding: INSET, borderRadius: 18, ...CARD },
  top: { minHeight: 22, alignItems: 'flex-end' },
  featured: { ...PILL, paddingHorizontal: 9, paddingVertical: 3, fontSize: 11, lineHeight: 16 },
  place: { fontSize: 12.5, lineHeight: 18, fontWeight: '700', color: palette.text },
  name: { fontSize: 17, lineHeight: 24, fontWeight: '800', color: palette.text },
  tagline: { fontSize: 13.5, lineHeight: 20, color: palette.textSoft },
  meta: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
