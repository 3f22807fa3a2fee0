/*
 * Draws one line of a standings board: rank, name with number, final value and gap. The gap's text
 * is chosen from the row's status, the board's way of scoring and the gap mode; the same texts are
 * joined into one spoken label. The columns come from the board, and decide whether the figures
 * stand beside the name or below it.
 */
import { memo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { palette } from '@/ui/theme'
import { formatDeviation, formatGap, formatHeadline } from '../resultFormats'
import type { StandingRow } from '../resultRecords'
import { MONO } from '../resultsKit'
import type { Columns } from './columns'

export type GapMode = 'previous' | 'leader'

interface StandingLineProps {
  row: StandingRow
  columns: Columns
  gapMode: GapMode
  /** The board goes by the deviation from the standard time. */
  byDeviation: boolean
}

/**
 * Looked up by rank and not by position, so crews that share a rank share its colour.
 */
const PODIUM = new Map([
  [1, '#E7B84C'],
  [2, '#C8CCD2'],
  [3, '#C98A55'],
])

/**
 * The order of the cases matters. Without a rank or a normal status there is no gap to tell, so
 * the reason stands in its place, or nothing. Next comes the deviation, which makes gapMode
 * irrelevant, and only then one of the two gaps.
 */
function gapText({ row, gapMode, byDeviation }: StandingLineProps): string {
  const { rank, result, gapToPreviousMs, gapToLeaderMs } = row
  if (rank === null || result.resultStatus !== 'normal') return result.statusReason ?? ''
  if (byDeviation) return formatDeviation(result.deviationMs)
  return formatGap(gapMode === 'previous' ? gapToPreviousMs : gapToLeaderMs)
}

/** One crew on a board. Kept light: a board has hundreds. */
export const StandingLine = memo(function StandingLine(props: StandingLineProps) {
  // memo compares props shallowly, so the board has to pass the same columns object while nothing
  // changes; useColumns memoises it for that.
  const { row, columns } = props
  const { rank, isMe, displayName, bibNo } = row
  const podium = rank === null ? undefined : PODIUM.get(rank)
  const value = formatHeadline(row.result)
  const gap = gapText(props)
  // Parts that are false, null or empty are filtered out before joining, and a gap that is only a
  // dash isn't read aloud.
  const spoken = [
    isMe && '我',
    rank === null ? '没有名次' : `第 ${rank} 名`,
    displayName,
    bibNo && `${bibNo} 号`,
    value,
    gap !== '—' && gap,
  ]
  // Built once and placed in one of two spots, depending on columns.isStacked.
  const figures = (
    <>
      <Text numberOfLines={1} style={[columns.value, styles.value]}>
        {value}
      </Text>
      <Text numberOfLines={2} style={[columns.gap, styles.gap]}>
        {gap}
      </Text>
    </>
  )
  return (
    <View
      accessible
      role="listitem"
      aria-label={spoken.filter(Boolean).join('，')}
      style={[styles.line, isMe && styles.mine]}
    >
      <View style={[columns.rank, podium ? [styles.medal, { backgroundColor: podium }] : null]}>
        <Text style={[styles.rank, podium && styles.onMedal]}>{rank ?? '—'}</Text>
      </View>
      <View style={columns.name}>
        <Text numberOfLines={1} style={[styles.name, isMe && styles.myName]}>
          {displayName}
        </Text>
        {bibNo ? <Text style={styles.bib}>#{bibNo}</Text> : null}
        {columns.isStacked ? <View style={styles.below}>{figures}</View> : null}
      </View>
      {columns.isStacked ? null : figures}
    </View>
  )
})

/**
 * Each line has a left border 3 wide, transparent unless it is the user's own, so marking a line
 * doesn't shift its columns.
 */
const styles = StyleSheet.create({
  line: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderLeftWidth: 3,
    borderLeftColor: 'transparent',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.hairline,
  },
  mine: { borderLeftColor: palette.accent, backgroundColor: palette.accentSoft },
  medal: { paddingVertical: 2, borderRadius: 16 },
  below: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: 10 },
  rank: { ...MONO, textAlign: 'center', fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.text },
  onMedal: { color: '#1A1714' },
  name: { fontSize: 14, lineHeight: 19, fontWeight: '600', color: palette.text },
  myName: { color: palette.accentText },
  bib: { ...MONO, fontSize: 11, lineHeight: 15, color: palette.textMuted },
  value: { ...MONO, textAlign: 'right', fontSize: 13, lineHeight: 18, fontWeight: '600', color: palette.text },
  gap: { ...MONO, textAlign: 'right', fontSize: 11, lineHeight: 15, color: palette.textMuted },
})
