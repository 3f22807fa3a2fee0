/*
 * Draws the user's own standing as a bar that floats over the foot of a page, with rank, name,
 * gaps and result. The bar is positioned absolutely and takes no room in the layout, so the page
 * adds OwnStandingSpace at its end to let the last line scroll clear of it.
 */
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { usePageInsets } from '@/ui/screen/insets'
import { READABLE_WIDTH } from '@/ui/screen/readableWidth'
import { palette } from '@/ui/theme'
import { formatGap, formatHeadline } from '../resultFormats'
import type { StandingRow } from '../resultRecords'
import { MONO } from '../resultsKit'

/** Keeps the page's last line free of the bar. */
export const OwnStandingSpace = () => <View style={styles.space} />

/**
 * Rank 1 gets a single line without a gap. For rank 2 the leader is also the crew before, so one
 * gap says it all; rank 5, or no rank, gets both. The lines differ in their wording, so they can
 * serve as keys.
 */
function gapLines({ rank, gapToLeaderMs, gapToPreviousMs }: StandingRow): string[] {
  if (rank === 1) return ['目前第一']
  const toLeader = `距第 1 名 ${formatGap(gapToLeaderMs)}`
  return rank === 2 ? [toLeader] : [toLeader, `距上一名 ${formatGap(gapToPreviousMs)}`]
}

/** The user's own line, over the foot of a page that shows a board: nobody has to look for it among hundreds. */
export function OwnStanding({ row }: { row: StandingRow }) {
  // The bar stands 24 above the page's bottom inset: an inset of 34 puts it at 58.
  const { bottom } = usePageInsets()
  const { rank, bibNo, displayName } = row
  return (
    <View style={[styles.place, { bottom: bottom + 24 }]}>
      <View style={styles.bar}>
        <Text style={styles.rank}>{rank ?? '—'}</Text>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>{`我 · ${bibNo ? `#${bibNo} ` : ''}${displayName}`}</Text>
          {gapLines(row).map((line) => (
            <FittedText key={line} style={styles.gap}>
              {line}
            </FittedText>
          ))}
        </View>
        <Text style={styles.value}>{formatHeadline(row.result)}</Text>
      </View>
    </View>
  )
}

/**
 * With pointerEvents set to none, touches go through the bar to the page beneath it.
 */
const styles = StyleSheet.create({
  space: { height: 72 },
  place: { position: 'absolute', left: 12, right: 12, alignItems: 'center', pointerEvents: 'none' },
  bar: {
    width: '100%',
    maxWidth: READABLE_WIDTH,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.accent,
    backgroundColor: palette.dialog,
    boxShadow: '0 6px 20px rgba(0, 0, 0, 0.22)',
  },
  rank: {
    ...MONO,
    minWidth: 34,
    textAlign: 'center',
    fontSize: 22,
    lineHeight: 28,
    fontWeight: '800',
    color: palette.accent,
  },
  texts: { flex: 1, minWidth: 0 },
  name: { fontSize: 14, lineHeight: 19, fontWeight: '700', color: palette.text },
  gap: { ...MONO, fontSize: 11, lineHeight: 16, color: palette.textMuted },
  value: { ...MONO, fontSize: 15, lineHeight: 20, fontWeight: '700', color: palette.text },
})
