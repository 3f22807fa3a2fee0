/*
 * Draws the numbers of a result in three forms: a large headline, a row of labelled figures and a
 * chip for the place in a group. Outcome and RankChip format the records they are given, while
 * Figures takes finished texts and merely arranges them. Warning colours mark a status other than
 * normal, and figures whose caller asks for a tone.
 */
import { Fragment } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { FittedText } from '@/ui/FittedText'
import { palette } from '@/ui/theme'
import { formatGroupRank, formatHeadline } from './resultFormats'
import type { GroupRank, ResultValue } from './resultRecords'
import { MONO } from './resultsKit'

export interface Figure {
  /**
   * Also the React key, so two figures in one row must not share a label.
   */
  label: string
  value: string
  /**
   * Each tone is the name of an entry in styles below and is looked up by it. A new tone needs a
   * style of the same name.
   */
  tone?: 'warn' | 'good'
}

/** The largest text of its page. */
export const Outcome = ({ result }: { result: ResultValue }) => (
  <>
    <FittedText style={[styles.outcome, result.resultStatus !== 'normal' && styles.warn]}>
      {formatHeadline(result)}
    </FittedText>
    {result.statusReason ? <Text style={styles.reason}>{result.statusReason}</Text> : null}
  </>
)

/** A few numbers side by side, each below its name. */
export const Figures = ({ figures }: { figures: Figure[] }) => (
  <View style={styles.figures}>
    {figures.map(({ label, value, tone }, index) => (
      <Fragment key={label}>
        {index > 0 ? <View style={styles.divider} /> : null}
        <View style={styles.figure}>
          <FittedText style={styles.label}>{label}</FittedText>
          <FittedText style={[styles.value, tone && styles[tone]]}>{value}</FittedText>
        </View>
      </Fragment>
    ))}
  </View>
)

/**
 * Compares with null instead of testing for truth, so a rank of 0 is coloured as a place. Without
 * a rank the chip stays grey, and its text says whether the board is out.
 */
export const RankChip = ({ rank }: { rank: GroupRank }) => (
  <View style={[styles.chip, rank.rank !== null && styles.ranked]}>
    <Text style={[styles.chipLabel, rank.rank !== null && styles.rankedLabel]}>{formatGroupRank(rank)}</Text>
  </View>
)

const styles = StyleSheet.create({
  outcome: { ...MONO, fontSize: 40, lineHeight: 48, fontWeight: '800', color: palette.text },
  reason: { fontSize: 13, lineHeight: 19, color: palette.warningText },
  figures: { flexDirection: 'row', alignItems: 'stretch', gap: 10 },
  divider: { width: 1, backgroundColor: palette.border },
  figure: { flex: 1, minWidth: 0, gap: 2 },
  label: { fontSize: 11, lineHeight: 16, color: palette.textMuted },
  value: { ...MONO, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  warn: { color: palette.warningText },
  good: { color: palette.successText },
  chip: {
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: 8,
    backgroundColor: palette.surfaceRaised,
  },
  ranked: { backgroundColor: palette.accentSoft },
  chipLabel: { fontSize: 12, lineHeight: 17, fontWeight: '600', color: palette.textMuted },
  rankedLabel: { color: palette.accentText },
})
