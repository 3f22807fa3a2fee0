import { memo } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { formatEventWindow } from '@/events/eventFormats'
import { raceTiming } from '@/events/eventGroups'
import type { PublicEvent } from '@/events/publicEvents'
import { EventCover } from '@/ui/covers'
import { palette } from '@/ui/theme'

interface RaceRowProps {
  race: PublicEvent
  /** The user takes part, or took part. */
  isMine: boolean
  position: number
  now: number
  onPress: (eventId: string) => void
}

export const RaceRow = memo(function RaceRow({ race, isMine, position, now, onPress }: RaceRowProps) {
  const { eventId, name, coverImageUrl, startTime, endTime, location, isDemo } = race
  const { phase, label } = raceTiming(race, now)
  const hasEnded = phase === 'ended'
  const badge = isMine ? (hasEnded ? '我参加过 · 看成绩' : '我参加的') : hasEnded ? '已结束' : label
  return (
    <Pressable
      role="button"
      onPress={() => onPress(eventId)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <EventCover coverImageUrl={coverImageUrl} fallbackIndex={position} style={styles.cover} />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.name}>
          {name}
        </Text>
        <Text numberOfLines={1} style={styles.meta}>
          {[formatEventWindow(startTime, endTime), location].filter(Boolean).join(' · ')}
        </Text>
        <Text style={[styles.badge, phase === 'ongoing' && styles.ongoing]}>
          {isDemo ? '演示 · ' : ''}
          {badge}
        </Text>
      </View>
    </Pressable>
  )
})

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 10,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surface,
  },
  pressed: { opacity: 0.8 },
  cover: { width: 64, height: 64, borderRadius: 12 },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  name: { fontSize: 14.5, lineHeight: 20, fontWeight: '700', color: palette.text },
  meta: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  badge: {
    alignSelf: 'flex-start',
    overflow: 'hidden',
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 999,
    backgroundColor: palette.surfaceRaised,
    fontSize: 11,
    lineHeight: 16,
    fontWeight: '700',
    color: palette.textMuted,
  },
  ongoing: { backgroundColor: palette.accentSoft, color: palette.accentText },
})
