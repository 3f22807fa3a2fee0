/*
 * Draws the card for the latest result: cover and event name on top, then the rank beside the
 * stage and its time, and a button that opens the result. One `latest` record feeds it all and may
 * belong to a stage or, when `stage` is null, to the whole event. Whether the value is unranked is
 * asked first throughout: it takes the place of the rank, hides the time and changes the last
 * line.
 */
import { StyleSheet, Text, View } from 'react-native'
import { CoverHeader, DISPLAY_NUMBER } from '@/ui/covers'
import { FittedText } from '@/ui/FittedText'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'
import {
  formatGap,
  formatHeadline,
  formatPenalty,
  formatResultTime,
  formatStageCode,
  isUnranked,
} from '../resultFormats'
import type { ResultsHeadline } from '../resultsHeadline'
import { StateBadge } from '../resultsKit'
import { COVER, cardStyles } from './cardStyles'

/**
 * Without the null that the headline has when there is no latest result, so whoever draws the card
 * checks for that first.
 */
type Latest = NonNullable<ResultsHeadline['latest']>

interface LatestCardProps {
  latest: Latest
  cover: string | null
  /**
   * Takes no argument: the owner must know itself whether a stage or the whole event is to be
   * opened.
   */
  onOpen: () => void
}

/** The newest published result. */
export function HeadlineCard({ latest, cover, onOpen }: LatestCardProps) {
  const { stage, value, rank, preliminary, eventName } = latest
  // An unranked value gets the left block even without a rank record, because its headline stands
  // there; with neither, the block is left out and the result takes the full width.
  const unranked = isUnranked(value)
  return (
    <View style={cardStyles.card}>
      <CoverHeader {...COVER} coverImageUrl={cover}>
        <StateBadgeOnCover preliminary={preliminary} />
        <Text numberOfLines={1} style={cardStyles.eventName}>
          <Text style={cardStyles.eyebrow}>最新公布 · </Text>
          {eventName}
        </Text>
      </CoverHeader>
      <View style={styles.row}>
        {rank || unranked ? (
          <View style={styles.rankBlock}>
            <Text numberOfLines={1} style={styles.small}>
              {rank?.groupName || '名次'}
            </Text>
            <Rank latest={latest} />
          </View>
        ) : null}
        <View style={styles.resultBlock}>
          <Text numberOfLines={2} style={styles.stage}>
            {stage ? <Text style={styles.code}>{`${formatStageCode(stage)} `}</Text> : null}
            {stage ? stage.stageName : '活动总成绩'}
          </Text>
          {unranked ? null : <FittedText style={styles.time}>{formatResultTime(value.finalResultMs)}</FittedText>}
          <Text style={styles.small}>{footOf(latest)}</Text>
        </View>
      </View>
      <Tappable onPress={onOpen} style={styles.button}>
        <Text style={styles.buttonLabel}>{stage ? '看个人成绩与组别排名' : '看活动总成绩'}</Text>
        <Glyph name="chevron-forward" size={16} color={palette.accentText} />
      </Tappable>
    </View>
  )
}

/** On a plain ground, so that it reads over any picture. */
const StateBadgeOnCover = ({ preliminary }: { preliminary: boolean }) => (
  <View style={styles.badgeGround}>
    <StateBadge state="published" preliminary={preliminary} />
  </View>
)

/**
 * For a rank of 3 among 25 this gives "3 / 25"; a count that is missing or zero is left out, with
 * its slash.
 */
function Rank({ latest: { value, rank } }: { latest: Latest }) {
  // Comes before the rank, so that a value without a standing never shows a number, even if the
  // record holds one.
  if (isUnranked(value)) return <Text style={[styles.rank, styles.unranked]}>{formatHeadline(value)}</Text>
  // The card draws this for a ranked value only when there is a rank record, so the words stand
  // for a record whose rank is still null.
  if (!rank || rank.rank === null) return <Text style={styles.noRank}>名次待发布</Text>
  return (
    <Text style={styles.rank}>
      {rank.rank}
      {rank.rankedCount ? <Text style={styles.count}>{` / ${rank.rankedCount}`}</Text> : null}
    </Text>
  )
}

/**
 * One line, by the first case that fits. Fourth place with a gap and a penalty shows only the gap;
 * the penalty appears when neither first place nor a gap has taken the line.
 */
function footOf({ value, rank }: Latest): string {
  if (isUnranked(value)) return value.statusReason ?? '没有名次'
  // Before the gap, so that the first in the group is not told of a distance to themselves.
  if (rank?.rank === 1) return '组内第一'
  if (rank && rank.gapMs !== null) return `与第一名相差 ${formatGap(rank.gapMs)}`
  // A blank, so that the line keeps its height.
  return value.penaltyMs === 0 ? ' ' : `含罚时 ${formatPenalty(value.penaltyMs)}`
}

/**
 * `noRank` has the line height of `rank`, 48, so the block keeps its height when words replace the
 * number. The 46% limit leaves the larger part of the row to the stage and its time.
 */
const styles = StyleSheet.create({
  badgeGround: { alignSelf: 'flex-start', borderRadius: 999, backgroundColor: palette.surface },
  row: { flexDirection: 'row', gap: 16 },
  rankBlock: { maxWidth: '46%', gap: 2 },
  small: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  rank: { ...DISPLAY_NUMBER, fontSize: 40, lineHeight: 48, color: palette.accent },
  unranked: { color: palette.warningText },
  noRank: { fontSize: 16, lineHeight: 48, fontWeight: '700', color: palette.textSoft },
  count: { fontSize: 16, color: palette.textMuted },
  resultBlock: { flex: 1, minWidth: 0, gap: 2 },
  stage: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
  code: { ...DISPLAY_NUMBER, color: palette.accentText },
  time: { ...DISPLAY_NUMBER, fontSize: 22, lineHeight: 30, color: palette.text },
  button: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    borderRadius: 14,
    backgroundColor: palette.accentSoft,
  },
  buttonLabel: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.accentText },
})
