/*
 * Draws one group as a pressable card with its cover, name, last time, preview, unread mark and a
 * line of facts. It keeps no state: everything comes in through the props, and the helpers of
 * chatTexts turn numbers into texts. A conversation that is null and one that is undefined differ
 * only in the preview.
 */
import { StyleSheet, Text, View } from 'react-native'
import { EventCover } from '@/ui/covers'
import { Glyph } from '@/ui/Glyph'
import { CardRow, palette } from '@/ui/screenKit'
import type { ChatConversation } from '../chat/chatMessages'
import type { ChatGroup } from '../chat/chatRecords'
import { conversationPreview, formatListTime, unreadLabel } from '../chat/chatTexts'
import { Badge } from '../notifications/noticeKit'

interface GroupRowProps {
  group: ChatGroup
  /** Null until the chat service has said which groups have messages; absent for one without. */
  conversation: ChatConversation | null | undefined
  cover: string | null
  /** The row's place in the list: neighbours without a cover get different pictures. */
  index: number
  onPress: () => void
}

/**
 * A readonly group is only drawn paler; it can still be pressed.
 */
export function GroupRow({ group, conversation, cover, index, onPress }: GroupRowProps) {
  const { name, readonly, kindLabel, memberCount, myRole } = group
  // A missing conversation counts as 0 unread. A muted one shows the crossed-out bell in place of
  // this badge, however many are unread.
  const badge = unreadLabel(conversation?.unread ?? 0)
  // Parts that don't apply are false and get filtered out before the join, so that no separator is
  // left over. An owner in a group of 12 reads "12 人 · 你是群管理员" after the kind; with 0 members the
  // count is dropped.
  const facts = [kindLabel, memberCount > 0 && `${memberCount} 人`, myRole === 'owner' && '你是群管理员']
  return (
    <CardRow onPress={onPress}>
      <EventCover coverImageUrl={cover} fallbackIndex={index} style={[styles.cover, readonly && styles.dimmed]} />
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text numberOfLines={1} style={[styles.name, readonly && styles.soft]}>
            {name}
          </Text>
          <Text style={styles.muted}>{formatListTime(conversation?.lastTime ?? 0)}</Text>
        </View>
        <View style={styles.line}>
          <Text numberOfLines={1} style={styles.preview}>
            {conversation === null ? '' : conversationPreview(conversation, readonly)}
          </Text>
          {conversation?.muted ? (
            <Glyph name="notifications-off-outline" size={16} color={palette.textMuted} />
          ) : badge ? (
            <Badge label={badge} />
          ) : null}
        </View>
        <Text style={styles.muted}>{facts.filter(Boolean).join(' · ')}</Text>
      </View>
    </CardRow>
  )
}

/**
 * minWidth 0 lets the column of texts shrink below its content, so that a long name is cut off
 * instead of pushing the time out.
 */
const styles = StyleSheet.create({
  cover: { width: 58, height: 58, borderRadius: 14 },
  dimmed: { opacity: 0.55 },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  line: { minHeight: 20, flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  soft: { color: palette.textSoft },
  preview: { flex: 1, fontSize: 13, lineHeight: 19, color: palette.textSoft },
  muted: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
