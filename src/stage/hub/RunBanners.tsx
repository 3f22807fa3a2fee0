/*
 * Turns the state of the phone's run into up to three banners: what was refused, what has ended
 * but still waits to be sent, and the stage that awaits its start or is driven. useRunningTask
 * finds the task for the last of these. RunBanners takes it, chooses the banners by the status in
 * the execution store and hands the callbacks down. The inner banners read their own counts from
 * the stores, so a growing queue renders just them.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { whyCalledOff } from '@/events/mayStart'
import type { StageTask } from '@/events/stageTasks'
import { taskFromRoadbook } from '@/events/workbench/rebuiltWorkbench'
import { useStagePlan } from '@/events/workbench/stagePlan'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { awaitsStart, type ExecutionStatus, isExecutionActive, shouldKeepCollecting } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import type { useStageEnd } from '@/execution/finish/useStageEnd'
import { describeBlockedNodePasses } from '@/execution/passes/nodePassQueue'
import { useSessionHasEnded } from '@/session/signedInUser'
import { SIGN_IN_TO_SEND, SignInAgainButton } from '@/ui/screen/SignInAgainButton'
import { PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'

/** The stage of this event that is driven, or about to be, also when the organiser has taken it off the list. */
export function useRunningTask(eventId: string | null, tasks: readonly StageTask[]): StageTask | null {
  // Selects a boolean, so that a step such as 'running' to 'finish_armed' doesn't by itself render
  // the caller again.
  const isRun = useExecutionStore(({ execution: { status } }) => awaitsStart(status) || isExecutionActive(status))
  const run = useExecutionStore((state) => state.execution.context)
  const roadbook = useWorkbenchStore((state) => state.stageRoadbookCache[run?.stageId ?? ''])
  // Returns only after the hooks, which React needs in the same order on each render. A run of
  // another event has no banner here.
  if (!isRun || !run || run.eventId !== eventId) return null
  // A stage missing from the list is rebuilt from its cached roadbook. Without one the result is
  // null, although the run goes on.
  return tasks.find(({ stage }) => stage.id === run.stageId) ?? (roadbook ? taskFromRoadbook(roadbook) : null)
}

type StageEnd = ReturnType<typeof useStageEnd>

/**
 * Takes over the props of the running banner, with a task that may be null. A callback added there
 * has to be given here too.
 */
interface RunBannersProps extends Omit<RunningBannerProps, 'task'> {
  runningTask: StageTask | null
}

/** What the phone's own run of a stage needs, above every tab. */
export function RunBanners({ runningTask, ...actions }: RunBannersProps) {
  const { status, lastBlockReason } = useExecutionStore((state) => state.execution)
  const refusedPasses = useExecutionStore((state) => describeBlockedNodePasses(state.nodePassQueue))
  // The block reason counts as a refusal once the run is 'completed'. Under 'sync_failed' the same
  // field explains the failed upload in UnsentBanner, and would otherwise appear twice. Refused
  // node passes show in whatever status.
  const refused = (status === 'completed' && lastBlockReason) || refusedPasses
  return (
    <>
      {refused ? (
        <Banner tone="danger">
          <Text style={styles.title}>{refused}</Text>
        </Banner>
      ) : null}
      {status === 'sync_failed' ? <UnsentBanner reason={lastBlockReason} {...actions.end} /> : null}
      {runningTask ? <RunningBanner task={runningTask} {...actions} /> : null}
    </>
  )
}

/** The stage has ended, and the server doesn't have all of it yet. */
function UnsentBanner({ reason, isEnding, confirmFinish }: StageEnd & { reason: string | null }) {
  const passes = useExecutionStore((state) => state.nodePassQueue.pending.length)
  // Adds the points of pending journeys, which the running banner leaves out.
  const points = useIngestionStore((state) => state.pointsQueued + state.pendingJourneyPoints)
  // Once the session has ended, signing in comes before sending, so both the hint and the button
  // change.
  const sessionHasEnded = useSessionHasEnded()
  const hint = reason || '联网后会自动上传，也可以点下面立即重试。'
  return (
    <Banner tone="warning">
      <Text style={styles.title}>赛段已结束，数据待补传</Text>
      <Text style={styles.line}>{sessionHasEnded ? SIGN_IN_TO_SEND : hint}</Text>
      <Text style={styles.figures}>{`待补传 GPS ${points} 点 / 节点 ${passes} 条`}</Text>
      {sessionHasEnded ? (
        <SignInAgainButton />
      ) : (
        <SecondaryButton
          label={isEnding ? '补传中…' : '立即补传'}
          icon="cloud-upload-outline"
          disabled={isEnding}
          onPress={() => void confirmFinish()}
        />
      )}
    </Banner>
  )
}

