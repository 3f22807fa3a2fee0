/*
 * Draws the rows of a result list, one component for races and one for activities. Each turns its
 * record into a line of kind, a name, a line of facts and a picture, and hands them to the shared
 * `Row`, which knows nothing of either record. Both are memoized and get the current time from
 * outside, so a row is drawn again just when its props change.
 */
import { memo } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { formatDistanceM, formatDuration, shortDate } from '@/events/eventFormats'
import { raceTiming, registrationHint } from '@/events/eventGroups'
import type { PublicEvent } from '@/events/publicEvents'
import type { ExploreActivityCard } from '@/explore/catalogue/activityRecords'
import { EventCover } from '@/ui/covers'
import { RACE_BLUE } from '@/ui/detail/detailStyles'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

interface RaceResultProps {
  race: PublicEvent
  /**
   * Picks the cover that stands in when the race has no picture of its own.
   */
  position: number
  now: number
  onPress: (eventId: string) => void
}

/**
 * `memo` compares props by identity: the list must pass the same race object, the same `now` and
 * the same `onPress` for a row to be skipped. That is why `onPress` takes the id and is bound to
 * it in here.
 */
export const RaceResult = memo(function RaceResult({ race, position, now, onPress }: RaceResultProps) {
  const timing = raceTiming(race, now)
  // While registration is open, its hint says more than the plain label of the phase.
  const phase = timing.phase === 'registering' ? registrationHint(timing) : timing.label
  return (
    <Row
      kind={['赛事', shortDate(race.startTime) ?? '时间待定', phase].join(' · ')}
      isRace
      name={race.name}
      meta={race.location ?? ''}
      picture={<EventCover coverImageUrl={race.coverImageUrl} fallbackIndex={position} style={styles.picture} />}
      onPress={() => onPress(race.eventId)}
    />
  )
})

interface ActivityResultProps {
  activity: ExploreActivityCard
  now: number
  onPress: (activityId: string) => void
}

export const ActivityResult = memo(function ActivityResult({ activity, now, onPress }: ActivityResultProps) {
  const { id, name, city, activityTypeLabel, durationMinutes, durationUnit, totalDistanceM, coverThumbUrl } = activity
  const hasEnded = raceTiming(activity, now).phase === 'ended'
  const facts = [city, formatDuration(durationMinutes, durationUnit), formatDistanceM(totalDistanceM)]
  // Empty parts are filtered out before joining, so no separator is left over. A 骑行 activity that
  // has ended reads 探索 · 骑行 · 已结束; without a type label it is 探索 · 已结束, or 探索 · 随时出发 as long as it
  // hasn't ended.
  return (
    <Row
      kind={['探索', activityTypeLabel || (hasEnded ? null : '随时出发'), hasEnded && '已结束']
        .filter(Boolean)
        .join(' · ')}
      name={name}
      meta={facts.filter(Boolean).join(' · ')}
      picture={
        coverThumbUrl ? (
          <Image aria-hidden source={{ uri: coverThumbUrl }} resizeMode="cover" style={styles.picture} />
        ) : (
          <View style={[styles.picture, styles.noPicture]}>
            <Glyph name="compass-outline" size={24} color={palette.textMuted} />
          </View>
        )
      }
      onPress={() => onPress(id)}
    />
  )
})

interface RowProps {
  kind: string
  /**
   * Changes just the colour of the kind line.
   */
  isRace?: boolean
  name: string
  /**
   * An empty text leaves the line out, so the row keeps no gap for it.
   */
  meta: string
  /**
   * Must bring its own size, as `Row` sets none; both callers use `styles.picture`.
   */
  picture: React.ReactNode
  onPress: () => void
}

const Row = ({ kind, isRace, name, meta, picture, onPress }: RowProps) => (
  <Tappable onPress={onPress} style={styles.row}>
    {picture}
    <View style={styles.texts}>
      <Text numberOfLines={1} style={[styles.kind, isRace && styles.race]}>
        {kind}
      </Text>
      <Text numberOfLines={1} style={styles.name}>
        {name}
      </Text>
      {meta ? (
        <Text numberOfLines={1} style={styles.meta}>
          {meta}
        </Text>
      ) : null}
    </View>
  </Tappable>
)

/**
 * `minWidth: 0` lets the texts become narrower than their content, so that a long name is cut to
 * one line instead of pushing the row wider.
 */
const styles = StyleSheet.create({
  row: { minHeight: 76, flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 8 },
  picture: { width: 60, height: 60, borderRadius: 12 },
  noPicture: { alignItems: 'center', justifyContent: 'center', backgroundColor: palette.surfaceRaised },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  kind: { fontSize: 11.5, lineHeight: 16, fontWeight: '700', color: palette.accentText },
  race: { color: RACE_BLUE },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  meta: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
