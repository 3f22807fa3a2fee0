/*
 * Draws the shared parts of the notice pages: level tag, clock note, top bar, list row and the
 * entry card on the messages tab. The parts hold no state and load nothing; they turn a parsed
 * notice into text, colours and a glyph, and hand presses back to their parent. Level and read
 * state together set how strongly a row stands out. The card style is exported as well, so that
 * the list and the detail page look alike.
 */
import { StyleSheet, Text, View } from 'react-native'
import { ClockNote } from '@/ui/ClockNote'
import { Glyph } from '@/ui/Glyph'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { Tappable } from '@/ui/Tappable'
import { timeOf } from '@/ui/texts/localTime'
import { CARD, palette } from '@/ui/theme'
import { unreadLabel } from '../chat/chatTexts'
import { glyphOf } from './noticeKinds'
import { type Notification, namesStart, noticeTime } from './notices'

// The pieces that all pages of notices share.

/** @public */
export const levelColor = (level: string): string =>
  level === 'critical' ? palette.danger : level === 'warning' ? palette.accentText : palette.textMuted

/** Stands before the title of a notice that must not be missed. */
export function LevelTag({ level }: { level: string }) {
  // Ordinary notices carry no tag. The parser fills an empty level with "info", so a notice
  // without a level ends here too.
  if (level === 'info') return null
  // Any level other than "info" and "critical" gets the tag 重要, including one that the app doesn't
  // know.
  const [label, color, borderColor] =
    level === 'critical' ? ['紧急', palette.dangerText, palette.danger] : ['重要', palette.accentText, palette.accent]
  return <Text style={[styles.tag, { color, borderColor }]}>{label}</Text>
}

/** Beside a start that the text names, since the notice's own time is the phone's. */
export const StartClockNote = ({ notice }: { notice: Notification }) => (
  <ClockNote by="notice" at={namesStart(notice) ? timeOf(notice.createdAt) : null} />
)

/**
 * Without an action the right side of the bar stays empty; the list page uses this to hide 全部已读
 * when nothing is unread.
 */
interface TopBarProps {
  title: string
  action?: { label: string; onPress: () => void }
}

export const TopBar = ({ title, action }: TopBarProps) => (
  <PageTopBar title={title} home="messages">
    {action ? <BarAction {...action} /> : null}
  </PageTopBar>
)

/**
 * The touch area is at least 44 high through its style, although the label's line is only 20.
 */
export const BarAction = ({ label, onPress }: { label: string; onPress: () => void }) => (
  <Tappable onPress={onPress} style={styles.action}>
    <Text style={styles.actionLabel}>{label}</Text>
  </Tappable>
)

interface NoticeRowProps {
  item: Notification
  /** The last row of its card has no line below it. */
  last: boolean
  /**
   * The row neither marks the notice nor navigates by itself; whoever renders it must do both
   * here.
   */
  onPress: () => void
}

/**
 * The whole row is one press target. Being read shows in three places: the muted square, the
 * lighter title and the missing dot.
 */
export function NoticeRow({ item, last, onPress }: NoticeRowProps) {
  // Reading a notice takes the level's colour from its square and glyph, but the level tag stays,
  // so an urgent notice can still be told apart later.
  const color = item.read ? palette.textMuted : levelColor(item.level)
  // A missing sender, an unreadable time (an empty text) and an unsent SMS (false) all fall out
  // before joining. Without a sender, a notice of last night may read "昨天 23:59 · 已同时发短信", with no
  // stray dot in front.
  const meta = [item.senderName, noticeTime(item.createdAt), item.smsSent && '已同时发短信'].filter(Boolean)
  return (
    <Tappable testID={`notice-${item.kind}`} onPress={onPress} style={[styles.row, !last && styles.line]}>
      <View style={[styles.square, { borderColor: color }]}>
        <Glyph name={glyphOf(item)} size={17} color={color} />
      </View>
      <View style={styles.texts}>
        <View style={styles.titleLine}>
          <LevelTag level={item.level} />
          <Text numberOfLines={2} style={[styles.title, item.read && styles.readTitle]}>
            {item.title}
          </Text>
        </View>
        {item.body ? (
          <Text numberOfLines={3} style={styles.body}>
            {item.body}
          </Text>
        ) : null}
        <Text style={styles.meta}>{meta.join(' · ')}</Text>
        <StartClockNote notice={item} />
      </View>
      {item.read ? null : <View role="img" aria-label="未读" style={styles.dot} />}
    </Tappable>
  )
}

