/*
 * Shows a finished stage whose result is not out yet, either as a full card or as a one-line
 * strip. Both take the same pending record and a now passed in by the caller, so neither reads the
 * clock and the "finished ago" text changes when the caller renders again. The card puts the event
 * name over a cover picture and explains the wait. The strip leaves out cover, event name and
 * explanation, because it sits above another card.
 */
import { StyleSheet, Text, View } from 'react-native'
import { CoverHeader, DISPLAY_NUMBER } from '@/ui/covers'
import { Glyph } from '@/ui/Glyph'
import { CARD, palette } from '@/ui/theme'
import { formatStageCode } from '../resultFormats'
import { describeFinishedAgo, type ResultsHeadline } from '../resultsHeadline'
import { COVER, cardStyles } from './cardStyles'

interface PendingProps {
  pending: NonNullable<ResultsHeadline['pending']>
  now: number
}

/**
 * A fixed colour instead of a palette one: the tag that uses it has a fixed, nearly black backdrop
 * over the cover, whatever the theme.
 */
const AMBER = '#F2B544'

/** The stage that waits for its result, while none is published. */
export function PendingCard({ pending, now, cover }: PendingProps & { cover: string | null }) {
  const { stage, eventName, finishedAt, lockedMessage } = pending
  // A lockedMessage changes three texts together: this one, the tag on the cover and the body,
  // which then shows the message itself. Keep the three in step when adding a case.
  const state = lockedMessage ? '成绩已出，还没到公开时间' : '已跑完'
  return (
    <View style={cardStyles.card}>
      <CoverHeader {...COVER} coverImageUrl={cover}>
        <View style={styles.tag}>
          <Glyph name="hourglass-outline" size={12} color={AMBER} />
          <Text style={styles.tagLabel}>{lockedMessage ? '未到公开时间' : '等待公布'}</Text>
        </View>
        <Text numberOfLines={1} style={cardStyles.eventName}>
          {eventName}
        </Text>
      </CoverHeader>
      <View style={styles.row}>
        <Text style={styles.code}>{formatStageCode(stage)}</Text>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {stage.stageName}
          </Text>
          <Text style={styles.muted}>{[state, describeFinishedAgo(finishedAt, now)].filter(Boolean).join(' · ')}</Text>
        </View>
      </View>
      <Text style={styles.body}>{lockedMessage ?? '组织方核对完轨迹和判罚后公布，名次会出现在这里。下拉刷新。'}</Text>
    </View>
  )
}

/** The waiting stage as one line, above an older result. */
export function PendingStrip({ pending: { stage, finishedAt }, now }: PendingProps) {
  // The strip already says 已跑完, so the leading words are cut from the text. When there is no text,
  // ago stays undefined and its place is left out.
  const ago = describeFinishedAgo(finishedAt, now)?.replace('跑完 ', '')
  return (
    <View style={styles.strip}>
      <Glyph name="hourglass-outline" size={15} color={palette.warningText} />
      <Text numberOfLines={1} style={styles.stripText}>
        {`${formatStageCode(stage)} ${stage.stageName} 已跑完 · 等待公布`}
      </Text>
      {ago ? <Text style={styles.muted}>{ago}</Text> : null}
    </View>
  )
}

/**
 * In strip, CARD is spread last, so a key that it shares with the lines before it takes the value
 * from CARD.
 */
const styles = StyleSheet.create({
  tag: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 999,
    backgroundColor: 'rgba(11, 11, 11, 0.62)',
  },
  tagLabel: { fontSize: 12, lineHeight: 17, fontWeight: '700', color: AMBER },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  code: { ...DISPLAY_NUMBER, fontSize: 36, lineHeight: 44, color: palette.warningText },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  name: { fontSize: 16, lineHeight: 22, fontWeight: '700', color: palette.text },
  muted: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  body: { fontSize: 13, lineHeight: 20, color: palette.textSoft },
  strip: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    borderRadius: 14,
    ...CARD,
  },
  stripText: { flex: 1, minWidth: 0, fontSize: 13, lineHeight: 19, color: palette.text },
})
