/*
 * Draws one piece of feedback as the user sent it, with its progress and, if there is one, the
 * operator's reply. It holds no state: the caller decides through the item's unread field whether
 * the dot and the accented border are shown.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ofTable } from '@/server/readers'
import { CARD, palette, StatusTag } from '@/ui/screenKit'
import type { FeedbackItem } from './feedbackList'

/**
 * Has an entry for each category that parseMyFeedback lets through, so the lookup needs no
 * fallback.
 */
const TAG_TONES = { bug: 'danger', feature: 'accent', other: 'muted' } as const

/**
 * The status is free text from the server, so one that isn't listed here, such as "new", gets the
 * muted colour.
 */
const STATUS_COLORS: Record<string, string> = { done: palette.successText, planned: palette.accentText }

/**
 * The time is cut out of the server's text without any time zone conversion: "2027-03-05T09:30:00"
 * becomes "03-05 09:30".
 */
export function FeedbackCard({ item }: { item: FeedbackItem }) {
  const { category, categoryLabel, content, screenshotCount, status, statusLabel, reply, unread, createdAt } = item
  return (
    <View role="article" style={[styles.card, unread && styles.unread]}>
      <View style={styles.top}>
        <StatusTag label={categoryLabel} tone={TAG_TONES[category]} />
        <Text style={styles.time}>{createdAt.slice(5, 16).replace('T', ' ')}</Text>
        <Text style={[styles.status, { color: ofTable(STATUS_COLORS, status) ?? palette.textMuted }]}>
          {statusLabel}
        </Text>
        {unread ? <View role="img" aria-label="有新回复" style={styles.dot} /> : null}
      </View>
      <Text numberOfLines={3} style={styles.content}>
        {content}
      </Text>
      {screenshotCount > 0 ? <Text style={styles.time}>{`附 ${screenshotCount} 张截图`}</Text> : null}
      {reply ? (
        <Text style={styles.reply}>
          <Text style={styles.from}>Ranvik回复：</Text>
          {reply}
        </Text>
      ) : null}
    </View>
  )
}

/**
 * The unread style stands after card in the style list, so its border colour wins over the one
 * from CARD.
 */
const styles = StyleSheet.create({
  card: { gap: 10, padding: 14, borderRadius: 16, ...CARD },
  unread: { borderColor: palette.accent },
  top: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  time: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  status: { flex: 1, textAlign: 'right', fontSize: 13, fontWeight: '700' },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: palette.danger },
  content: { fontSize: 14.5, lineHeight: 22, color: palette.text },
  reply: {
    padding: 12,
    borderRadius: 12,
    overflow: 'hidden',
    fontSize: 14,
    lineHeight: 21,
    color: palette.textSoft,
    backgroundColor: palette.surfaceRaised,
  },
  from: { fontWeight: '700', color: palette.accentText },
})