interface RunningBannerProps {
  task: StageTask
  end: StageEnd
  /** Asks how the stage is to be ended. */
  onEnd: () => void
  onReturnToStart: () => void
  onResume: () => void
}

/**
 * A status without an entry leaves the title blank, so one that comes to count as awaiting the
 * start or active needs its line here.
 */
const TITLES: Partial<Record<ExecutionStatus, string>> = {
  ready: '检查已通过，等待发车',
  waiting_start: '检查已通过，等待发车',
  running: '赛段执行中',
  finish_armed: '赛段执行中',
  syncing: '正在结束赛段',
}

function RunningBanner({ task, end, onEnd, onReturnToStart, onResume }: RunningBannerProps) {
  const status = useExecutionStore((state) => state.execution.status)
  const passes = useExecutionStore((state) => state.nodePassQueue.pending.length)
  const points = useIngestionStore((state) => state.pointsQueued)
  const isCollecting = useIngestionStore((state) => state.sourceStatus.started)
  // Narrower than active: in 'syncing' the run is still active but no longer driven, which removes
  // the way back to the roadbook.
  const isDriven = shouldKeepCollecting(status)
  // Either sign is enough to lock the button and turn its label into '结束中…'.
  const isEnding = end.isEnding || status === 'syncing'
  const run = useExecutionStore((state) => state.execution.context)
  const plan = useStagePlan(run?.eventId, run?.stageId)
  // The task is spread in last, so it wins over one in the plan. Before the start any decision
  // counts: 'ready' on a cancelled stage shows the reason and no button. During the drive only a
  // cancellation does: 'running' on a finished stage keeps its title, while on a cancelled one the
  // title gives the reason and both buttons stay, so the run can still be ended. In 'syncing' no
  // decision replaces the title.
  const decision = whyCalledOff({ ...plan, task })
  // A stage that has ended may still be driven, but not one that doesn't take place.
  const calledOff = awaitsStart(status) || (isDriven && decision?.isCancelled) ? decision : null
  // Left out in 'syncing' even if the source is still started.
  const collecting = isCollecting && status !== 'syncing' ? 'GPS 仍在采集 · ' : ''
  // The last button is hidden while an end is pending. Otherwise its label tells what a press will
  // ask: '结束赛段' once the finish is armed, '提前结束…' before that.
  return (
    <Banner tone={calledOff ? 'warning' : 'success'}>
      <View style={styles.titleLine}>
        {calledOff ? null : <View style={styles.dot} />}
        <Text style={styles.title}>{calledOff?.reason ?? TITLES[status]}</Text>
      </View>
      <Text style={styles.stage}>{task.stage.stageName}</Text>
      <Text style={styles.figures}>{`${collecting}待补传 ${points} 点 / ${passes} 条节点`}</Text>
      {isDriven ? <PrimaryButton label="继续路书" icon="play" onPress={onResume} /> : null}
      {awaitsStart(status) && !calledOff ? (
        <PrimaryButton label="回到发车页" icon="flag" onPress={onReturnToStart} />
      ) : null}
      {isExecutionActive(status) && !end.pending ? (
        <SecondaryButton
          label={isEnding ? '结束中…' : status === 'finish_armed' ? '结束赛段' : '提前结束…'}
          disabled={isEnding}
          onPress={onEnd}
        />
      ) : null}
    </Banner>
  )
}

/**
 * The fills are written out as rgba and don't follow a change of the palette, as the borders do.
 */
const TONES = {
  danger: { borderColor: palette.danger, backgroundColor: 'rgba(230, 83, 75, 0.12)' },
  warning: { borderColor: palette.warning, backgroundColor: 'rgba(242, 181, 68, 0.13)' },
  success: { borderColor: palette.success, backgroundColor: 'rgba(63, 191, 127, 0.12)' },
}

/**
 * The tone has to be a key of TONES, so one without colours doesn't compile.
 */
const Banner = ({ tone, children }: { tone: keyof typeof TONES; children: ReactNode }) => (
  <View style={[styles.banner, TONES[tone]]}>{children}</View>
)

/**
 * Tabular digits are equally wide, which keeps the line of counts still while the numbers change.
 */
const styles = StyleSheet.create({
  banner: { gap: 8, padding: 16, borderRadius: 20, borderWidth: 1 },
  titleLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: palette.success },
  title: { fontSize: 15, lineHeight: 21, fontWeight: '800', color: palette.text },
  stage: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: palette.text },
  line: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  figures: { fontSize: 13, lineHeight: 19, color: palette.textSoft, fontVariant: ['tabular-nums'] },
})
