/*
 * Holds the building blocks for lists of events: a large row with a cover, a compact row of two
 * lines, and a group that folds its rows away. They keep no data of their own and leave the
 * wording and what a press does to the caller. The one piece of state is whether a group is open.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { EventCover } from '@/ui/covers'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { CARD, CardRow, palette, SmallTag } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'

interface EventRowProps {
  title: string
  coverUrl: string | null
  /** The row's place in the list, so that neighbours without a picture differ. */
  position: number
  badge: string
  /**
   * Without a kind the tag is left out, for lists in which the rows are all of one sort.
   */
  kind?: '赛事' | '探索'
  meta: string
  /**
   * Null drops the line altogether, so the row gets shorter instead of keeping a gap.
   */
  nextStep: string | null
  onPress: () => void
}

/**
 * The title gives way to the badge: it takes the space that is left and is cut after one line,
 * while the badge doesn't shrink. A long name can therefore never push the status out of the row.
 */
export const EventRow = ({ title, coverUrl, position, badge, kind, meta, nextStep, onPress }: EventRowProps) => (
  <CardRow onPress={onPress}>
    <EventCover coverImageUrl={coverUrl} fallbackIndex={position} style={styles.cover} />
    <View style={styles.texts}>
      <View style={styles.head}>
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        <Text style={styles.badge}>{badge}</Text>
      </View>
      <View style={styles.line}>
        {kind ? <SmallTag tone={kind === '探索' ? 'success' : 'muted'} label={kind} /> : null}
        <Text numberOfLines={1} style={styles.meta}>
          {meta}
        </Text>
      </View>
      {nextStep ? (
        <Text numberOfLines={1} style={styles.nextStep}>
          {nextStep}
        </Text>
      ) : null}
    </View>
  </CardRow>
)

interface CompactEventRowProps {
  title: string
  time: string
  /**
   * Joined to the time with a dot. When it is null or empty, the time stands alone without a
   * trailing dot.
   */
  subtitle: string | null
  status: string
  onPress: () => void
}

/**
 * Has no card of its own, just a hairline on top, so that rows stacked inside a `FoldedGroup` are
 * set apart from its head and from one another.
 */
export const CompactEventRow = ({ title, time, subtitle, status, onPress }: CompactEventRowProps) => (
  <Tappable onPress={onPress} style={styles.compact}>
    <View style={styles.texts}>
      <Text numberOfLines={1} style={styles.compactTitle}>
        {title}
      </Text>
      <Text numberOfLines={1} style={styles.meta}>
        {[time, subtitle].filter(Boolean).join(' · ')}
      </Text>
    </View>
    <Text style={styles.status}>{status}</Text>
    <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
  </Tappable>
)

interface FoldedGroupProps {
  icon: GlyphName
  title: string
  /**
   * Comes from the caller and isn't counted from the children, so the two have to be kept in step.
   * At 0 the group vanishes even if there are children.
   */
  count: number
  children: React.ReactNode
}

/** A part of the list that is opened by its head; nothing while it has no rows. */
export function FoldedGroup({ icon, title, count, children }: FoldedGroupProps) {
  // Groups start folded. The hook has to stay above the early return, since React needs the same
  // hooks in the same order at each render. A group that was open and became empty is therefore
  // open again when rows come back.
  const [isOpen, setOpen] = useState(false)
  if (count === 0) return null
  // The rows are mounted while the group is open and unmounted when it is folded, so any state
  // inside them is lost on folding.
  return (
    <View style={styles.group}>
      <Pressable role="button" aria-expanded={isOpen} onPress={() => setOpen(!isOpen)} style={styles.groupHead}>
        <Glyph name={icon} size={17} color={palette.accent} />
        <Text style={styles.groupTitle}>{title}</Text>
        <Text style={styles.count}>{`${count} 场`}</Text>
        <Glyph name={isOpen ? 'chevron-up' : 'chevron-down'} size={17} color={palette.textMuted} />
      </Pressable>
      {isOpen ? children : null}
    </View>
  )
}

/**
 * The zero `minWidth` on the text columns lets them become narrower than their content, which on
 * the web is what makes the one-line cut work in a flex row.
 */
const styles = StyleSheet.create({
  cover: { width: 64, height: 64, borderRadius: 12 },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { flex: 1, minWidth: 0, fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  badge: { flexShrink: 0, fontSize: 12, lineHeight: 17, fontWeight: '700', color: palette.warningText },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  meta: { flexShrink: 1, fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  nextStep: { fontSize: 12.5, lineHeight: 18, fontWeight: '700', color: palette.accentText },
  compact: {
    minHeight: 58,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: palette.border,
  },
  compactTitle: { fontSize: 14.5, lineHeight: 20, fontWeight: '700', color: palette.text },
  status: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  count: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  group: { overflow: 'hidden', borderRadius: 16, ...CARD },
  groupHead: { minHeight: 50, flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 14 },
  groupTitle: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
})
