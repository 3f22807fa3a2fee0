/*
 * Draws one event of the results archive as a card: a head that opens the event, and below it a
 * row for each stage in display order. Both kinds of tap end in the same `onOpen`, with null from
 * the head and the stage's id from a row. The event and its stages take their rank from their
 * group ranks in the same way, and a stage's state decides both its words and whether it can be
 * opened.
 */
import { StyleSheet, Text, View } from 'react-native'
import { DISPLAY_NUMBER, EventCover } from '@/ui/covers'
import { Glyph } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { CARD, palette } from '@/ui/theme'
import { formatHeadline, formatStageCode, isUnranked, sortStagesForDisplay } from '../resultFormats'
import type { GroupRank, ResultsOverviewEvent, ResultsOverviewStage } from '../resultRecords'
import { describeEventProgress } from '../resultsHeadline'
import { StateBadge } from '../resultsKit'

/**
 * What the card needs from the list around it; it holds no state of its own.
 */
interface ArchiveEventProps {
  event: ResultsOverviewEvent
  cover: string | null
  /** In the list: events without a cover take turns with the built-in pictures. */
  position: number
  /** Null for the event itself. */
  onOpen: (stageId: string | null) => void
}

/**
 * The first group that has a rank counts, not the best one: ranks of null, 5 and 2 give 5. Null
 * when the list is empty or no group has a rank.
 */
const rankOf = (ranks: GroupRank[]): number | null => ranks.find(({ rank }) => rank !== null)?.rank ?? null

export function ArchiveEvent({ event, cover, position, onOpen }: ArchiveEventProps) {
  // Joined to the progress line only when there is one: a rank of 3 adds " · 总第 3".
  const rank = rankOf(event.groupRanks)
  return (
    <View style={styles.card}>
      <Tappable onPress={() => onOpen(null)} style={styles.head}>
        <EventCover coverImageUrl={cover} fallbackIndex={position} style={styles.cover} />
        <View style={styles.texts}>
          <View style={styles.title}>
            <Text numberOfLines={2} style={styles.name}>
              {event.eventName}
            </Text>
            <StateBadge state={event.state} preliminary={event.preliminary} />
          </View>
          <Text style={styles.progress}>{describeEventProgress(event) + (rank === null ? '' : ` · 总第 ${rank}`)}</Text>
        </View>
        <Glyph name="chevron-forward" size={16} color={palette.textMuted} />
      </Tappable>
      {event.stages.length === 0 ? <Text style={styles.none}>暂无赛段成绩</Text> : null}
      {sortStagesForDisplay(event.stages).map((stage) => (
        <StageRow key={stage.stageId} stage={stage} onOpen={() => onOpen(stage.stageId)} />
      ))}
    </View>
  )
}

/**
 * The order matters: the first two states end it before the result or a rank is looked at, and an
 * unranked result comes before any rank. A published stage with ranks null and 4 reads "第 4";
 * without any rank it reads "初步" or "已公布". The locked message only picks between two wordings and
 * is not shown itself.
 */
function outcomeOf({ state, result, groupRanks, preliminary, lockedMessage }: ResultsOverviewStage): string {
  if (state === 'not_participated') return '未参加'
  if (state === 'unpublished') return lockedMessage ? '未到公开时间' : '待公布'
  if (result && isUnranked(result)) return formatHeadline(result)
  const rank = rankOf(groupRanks)
  if (rank !== null) return `第 ${rank}`
  return preliminary ? '初步' : '已公布'
}

function StageRow({ stage, onOpen }: { stage: ResultsOverviewStage; onOpen: () => void }) {
  // Only a published stage opens. The others lose the button role, the press and the chevron
  // together, so that a row never looks or reads as something to tap when it isn't.
  const isOut = stage.state === 'published'
  return (
    <Tappable role={isOut ? 'button' : undefined} disabled={!isOut} onPress={onOpen} style={styles.stage}>
      <Text numberOfLines={1} style={[styles.code, isOut && styles.openCode]}>
        {formatStageCode(stage)}
      </Text>
      <Text numberOfLines={1} style={[styles.stageName, isOut && styles.openName]}>
        {stage.stageName}
      </Text>
      <Text style={isOut ? styles.result : styles.waiting}>{outcomeOf(stage)}</Text>
      {isOut ? <Glyph name="chevron-forward" size={14} color={palette.textMuted} /> : null}
    </Tappable>
  )
}

/**
 * Order within a style counts: `CARD` is spread last and wins over the keys before it, while
 * `DISPLAY_NUMBER` comes first, so that the sizes given here win.
 */
const styles = StyleSheet.create({
  card: { overflow: 'hidden', paddingBottom: 6, borderRadius: 20, ...CARD },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12 },
  cover: { width: 44, height: 44, borderRadius: 10 },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  name: { flex: 1, fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  progress: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  none: { paddingHorizontal: 14, paddingVertical: 10, fontSize: 13, lineHeight: 19, color: palette.textMuted },
  stage: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    marginHorizontal: 14,
    borderTopWidth: 1,
    borderTopColor: palette.hairlineSoft,
  },
  code: { ...DISPLAY_NUMBER, minWidth: 36, maxWidth: 70, fontSize: 14, lineHeight: 20, color: palette.textMuted },
  openCode: { color: palette.accentText },
  stageName: { flex: 1, minWidth: 0, fontSize: 14, lineHeight: 20, color: palette.textMuted },
  openName: { color: palette.text },
  waiting: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  result: { ...DISPLAY_NUMBER, fontSize: 15, lineHeight: 21, color: palette.text },
})
