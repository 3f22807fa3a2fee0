/*
 * Shows the standings of one group as a card: a head with name and state, then column heads and
 * lines if the board is published, or a short notice if not. Rows are split into ranked and
 * unranked, and the ranked ones appear in growing portions so that a long board doesn't hold up
 * the first drawing. The heads and each StandingLine share one columns object, which keeps them
 * aligned. The gap mode belongs to the parent; a press on the gap's head only asks for the switch.
 */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { CARD, palette } from '@/ui/theme'
import { formatUpdatedAt } from '../resultFormats'
import type { Standings } from '../resultRecords'
import { StateBadge } from '../resultsKit'
import { useColumns } from './columns'
import { type GapMode, StandingLine } from './StandingLine'

interface StandingsBoardProps {
  board: Standings
  gapMode: GapMode
  onSwitchGap: () => void
}

/** What fills a screen is drawn at once, the rest a little later, piece by piece. */
const FIRST_LINES = 24
const MORE_LINES = 30

/**
 * Each step waits for the one before: a board of 100 rows goes through 24, 54, 84 and 114, then
 * stops. The count may exceed the total, which slice tolerates, and it doesn't fall when the total
 * does.
 */
function useGrowingCount(total: number): number {
  const [count, setCount] = useState(FIRST_LINES)
  useEffect(() => {
    if (count >= total) return
    const timer = setTimeout(() => setCount(count + MORE_LINES), 16)
    // Clears the pending step when the board unmounts or the total changes, so no two timers run
    // side by side.
    return () => clearTimeout(timer)
  }, [count, total])
  return count
}

/** The table of one group, drawn piece by piece. */
export function StandingsBoard({ board, gapMode, onSwitchGap }: StandingsBoardProps) {
  const { rows, published, preliminary, groupName } = board
  const count = useGrowingCount(rows.length)
  const columns = useColumns()
  // One row with standard scoring is enough to turn the gap column into deviations for the whole
  // board, and the switch gives way to a plain head.
  const byDeviation = rows.some((row) => row.result.scoringMode === 'standard')
  // Both filters keep the order in which the rows came; nothing is sorted here.
  const ranked = rows.filter((row) => row.rank !== null)
  const unranked = rows.filter((row) => row.rank === null)
  const updated = formatUpdatedAt(board.updatedAt)
  // Called once for each list. The indexes start at 0 in both, which is fine because keys need to
  // be unique only within one parent.
  const lines = (some: typeof rows) =>
    some.map((row, index) => (
      // Two crews may share a name and have no number; their order is the board's.
      // biome-ignore lint/suspicious/noArrayIndexKey: lines are never moved by themselves
      <StandingLine key={index} row={row} columns={columns} gapMode={gapMode} byDeviation={byDeviation} />
    ))

  // The unranked lines wait until the ranked ones are all there, so that their heading doesn't get
  // pushed down by later portions; then they are drawn in one go.
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Text role="heading" aria-level={2} numberOfLines={2} style={styles.title}>
          {groupName}
        </Text>
        <StateBadge state={published ? 'published' : 'unpublished'} preliminary={preliminary} />
      </View>
      {published ? (
        <>
          <View style={styles.columnHeads}>
            <Text style={[columns.rank, styles.columnHead, styles.centred]}>名次</Text>
            <Text style={[columns.name, styles.columnHead]}>{columns.isStacked ? '参与者 · 最终成绩' : '参与者'}</Text>
            {columns.isStacked ? null : <Text style={[columns.value, styles.columnHead, styles.right]}>最终成绩</Text>}
            {byDeviation ? (
              <Text style={[columns.gap, styles.columnHead, styles.right]}>偏差</Text>
            ) : (
              <Pressable role="button" hitSlop={8} onPress={onSwitchGap} style={[columns.gap, styles.switch]}>
                <Text style={[styles.columnHead, styles.switchLabel]}>
                  {gapMode === 'previous' ? '与前一名 ⇅' : '与第一名 ⇅'}
                </Text>
              </Pressable>
            )}
          </View>
          <View role="list">{lines(ranked.slice(0, count))}</View>
          {unranked.length > 0 && count >= ranked.length ? (
            <>
              <Text role="heading" aria-level={3} style={styles.unranked}>
                未完赛
              </Text>
              <View role="list">{lines(unranked)}</View>
            </>
          ) : null}
          {updated ? <Text style={styles.note}>{updated}</Text> : null}
        </>
      ) : (
        <Text style={styles.note}>成绩计算和核对完成后，由组织者发布。</Text>
      )}
    </View>
  )
}

/**
 * The column heads have a left padding of 13 because a line has a border of 3 and a padding of 10;
 * change one and the other has to follow.
 */
const styles = StyleSheet.create({
  card: { overflow: 'hidden', borderRadius: 20, ...CARD },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10, padding: 14 },
  title: { flex: 1, fontSize: 16, lineHeight: 22, fontWeight: '700', color: palette.text },
  columnHeads: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingLeft: 13,
    paddingRight: 10,
    borderTopWidth: 1,
    borderBottomWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  columnHead: { fontSize: 11, lineHeight: 16, fontWeight: '600', color: palette.textMuted },
  centred: { textAlign: 'center' },
  right: { textAlign: 'right' },
  switch: { minHeight: 44, justifyContent: 'center' },
  switchLabel: { textAlign: 'right', color: palette.accentText },
  unranked: {
    paddingHorizontal: 14,
    paddingTop: 16,
    paddingBottom: 6,
    fontSize: 12,
    lineHeight: 17,
    fontWeight: '700',
    color: palette.textMuted,
  },
  note: {
    paddingHorizontal: 14,
    paddingTop: 4,
    paddingBottom: 14,
    fontSize: 12,
    lineHeight: 18,
    color: palette.textMuted,
  },
})
