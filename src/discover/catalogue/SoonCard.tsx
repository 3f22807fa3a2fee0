/*
 * Draws a fixed-width card for either a race or an activity, told apart by entry.kind. The two
 * records name their place and cover differently, so the component first picks the matching fields
 * and then lays both out alike. The pill at the bottom joins the phase with the seats from
 * seatsOf, except for a demo race, which shows a fixed text instead.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { compactSpan } from '@/events/eventFormats'
import { registrationHint } from '@/events/eventGroups'
import { CoverHeader } from '@/ui/covers'
import { CARD, palette, SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import type { SoonEntry } from './discoverSections'

const SOON_CARD_WIDTH = 212

interface SoonCardProps {
  entry: SoonEntry
  position: number
  /**
   * Gets the entire entry and not an id, so the receiver can still tell a race from an activity.
   */
  onPress: (entry: SoonEntry) => void
}

/**
 * The result starts with its own separator, since it is appended straight to the phase. With a
 * limit of 50 an activity gives " · 限 50 人", and a race with 12 participants gives " · 12/50". A
 * limit of null or 0 gives an empty string, so the phase stands alone.
 */
function seatsOf(entry: SoonEntry): string {
  if (entry.kind === 'explore') {
    const { participantLimit } = entry.activity
    return participantLimit ? ` · 限 ${participantLimit} 人` : ''
  }
  const { participantCount, participantLimit } = entry.race
  return participantLimit ? ` · ${participantCount}/${participantLimit}` : ''
}

/** An event or an activity that can be signed up for. */
export const SoonCard = memo(function SoonCard({ entry, position, onPress }: SoonCardProps) {
  const { kind, timing } = entry
  // The kind must be tested first, because only a race entry carries a race to read isDemo from.
  const isDemo = kind === 'race' && entry.race.isDemo
  const { name, startTime, endTime } = kind === 'race' ? entry.race : entry.activity
  const place = kind === 'race' ? entry.race.location : entry.activity.city
  // The hint for registration is asked for only in the registering phase; an entry in any other
  // phase reads as starting soon.
  const phase = timing.phase === 'registering' ? registrationHint(timing) : '即将开始'
  return (
    <Tappable onPress={() => onPress(entry)} style={styles.card} dim={0.85}>
      <CoverHeader
        coverImageUrl={kind === 'race' ? entry.race.coverImageUrl : entry.activity.coverUrl}
        height={96}
        inset={INSET}
        radius={16}
        surface={palette.surface}
        shade="low"
        fallbackIndex={position}
      >
        <View style={styles.tag}>
          {isDemo ? (
            <SmallTag tone="filled" label="演示" />
          ) : kind === 'race' ? (
            <SmallTag colors={ON_COVER.race} label="赛事" />
          ) : (
            <SmallTag colors={ON_COVER.explore} label="探索" />
          )}
        </View>
      </CoverHeader>
      <Text numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      <Text numberOfLines={1} style={styles.meta}>
        {[place, compactSpan(startTime, endTime)].filter(Boolean).join(' · ')}
      </Text>
      <View style={styles.fill} />
      <Text numberOfLines={1} style={styles.pill}>
        {isDemo ? '随时出发 · 一键加入' : phase + seatsOf(entry)}
      </Text>
    </Tappable>
  )
})

/**
 * Used for both the cover's inset and the card's padding.
 */
const INSET = 12

const ON_COVER = {
  race: { backgroundColor: 'rgba(11, 11, 11, 0.62)', color: '#93C5FD' },
  explore: { backgroundColor: 'rgba(11, 11, 11, 0.62)', color: '#FF9368' },
}

/**
 * The empty fill view takes up spare height, which keeps the pill at the bottom edge when the card
 * is stretched, for example beside one with a two-line name. CARD is spread last, so its values
 * win over the ones before it.
 */
const styles = StyleSheet.create({
  card: { width: SOON_CARD_WIDTH, gap: 6, padding: INSET, borderRadius: 16, ...CARD },
  tag: { alignSelf: 'flex-end' },
  name: { fontSize: 14.5, lineHeight: 20, fontWeight: '800', color: palette.text },
  meta: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  fill: { flex: 1 },
  pill: { fontSize: 12, lineHeight: 17, fontWeight: '700', color: palette.warningText },
})
