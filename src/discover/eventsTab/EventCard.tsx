/*
 * Draws one of the user's events as a radio option, with its status and whether its roadbook is on
 * the phone. The card decides neither selection nor caching: both come in as props, and a press
 * goes straight to the caller. As a radio it stands for one choice among several, so the caller
 * has to mark at most one card as selected.
 */
import { StyleSheet, Text, View } from 'react-native'
import { formatEventWindow } from '@/events/eventFormats'
import type { MyEvent } from '@/events/myEvents'
import { formatMemberRole, formatMemberStatus, participantEventStatus } from '@/events/statusLabels'
import { palette, StatusTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

/**
 * `now` is the moment the status is judged by. The card has no timer, so a status that depends on
 * the time changes when the parent draws it again with a later value.
 */
interface EventCardProps {
  event: MyEvent
  now: number
  selected: boolean
  cached: boolean
  onPress: () => void
}

/**
 * The tags tell two independent things: how the event stands for this participant, and whether a
 * roadbook is stored. An empty location gets the same placeholder as a missing one.
 */
export function EventCard({ event, now, selected, cached, onPress }: EventCardProps) {
  const { name, location, memberRole, memberStatus, startTime, endTime } = event
  const status = participantEventStatus(event, { now })
  return (
    <Tappable role="radio" aria-checked={selected} onPress={onPress} style={[styles.card, selected && styles.selected]}>
      <View style={styles.top}>
        <View style={styles.texts}>
          <Text style={styles.name}>{name}</Text>
          <Text style={styles.member}>{`${formatMemberRole(memberRole)} · ${formatMemberStatus(memberStatus)}`}</Text>
        </View>
        <View style={styles.tags}>
          <StatusTag label={status.label} tone={status.tone} />
          {cached ? (
            <StatusTag label="已缓存" tone="success" icon="download" />
          ) : (
            <StatusTag label="待下载" tone="muted" icon="cloud-download-outline" />
          )}
        </View>
      </View>
      <Text style={styles.body}>{`${location || '未设置地点'} · ${formatEventWindow(startTime, endTime)}`}</Text>
    </Tappable>
  )
}

const styles = StyleSheet.create({
  card: {
    gap: 10,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceRaised,
  },
  selected: { borderColor: palette.accent, backgroundColor: 'rgba(255, 90, 31, 0.1)' },
  top: { flexDirection: 'row', alignItems: 'flex-start', gap: 10 },
  texts: { flex: 1, gap: 4 },
  name: { fontSize: 16, lineHeight: 22, fontWeight: '700', color: palette.text },
  member: { fontSize: 13, lineHeight: 18, color: palette.textMuted },
  tags: { gap: 6, alignItems: 'flex-end' },
  body: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
})
