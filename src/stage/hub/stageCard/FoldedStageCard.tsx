/*
 * Draws a stage that needs no attention as a single line: an icon, the name and a short text on
 * how it ended. The reason for folding picks the look and the facts in that text. The ingestion
 * store adds whether data of a finished drive still waits on the phone. Pressing the line unfolds
 * the card, and a completed stage has a second button for its result.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { listUnsentTracks } from '@/capture/parked/unsentTracks'
import { plannedStartOf } from '@/events/plannedStart'
import { formatStartDate } from '@/events/startSchedule'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { CARD, palette } from '@/ui/theme'
import type { FoldReason } from '../myStageStatus'
import { clockOf, completionText } from './cardTimes'
import type { StageCardProps } from './stageCardProps'

/**
 * Typed as a record over FoldReason, so a new reason doesn't compile until it has a look here.
 */
const LOOKS: Record<FoldReason, { icon: GlyphName; color: string; edge: string; label: string }> = {
  completed: { icon: 'checkmark-circle', color: palette.successText, edge: palette.success, label: '已完成' },
  ended: { icon: 'flag-outline', color: palette.textMuted, edge: palette.borderStrong, label: '赛段已结束' },
  cancelled: {
    icon: 'close-circle-outline',
    color: palette.textMuted,
    edge: palette.borderStrong,
    label: '赛段已取消',
  },
}

/**
 * Joins the parts with dots. A completed stage tells of the user's run, while one that ended or
 * was cancelled without a run tells when its start was planned.
 */
function metaOf({ task, myStatus }: StageCardProps, reason: FoldReason, isUnsent: boolean): string {
  const parts = [LOOKS[reason].label]
  if (reason === 'completed') {
    parts.push(completionText(myStatus))
    // Only a completed stage gets this mark; for the other two reasons `isUnsent` has no effect on
    // the text.
    if (isUnsent) parts.push('数据待补传')
  } else if (task.schedule.startMode !== 'rolling_window') {
    // Skipped for a rolling window, so such a stage shows its label alone.
    const planned = plannedStartOf(task).plannedStartTime
    const date = formatStartDate(planned)
    // Without a date the whole part is left out, so no lone clock time or stray dot appears.
    if (date) parts.push(`${date} ${clockOf(planned)} 发车`)
  }
  return parts.join(' · ')
}

/** Whether a finished drive of the stage still has data to send, whatever is driven by now. */
const useIsUnsent = (stageId: string) =>
  useIngestionStore(
    ({ pendingJourneyCount }) =>
      pendingJourneyCount > 0 &&
      listUnsentTracks().some((track) => track.stageId === stageId && track.owesFinish && !track.isRefused),
  )

/** A stage that needs no more attention. */
export function FoldedStageCard(props: StageCardProps & { reason: FoldReason; onExpand: () => void }) {
  const { task, reason, onExpand, onViewResult } = props
  const { icon, color, edge } = LOOKS[reason]
  // The cheap test of the pending count comes first, so the unsent tracks are listed only when
  // something waits. A track counts if it belongs to this stage, still owes its finish and wasn't
  // refused. The hook yields a boolean, so the card renders again only when the answer changes.
  const isUnsent = useIsUnsent(task.stage.id)
  // The two buttons are neighbours and not nested, so a press on the result doesn't also unfold
  // the card.
  return (
    <View style={styles.card}>
      <View style={[styles.edge, { backgroundColor: edge }]} />
      <Tappable accessibilityHint="展开赛段详情" onPress={onExpand} style={styles.row}>
        <Glyph name={icon} size={22} color={color} />
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {task.stage.stageName}
          </Text>
          <Text style={styles.meta}>{metaOf(props, reason, isUnsent)}</Text>
        </View>
        <Glyph name="chevron-down" size={18} color={palette.textMuted} />
      </Tappable>
      {reason === 'completed' ? (
        <Tappable onPress={onViewResult} style={styles.result}>
          <Text style={styles.resultLabel}>成绩</Text>
          <Glyph name="chevron-forward" size={14} color={palette.accentText} />
        </Tappable>
      ) : null}
    </View>
  )
}

/**
 * The row stretches its children, which gives the coloured edge the full height, and the hidden
 * overflow cuts it to the rounded corners.
 */
const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'stretch', overflow: 'hidden', borderRadius: 16, ...CARD },
  edge: { width: 4 },
  row: { flex: 1, minWidth: 0, minHeight: 60, flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12 },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  meta: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
  result: {
    minWidth: 64,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderLeftWidth: 1,
    borderLeftColor: palette.border,
  },
  resultLabel: { fontSize: 13, fontWeight: '700', color: palette.accentText },
})
