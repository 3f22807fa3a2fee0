/*
 * Lays out a user's results of one event: the total in a panel, the stages in a second one, and
 * the time of the last update below. It loads nothing itself and draws from one MyResults record,
 * with the texts coming from the shared formatters. What is shown depends on the publish state
 * first and on the presence of a result second, as either can be there without the other. Opening
 * a stage is left to the caller through onOpenStage.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Glyph } from '@/ui/Glyph'
import { Panel, palette } from '@/ui/screenKit'
import { Tappable } from '@/ui/Tappable'
import { Figures, Outcome, RankChip } from '../figures'
import {
  formatHeadline,
  formatPenalty,
  formatResultTime,
  formatStageCode,
  formatUpdatedAt,
  sortStagesForDisplay,
} from '../resultFormats'
import type { MyResults, MyStageResult } from '../resultRecords'
import { MONO, StateBadge } from '../resultsKit'
import { useColumns } from '../standings/columns'

interface EventPersonalResultsProps {
  results: MyResults
  /**
   * Called with the id of a stage that is published and has a result; other rows are disabled.
   */
  onOpenStage: (stageId: string) => void
}

export function EventPersonalResults({ results, onOpenStage }: EventPersonalResultsProps) {
  // Null when the server sent no date that can be read, and then the line is left out.
  const updated = formatUpdatedAt(results.updatedAt)
  return (
    <>
      <EventTotal results={results} />
      <Panel title="赛段成绩">
        {results.stages.length === 0 ? <Text style={styles.muted}>暂无赛段成绩</Text> : null}
        <View>
          {sortStagesForDisplay(results.stages).map((stage) => (
            <StageRow key={stage.stageId} stage={stage} onOpen={() => onOpenStage(stage.stageId)} />
          ))}
        </View>
      </Panel>
      {updated ? <Text style={styles.muted}>{updated}</Text> : null}
    </>
  )
}

/**
 * The figures need both a published state and a total. When either is missing a sentence takes
 * their place: an unpublished event is told to wait for the organiser, and the other cases, a
 * published event without a total among them, read that results will appear here. A penalty is
 * tinted when it is above 0; time given back, which is negative, keeps the normal colour.
 */
function EventTotal({ results }: { results: MyResults }) {
  const { eventState, eventResult: total, eventGroupRanks, groups, stages } = results
  // Counted over all the stages in the record, whatever their results: three published out of five
  // read "3 / 5".
  const published = stages.filter((stage) => stage.state === 'published').length
  return (
    <Panel
      title="活动总成绩"
      headerAction={<StateBadge state={eventState} preliminary={total?.preliminary ?? false} />}
    >
      {eventState === 'published' && total ? (
        <>
          <Outcome result={total} />
          <View style={styles.ranks}>
            {eventGroupRanks.map((rank) => (
              <RankChip key={rank.groupId} rank={rank} />
            ))}
            {groups.length === 0 ? <Text style={styles.muted}>你尚未分入组别，暂无组内排名</Text> : null}
          </View>
          <Figures
            figures={[
              { label: '实际用时', value: formatResultTime(total.elapsedMs) },
              {
                label: '罚时',
                value: formatPenalty(total.penaltyMs),
                tone: total.penaltyMs > 0 ? 'warn' : undefined,
              },
              { label: '已发布赛段', value: `${published} / ${stages.length}` },
            ]}
          />
        </>
      ) : (
        <Text style={styles.muted}>
          {eventState === 'unpublished' ? '成绩计算和核对完成后，由组织者发布。' : '参加的赛段成绩汇总后会出现在这里。'}
        </Text>
      )}
    </Panel>
  )
}

/**
 * One row for a stage, which can be pressed or not depending on value. A stage without one may
 * show the server's locked message where the time would stand.
 */
function StageRow({ stage, onOpen }: { stage: MyStageResult; onOpen: () => void }) {
  const { result, state, lockedMessage } = stage
  // The one switch for the row: button role, press, highlighted code, time and chevron all hang on
  // it. A result that arrives before its stage is published is held back here, and a published
  // stage without a result stays closed as well.
  const value = state === 'published' ? result : null
  // In the stacked layout the badge moves below the texts; otherwise it stands beside them. It is
  // built once and placed in one of the two spots.
  const { isStacked } = useColumns()
  // Reads result and not value, so the flag is passed on whatever the state is.
  const badge = <StateBadge state={state} preliminary={result?.preliminary ?? false} />
  return (
    <Tappable role={value ? 'button' : undefined} disabled={!value} onPress={onOpen} style={styles.stage}>
      <View style={[styles.code, value && styles.openCode]}>
        <Text numberOfLines={1} style={[styles.codeLabel, value && styles.openCodeLabel]}>
          {formatStageCode(stage)}
        </Text>
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {stage.stageName}
        </Text>
        {value ? <Text style={styles.time}>{formatHeadline(value)}</Text> : null}
        {!value && lockedMessage ? (
          <Text numberOfLines={2} style={styles.locked}>
            {lockedMessage}
          </Text>
        ) : null}
        {isStacked ? <View style={styles.below}>{badge}</View> : null}
      </View>
      {isStacked ? null : badge}
      {value ? <Glyph name="chevron-forward" size={16} color={palette.textMuted} /> : <View style={styles.noChevron} />}
    </Tappable>
  )
}

/**
 * noChevron is as wide as the chevron glyph, 16, so that badges line up between rows that open and
 * rows that don't. In texts, minWidth 0 lets long names shrink and be cut instead of pushing the
 * badge out.
 */
const styles = StyleSheet.create({
  ranks: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  muted: { fontSize: 13, lineHeight: 20, color: palette.textMuted },
  stage: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: palette.hairlineSoft,
  },
  code: {
    minWidth: 44,
    maxWidth: 72,
    alignItems: 'center',
    paddingHorizontal: 6,
    paddingVertical: 4,
    borderRadius: 8,
    backgroundColor: palette.surfaceRaised,
  },
  openCode: { backgroundColor: palette.accentSoft },
  codeLabel: { fontSize: 12, lineHeight: 17, fontWeight: '800', color: palette.textMuted },
  openCodeLabel: { color: palette.accentText },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  name: { fontSize: 14, lineHeight: 20, fontWeight: '600', color: palette.text },
  time: { ...MONO, fontSize: 13, lineHeight: 18, color: palette.textSoft },
  locked: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
  below: { flexDirection: 'row', paddingTop: 4 },
  noChevron: { width: 16 },
})