interface NoticeEntryCardProps {
  /**
   * Null when there is no notice to show: the card then explains what will appear here, and leaves
   * out the time and the clock note.
   */
  latest: Notification | null
  unread: number
  onPress: () => void
}

/** The way from the messages tab to the notices. */
export function NoticeEntryCard({ latest, unread, onPress }: NoticeEntryCardProps) {
  // An empty label draws no badge, so unreadLabel decides when and how the count is shown.
  const badge = unreadLabel(unread)
  return (
    <Tappable testID="notice-entry" onPress={onPress} style={styles.entry}>
      <View style={styles.bell}>
        <Glyph name="notifications" size={20} color={palette.onAccent} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.entryTitle}>通知</Text>
        <Text numberOfLines={1} style={styles.entryText}>
          {latest?.title ?? '报名结果、发车时间、主办方通知都在这里'}
        </Text>
        {latest ? <StartClockNote notice={latest} /> : null}
      </View>
      <View style={styles.entryEnd}>
        {latest ? <Text style={styles.meta}>{noticeTime(latest.createdAt)}</Text> : null}
        {badge ? <Badge label={badge} /> : null}
      </View>
    </Tappable>
  )
}

/**
 * Height and least width are both 20 with a radius of 10, so a short label sits in a circle and a
 * longer one stretches it to a pill.
 */
export const Badge = ({ label }: { label: string }) => (
  <View style={styles.badge}>
    <Text style={styles.badgeLabel}>{label}</Text>
  </View>
)

/**
 * Hidden overflow clips the rows at the rounded corners. The card has no padding of its own: rows
 * bring theirs, and the detail page adds its own.
 */
export const noticeCard = StyleSheet.create({
  /** Holds the rows of one group. */
  card: { overflow: 'hidden', borderRadius: 18, ...CARD },
}).card

/**
 * In the row and the entry card, the texts column has flex 1 and minWidth 0, so that long titles
 * wrap or are cut within the room left by the square and the dot.
 */
const styles = StyleSheet.create({
  tag: {
    overflow: 'hidden',
    paddingHorizontal: 6,
    borderRadius: 6,
    borderWidth: 1,
    fontSize: 11,
    lineHeight: 18,
    fontWeight: '700',
  },
  action: { minHeight: 44, justifyContent: 'center', paddingLeft: 8 },
  actionLabel: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 12, padding: 14 },
  line: { borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: palette.border },
  square: {
    width: 34,
    height: 34,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    borderWidth: 1,
  },
  texts: { flex: 1, minWidth: 0, gap: 4 },
  titleLine: { flexDirection: 'row', alignItems: 'flex-start', gap: 7 },
  title: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  readTitle: { fontWeight: '500', color: palette.textSoft },
  body: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  meta: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  dot: { width: 9, height: 9, marginTop: 6, borderRadius: 5, backgroundColor: palette.accent },
  entry: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 18,
    borderWidth: 1,
    borderColor: palette.accent,
    backgroundColor: palette.accentSoft,
  },
  bell: {
    width: 42,
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: palette.accent,
  },
  entryTitle: { fontSize: 16, lineHeight: 22, fontWeight: '800', color: palette.text },
  entryText: { fontSize: 13, lineHeight: 19, color: palette.textSoft },
  entryEnd: { alignItems: 'flex-end', gap: 5 },
  badge: {
    minWidth: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 10,
    backgroundColor: palette.accent,
  },
  badgeLabel: { fontSize: 11.5, lineHeight: 16, fontWeight: '800', color: palette.onAccent },
})
