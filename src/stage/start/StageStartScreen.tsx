import type { ComponentProps, ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { MayStart } from '@/events/mayStart'
import { describeLockedGate } from '@/events/timeGates'
import { useWorkbenchStore } from '@/events/workbenchStore'
import type { ExecutionStatus } from '@/execution/executionState'
import { useSignedInUser } from '@/session/signedInUser'
import { ClockNote } from '@/ui/ClockNote'
import { useGoBack } from '@/ui/screen/goBack'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { useIsLying } from '@/ui/screen/useIsLying'
import { AppScreen, EmptyState, InfoRow, Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Notice } from '../hub/stageCard/stageNotices'
import { DeparturePanel, EarlyDeparture } from './DeparturePanel'
import { AcceptedRunPanel, HandoverPanel } from './HandoverPanel'
import { PrecheckPanel } from './PrecheckPanel'
import { StartConfirmation, StartTimeChanged } from './StartDialogs'
import { type StagePrecheck, usePrecheckRun } from './usePrecheckRun'
import { type StageAtStart, type StageStart, useStageStart } from './useStageStart'

/**
 * From the start queue over the line: the check, the countdown, and the roadbook at the very second. What has to be done
 * now stands at the top, since nobody scrolls at the wheel; what only informs comes last.
 */
export function StageStartScreen() {
  const userId = useSignedInUser()?.userId
  const stageId = useWorkbenchStore((state) => state.selectedStageId)
  // What was found out about one stage says nothing about another.
  return <Preparations key={JSON.stringify([userId, stageId])} />
}

function Preparations() {
  const goBack = useGoBack('trips')
  const user = useSignedInUser()
  const isGuest = useIsGuest()
  const trackId = useIngestionStore((state) => state.trackId)
  const check = usePrecheckRun()
  const stage = useStageStart(user, check.hasOtherRun)
  const { roadbook, task, isActive, mayStart } = stage

  const obstacle = user ? obstacleTo(stage) : isGuest ? NOT_SIGNED_IN : null
  if (!user || !roadbook || obstacle) {
    const wayOut =
      obstacle === OTHER_STAGE_RUNS ? (
        <PrimaryButton label="继续路书" icon="play" onPress={stage.enterRoadbook} />
      ) : (
        <>
          {mayStart.gate.locked && mayStart.gate.remainingMs !== null ? (
            <RightTime allow={stage.allowLocation} />
          ) : null}
          <SecondaryButton label="返回赛段列表" icon="chevron-back" onPress={goBack} />
        </>
      )
    return <Page stage={stage}>{obstacle ? <EmptyState {...obstacle} action={wayOut} /> : null}</Page>
  }

  const { currentVersion: version } = roadbook
  return (
    <Page stage={stage}>
      <ClockNote by="phone" at={stage.now} />
      <WayIn stage={stage} check={check} />
      {check.candidate ? (
        <HandoverPanel
          candidate={check.candidate}
          cachedVersionId={version.id}
          onAccept={check.acceptCandidate}
          onBeginApart={check.startApart}
          onDecline={goBack}
        />
      ) : null}
      {isActive || !task || task.roadbook.versionId === version.id ? null : (
        <Notice
          tone="warning"
          icon="cloud-download-outline"
          text={`组织方发布了新版路书 V${task.roadbook.versionNo}（本机是 V${version.versionNo}）。要用新版，先返回赛段列表更新，再检查一次`}
        />
      )}
      {/* Its “可以发车” would stand below the news that nobody starts. */}
      {stage.obstacle ? null : (
        <PrecheckPanel
          run={check}
          roadbook={roadbook}
          mayRunElsewhere={!isActive && check.isOtherRunUnknown && task?.myProgress.trackStatus === 'running'}
          onCheck={() => void check.runPrecheck()}
        />
      )}
      {stage.isAllowed || isActive || shutStart(stage.mayStart) ? null : (
        <Text style={styles.note}>{whyNotYet(stage.status)}</Text>
      )}
      <Panel title="本次旅程">
        <InfoRow label="赛段" value={task?.stage.stageCode ?? roadbook.stage?.stageCode ?? '—'} />
        <InfoRow label="路书版本" value={`V${version.versionNo}`} />
        <InfoRow label="节点数" value={String(roadbook.items.length)} />
        <InfoRow label="旅程编号" value={trackId} />
      </Panel>
      <StartConfirmation
        visible={stage.isAsking && !stage.change}
        startMode={stage.startMode}
        zone={stage.zone}
        onCancel={stage.stopAsking}
        onConfirm={stage.confirmStart}
      />
      <StartTimeChanged change={stage.change} onAccept={stage.acceptChange} />
    </Page>
  )
}

/** An empty battery may have set the phone back by days: then the page would stay shut as long. */
const RightTime = ({ allow }: { allow: (() => void) | null }) =>
  allow && (
    <>
      <Text style={styles.hint}>还没有校准时间，手机时间可能不准。允许定位后，用卫星时间校准。</Text>
      <PrimaryButton label="允许定位" icon="locate-outline" onPress={allow} />
    </>
  )

type Obstacle = Pick<ComponentProps<typeof EmptyState>, 'icon' | 'title' | 'body'>

const NOT_SIGNED_IN: Obstacle = { icon: 'person-circle-outline', title: '需要登录', body: '请先登录后再开始赛段。' }
const OTHER_STAGE_RUNS: Obstacle = {
  icon: 'car-sport-outline',
  title: '另一个赛段还在执行',
  body: '先结束正在跑的赛段，再开始这一个。',
}

/** Why nobody can start the stage from this page, whatever the check says. */
function obstacleTo({ roadbook, mayStart, isActive, isUnderWay, isOthersRun }: StageAtStart): Obstacle | null {
  if (!roadbook) {
    return { icon: 'map-outline', title: '缺少赛段路书', body: '尚未选择赛段或路书未缓存，请从我的赛段重新进入。' }
  }
  if (isOthersRun) return OTHER_STAGE_RUNS
  return isActive || isUnderWay ? null : shutStart(mayStart)
}

function shutStart({ calledOff, gate }: MayStart): Obstacle | null {
  if (calledOff) return { icon: 'close-circle-outline', title: calledOff.reason, body: '有疑问请联系组织方。' }
  if (!gate.locked) return null
  const opens = gate.remainingMs === null ? '' : `${describeLockedGate(gate, '开始赛事')}。`
  return { icon: 'lock-closed-outline', title: '还没到开始赛事的时间', body: opens + gate.message }
}

/** What leads into the roadbook now; nothing before the check. */
function WayIn({ stage, check }: { stage: StageStart; check: StagePrecheck }) {
  if (stage.isEarlyRun || stage.obstacle) return <EarlyDeparture stage={stage} onContinue={stage.enterRoadbook} />
  if (stage.isActive) return <PrimaryButton label="继续路书" icon="play" onPress={stage.enterRoadbook} />
  const shut = shutStart(stage.mayStart)
  return (
    <>
      {/* Who is on the stage with another phone may go on here. But that one may only have been checked. */}
      {shut ? <Notice tone="danger" icon={shut.icon} text={stage.mayStart.calledOff ? shut.title : shut.body} /> : null}
      {stage.isAllowed && check.acceptedTrackId ? (
        <>
          {stage.isAhead && !shut ? <EarlyDeparture stage={stage} /> : null}
          <AcceptedRunPanel trackId={check.acceptedTrackId} enter={stage.enterRoadbook} />
        </>
      ) : null}
      {stage.isAllowed && !check.hasOtherRun ? <DeparturePanel stage={stage} onStart={stage.pressStart} /> : null}
    </>
  )
}

const whyNotYet = (status: ExecutionStatus): string =>
  status === 'downloaded' || status === 'sync_failed'
    ? '完成上方赛前检查后即可进入路书。'
    : `当前赛段状态为「${status}」，暂时不能进入路书。若卡住，返回赛段列表重新进入。`

function Page({ stage: { task, roadbook }, children }: { stage: StageAtStart; children: ReactNode }) {
  const isLying = useIsLying()
  const heading = roadbook ? (
    <Text role="heading" aria-level={1} numberOfLines={1} style={[styles.name, isLying && styles.inBar]}>
      {task?.stage.stageName ?? roadbook.stage?.stageName ?? '当前赛段'}
    </Text>
  ) : null
  return (
    <AppScreen compactTop compactBottom hideAuthButton>
      <PageTopBar title="赛前准备" home="trips">
        {isLying ? heading : null}
      </PageTopBar>
      {heading && !isLying ? <View>{heading}</View> : null}
      {children}
    </AppScreen>
  )
}

const styles = StyleSheet.create({
  name: { fontSize: 22, lineHeight: 29, fontWeight: '800', color: palette.text },
  inBar: { fontSize: 15, lineHeight: 21 },
  hint: { fontSize: 14, lineHeight: 22, color: palette.textSoft },
  note: { fontSize: 14, lineHeight: 21, textAlign: 'center', color: palette.textMuted },
})
