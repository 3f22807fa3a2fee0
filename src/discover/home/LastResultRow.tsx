/*
 * Shows one published result as a pressable row: its label and time on the left, the rank and
 * group on the right. The props alone decide what is drawn, and the press goes back to the caller.
 * The same time and rank are also joined into one sentence for spokenContent, so the seen and the
 * spoken wording come from shared values.
 */
import { useId } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formatHeadline } from '@/results/resultFormats'
import type { EventLastResult } from '@/results/resultsHeadline'
import { DISPLAY_NUMBER } from '@/ui/covers'
import { Glyph } from '@/ui/Glyph'
import { palette, SmallTag } from '@/ui/screenKit'
import { spokenContent } from '@/ui/spokenContent'
import { Tappable } from '@/ui/Tappable'

interface LastResultRowProps {
  result: EventLastResult
  /** The user hasn't looked at it yet. */
  isNew: boolean
  onPress: () => void
}

export function LastResultRow({ result, isNew, onPress }: LastResultRowProps) {
  const { label, stageId, preliminary, value, rank } = result
  // Both ids go to spokenContent and onto the two views that hold the time and the rank, so they
  // must stay paired. useId keeps them distinct when several rows are on screen.
  const [valueId, rankId] = [useId(), useId()]
  // Once the board is out, a driver who didn't finish gets no rank any more.
  const withoutRank = rank?.boardPublished ? '无名次' : '名次待发布'
  // A missing or zero rank falls back to the words above. Rank 3 of 12 is spoken as 第 3 名 and
  // drawn as "3 / 12"; with a rankedCount of null or 0 only "3" is drawn. Without any rank record
  // boardPublished is undefined, so the row says 名次待发布.
  const place = rank?.rank ? `第 ${rank.rank} 名` : withoutRank
  return (
    <Tappable
      aria-label={`${label} 成绩，点开看详情`}
      {...spokenContent(`${formatHeadline(value)}，${place}`, valueId, rankId)}
      onPress={onPress}
      style={styles.row}
    >
      {isNew ? <View role="img" aria-label="新成绩" style={styles.dot} /> : null}
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.label}>
          {stageId === null ? label : `上一段 ${label}`}
        </Text>
        <View id={valueId} style={styles.value}>
          <SmallTag tone={preliminary ? 'warning' : 'success'} label={preliminary ? '初步' : '正式'} />
          <Text style={styles.time}>{formatHeadline(value)}</Text>
        </View>
      </View>
      <View id={rankId} style={styles.rank}>
        {rank?.rank ? (
          <Text style={styles.place}>
            {rank.rank}
            {(rank.rankedCount ?? 0) > 0 ? <Text style={styles.of}> / {rank.rankedCount}</Text> : null}
          </Text>
        ) : (
          <Text style={styles.label}>{withoutRank}</Text>
        )}
        {rank?.groupName ? (
          <Text numberOfLines={1} style={styles.label}>
            {rank.groupName}
          </Text>
        ) : null}
      </View>
      <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
    </Tappable>
  )
}

/**
 * minWidth: 0 lets a long label be cut short instead of pushing the rank out, and the rank column
 * itself takes at most 40% of the row.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    borderRadius: 14,
    backgroundColor: palette.surfaceRaised,
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: palette.accent },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  label: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  value: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', gap: 6 },
  time: { ...DISPLAY_NUMBER, fontSize: 18, lineHeight: 24, color: palette.text },
  rank: { maxWidth: '40%', alignItems: 'flex-end' },
  place: { ...DISPLAY_NUMBER, fontSize: 24, lineHeight: 30, color: palette.text },
  of: { fontSize: 13, color: palette.textMuted },
})
