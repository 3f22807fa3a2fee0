/*
 * Draws one event as a list row with a small cover, its name, its dates and place, and a single
 * badge. The badge combines the event's phase with whether the user takes part.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formatEventWindow } from '@/events/eventFormats'
import { raceTiming } from '@/events/eventGroups'
import type { PublicEvent } from '@/events/publicEvents'
import { EventCover } from '@/ui/covers'
import { CardRow, palette, SmallTag } from '@/ui/screenKit'

interface RaceRowProps {
  race: PublicEvent
  /** The user takes part, or took part. */
  isMine: boolean
  /**
   * Passed to the cover as its fallback index.
   */
  position: number
  now: number
  /**
   * Memo compares this by reference, so an inline function in the parent would re-render each row.
   */
  onPress: (eventId: string) => void
}

export const RaceRow = memo(function RaceRow({ race, isMine, position, now, onPress }: RaceRowProps) {
  const { eventId, name, coverImageUrl, startTime, endTime, location, isDemo } = race
  const { phase, label } = raceTiming(race, now)
  const hasEnded = phase === 'ended'
  // Taking part outranks the phase. An ended event gives 我参加过 · 看成绩 to a participant and 已结束 to
  // others; before the end, others see the label from raceTiming. A demo adds its prefix to the
  // result, as in "演示 · 已结束".
  const badge = isMine ? (hasEnded ? '我参加过 · 看成绩' : '我参加的') : hasEnded ? '已结束' : label
  return (
    <CardRow onPress={() => onPress(eventId)}>
      <EventCover coverImageUrl={coverImageUrl} fallbackIndex={position} style={styles.cover} />
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.name}>
          {name}
        </Text>
        <Text numberOfLines={1} style={styles.meta}>
          {[formatEventWindow(startTime, endTime), location].filter(Boolean).join(' · ')}
        </Text>
        <SmallTag isAlone tone={phase === 'ongoing' ? 'accent' : 'muted'} label={isDemo ? `演示 · ${badge}` : badge} />
      </View>
    </CardRow>
  )
})

const styles = StyleSheet.create({
  cover: { width: 64, height: 64, borderRadius: 12 },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  meta: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
