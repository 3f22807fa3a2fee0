/*
 * Lists the stages of an event as cards, with notices about changed start times and the state of
 * loading above them. For each task the server's progress is merged with the run on this phone
 * into one status, which decides both the card's place in the list and what its start button does.
 * The cards hold no logic for downloads or starts; they call back into the flows made here.
 */
import { router } from 'expo-router'
import { StyleSheet, Text, View } from 'react-native'
import type { StageTask } from '@/events/stageTasks'
import { formatStartSeenFrom } from '@/events/startSchedule'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useExecutionStore } from '@/execution/executionStore'
import { ClockNote } from '@/ui/ClockNote'
import { Glyph } from '@/ui/Glyph'
import { LoadFailed } from '@/ui/loading/LoadFailed'
import type { Loaded } from '@/ui/loading/useLoaded'
import { CardRow, EmptyState, Panel, palette } from '@/ui/screenKit'
import { resolveMyStageStatus, sortFoldedLast, stageFoldReason } from './myStageStatus'
import { StageCard } from './StageCard'
import { openPenalties, useStageFlows } from './useStageFlows'

/**
 * The tasks come from the store and `loaded` from the fetch, so there can be tasks while loading
 * still goes on or after it has failed.
 */
interface StagesTabProps {
  eventId: string | null
  tasks: StageTask[]
  /**
   * The phone's time, not yet corrected by a task's clock offset.
   */
  now: number
  onResume: () => void
  /** How the stages are loading. */
  loaded: Pick<Loaded<unknown>, 'data' | 'error' | 'isLoading' | 'reload'>
}

export function StagesTab({ eventId, tasks, now, onResume, loaded }: StagesTabProps) {
  const flows = useStageFlows()
  const roadbooks = useWorkbenchStore((state) => state.stageRoadbookCache)
  // One id for the whole app, so at most one card shows a download at a time.
  const downloadingStageId = useWorkbenchStore((state) => state.downloadingStageId)
  // Three selectors that each pick a simple value, so that other changes to the run don't render
  // the list again.
  const runStatus = useExecutionStore((state) => state.execution.status)
  const isHandedOver = useExecutionStore((state) => state.execution.isHandedOver)
  const runStageId = useExecutionStore((state) => state.execution.context?.stageId ?? null)

  // The local run is passed for every stage, even when it belongs to another one;
  // resolveMyStageStatus compares the ids and ignores a run that doesn't match.
  const statusOf = ({ stage, myProgress }: StageTask) =>
    resolveMyStageStatus({
      stageId: stage.id,
      progress: myProgress,
      local: { status: runStatus, stageId: runStageId, isHandedOver },
    })
  const isFolded = (task: StageTask) => {
    const { kind, rerunFrom } = statusOf(task)
    return stageFoldReason(task.stage.status, kind, rerunFrom) !== null
  }

  // The waiting panel and the empty state need an empty list, so tasks already in the store stay
  // visible during a reload. An error rules out both, because an empty list after a failure
  // doesn't mean that there are no stages.
  return (
    <>
      {tasks.length > 0 ? <ClockNote by="phone" at={now} /> : null}
      <StartTimeChanges eventId={eventId} />
      {!loaded.data && !loaded.error && tasks.length === 0 ? <Panel title="正在核对发车任务与正式路书…" /> : null}
      <LoadFailed {...loaded} title="赛段任务加载失败" />
      {loaded.data && !loaded.error && tasks.length === 0 ? (
        <EmptyState
          icon="flag-outline"
          title="暂无可执行赛段"
          body="只有已发布发车表中分配给你的赛段，并且已发布正式路书后，才会显示在这里。"
        />
      ) : null}
      {sortFoldedLast(tasks, isFolded).map((task) => {
        const { id: stageId } = task.stage
        const roadbook = roadbooks[stageId] ?? null
        const myStatus = statusOf(task)
        // `cached` means the very version that the task names: a phone with V3 while the task asks
        // for V4 counts as not cached, though `roadbook` is set. A rerun is confirmed before it
        // starts; any other start goes ahead directly. onUpdateRoadbook returns its promise, since
        // the card waits for the failure text.
        return (
          <StageCard
            key={stageId}
            task={task}
            roadbook={roadbook}
            cached={roadbook?.currentVersion.id === task.roadbook.versionId}
            downloading={downloadingStageId === stageId}
            myStatus={myStatus}
            now={now}
            onPreview={() => void flows.previewStage(task)}
            onUpdateRoadbook={() => flows.updateRoadbook(task)}
            onViewPenalties={() => openPenalties(task)}
            onViewResult={() => router.push({ pathname: '/result-stage', params: { eventId: eventId ?? '', stageId } })}
            onResume={onResume}
            onStart={() => (myStatus.kind === 'rerun' ? flows.confirmRerun(task) : void flows.startStage(task))}
          />
        )
      })}
    </>
  )
}

const NO_CHANGES: never[] = []

/**
 * Each notice stays until it is pressed, which removes that one stage's change from the store.
 */
function StartTimeChanges({ eventId }: { eventId: string | null }) {
  const changes = useWorkbenchStore((state) => state.startTimeChanges[eventId ?? ''] ?? NO_CHANGES)
  // Both times go into each call, in swapped order, so that each is written with regard to the
  // other.
  return changes.map(({ stageId, stageLabel, from, to }) => (
    <CardRow
      key={stageId}
      isMarked
      accessibilityHint="点一下收起"
      onPress={() => useWorkbenchStore.getState().dismissStartTimeChange(eventId ?? '', stageId)}
    >
      <Glyph name="time-outline" size={22} color={palette.warningText} />
      <View style={styles.texts}>
        <Text style={styles.title}>{`${stageLabel} 发车时间已调整`}</Text>
        <Text
          style={styles.times}
        >{`${formatStartSeenFrom(to, from)} → ${formatStartSeenFrom(from, to)}，以新时间为准`}</Text>
      </View>
      <Glyph name="close" size={20} color={palette.textMuted} />
    </CardRow>
  ))
}

const styles = StyleSheet.create({
  texts: { flex: 1, gap: 2 },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  times: { fontSize: 14, lineHeight: 20, color: palette.textSoft, fontVariant: ['tabular-nums'] },
})
