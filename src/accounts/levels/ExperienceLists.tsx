/*
 * Draws the two lists about points on the level page: the ways to earn them and what was earned
 * lately. Both pass their items and a shortened preview to `ShortList`, which decides what is
 * visible and tells each row whether it is the closing one. The shared `Row` then lays out icon,
 * texts and, as its children, the points at the right end.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Panel, palette } from '@/ui/screenKit'
import { formatXpDate, splitRulePoints, xpKindIcon } from './experience'
import { EVERYONE, LEVEL_PAGE_PREVIEW, XP_EVENTS_PREVIEW, type XpEvent, type XpRule } from './levelDetail'
import { formatXp } from './levelSummary'
import { ShortList } from './ShortList'

/** How points are earned. */
export const XpRules = ({ rules }: { rules: XpRule[] }) => (
  <ShortList
    items={rules}
    preview={rules.slice(0, LEVEL_PAGE_PREVIEW)}
    unit="种"
    row={({ kind, label, points, audience }, { index, closing }) => {
      // The main part goes into the pill and the rest, if there is any, below the title. An
      // audience is added in brackets only when it is not everyone, as in 完成赛段（参赛者）. The index can
      // serve as key because the preview is the head of the list, so a row keeps its place when
      // the list opens.
      const { main, extra } = splitRulePoints(points)
      return (
        <Row
          key={index}
          kind={kind}
          title={audience && audience !== EVERYONE ? `${label}（${audience}）` : label}
          below={extra}
          closing={closing}
        >
          <Text style={styles.pill}>{main}</Text>
        </Row>
      )
    }}
  />
)

/** What the user has earned lately. */
export function XpEvents({ events }: { events: XpEvent[] }) {
  // Without events there is nothing to fold, so a hint on how to get the first one takes the
  // list's place.
  if (!events.length) {
    return (
      <Panel>
        <View style={styles.empty}>
          <Glyph name="footsteps-outline" size={22} color={palette.textMuted} />
          <Text style={styles.emptyText}>还没有探索值。跑完一段旅程并点「结束」，这里就会有第一条。</Text>
        </View>
      </Panel>
    )
  }
  // Date and note share one line. `filter(Boolean)` drops a missing note, so no separator is left
  // hanging after the date.
  return (
    <ShortList
      items={events}
      preview={events.slice(0, XP_EVENTS_PREVIEW)}
      unit="条"
      row={({ kind, kindLabel, points, note, occurredAt }, { index, closing }) => (
        <Row
          key={index}
          kind={kind}
          title={kindLabel}
          titleLines={1}
          below={[formatXpDate(occurredAt), note].filter(Boolean).join(' · ')}
          belowLines={1}
          closing={closing}
        >
          <Text style={styles.earned}>+{formatXp(points)}</Text>
        </Row>
      )}
    />
  )
}

interface RowProps {
  kind: string
  title: string
  /**
   * Left out, the title wraps freely, as the rules do; events set 1 to stay on a single line.
   */
  titleLines?: number
  /**
   * Null leaves the second line out altogether.
   */
  below: string | null
  belowLines?: number
  /**
   * True for the row with nothing after it, which gets no line beneath it.
   */
  closing: boolean
  children: ReactNode
}

/**
 * The tile has a fixed size and the texts take the free width, so titles start at the same place
 * in every row.
 */
function Row({ kind, title, titleLines, below, belowLines, closing, children }: RowProps) {
  return (
    <View style={[styles.row, !closing && styles.separated]}>
      <View style={styles.tile}>
        <Glyph name={xpKindIcon(kind)} size={18} color={palette.accent} />
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={titleLines} style={styles.title}>
          {title}
        </Text>
        {below !== null && (
          <Text numberOfLines={belowLines} style={styles.below}>
            {below}
          </Text>
        )}
      </View>
      {children}
    </View>
  )
}

/**
 * The pill may shrink and takes at most 46% of the row, so that a long text for the points still
 * leaves room for the title. `tabular-nums` gives all digits the same width, which keeps the
 * earned points even from row to row.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  separated: { paddingBottom: 12, borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: palette.border },
  tile: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    backgroundColor: palette.accentSoft,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '600', color: palette.text },
  below: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  pill: {
    overflow: 'hidden',
    flexShrink: 1,
    maxWidth: '46%',
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 12,
    fontSize: 12.5,
    lineHeight: 18,
    fontWeight: '700',
    color: palette.accentText,
    backgroundColor: palette.accentSoft,
  },
  earned: { fontSize: 16, fontWeight: '800', fontVariant: ['tabular-nums'], color: palette.accentText },
  empty: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  emptyText: { flex: 1, fontSize: 14, lineHeight: 21, color: palette.textSoft },
})
