import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { describeLockedGate } from '@/events/timeGates'
import { stageTaskOf } from '@/events/workbench/workbenchState'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useSignedInUser } from '@/session/signedInUser'
import { ClockNote } from '@/ui/ClockNote'
import { useGoBack } from '@/ui/screen/goBack'
import { PageTopBar } from '@/ui/screen/PageTopBar'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { useIsLying } from '@/ui/screen/useIsLying'
import { AppScreen, EmptyState, InfoRow, Panel, PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { palette } from '@/ui/theme'
import { Notice } from '../hub/stageCard/stageNotices'
import { DeparturePanel, EarlyDeparture } from './DeparturePanel'
import { HandoverPanel } from './HandoverPanel'
import { PrecheckPanel } from './PrecheckPanel'
import { StartConfirmation, StartTimeChanged } from './StartDialogs'
import { useHandover } from './useHandover'
import { usePrecheckRun } from './usePrecheckRun'
import { useStageStart } from './useStageStart'

/**
 * From the start queue over the line: the check, the countdown, and the roadbook at the very second. What has to be done
 * now stands at the top, since nobody scrolls at the wheel; what only informs comes last.
 */
export function StageStartScreen() {
  const userId = useSignedInUser()?.userId
  const stageId = useWorkbenchStore((state) => state.selectedStageId)
  // What was found out about one stage says nothing about another.
  return <StageStart key={JSON.stringify([userId, stageId])} />
}

function StageStart() {
  const goBack = useGoBack('trips')
  const user = useSignedInUser()
  const isGuest = useIsGuest()
  const trackId = useIngestionStore((state) => state.trackId)
  const title = useStageTitle()
  const check = usePrecheckRun(title.own)
  const isTakenOver = check.acceptedTrackId !== null
  const hasOtherRun = isTakenOver || check.isTakingOver || check.candidate !== null
  const stage = useStageStart(user, hasOtherRun)
  const { isBusy, enterHandover } = useHandover(check.acceptedTrackId, stage.enterRoadbook)
  const { roadbook, task, gate, status, isActive, isAllowed } = stage

  const toStages = <SecondaryButton label="返回赛段列表" icon="chevron-back" onPress={goBack} />
  if (!user) {
    return (
      <Page>
        {isGuest ? (
          <EmptyState icon="person-circle-outline" title="需要登录" body="请先登录后再开始赛段。" action={toStages} />
        ) : null}
      </Page>
    )
  }
  if (!roadbook) {
    const body = '尚未选择赛段或路书未缓存，请从我的赛段重新进入。'
    return (
      <Page>
        <EmptyState icon="map-outline" title="缺少赛段路书" body={body} action={toStages} />
      </Page>
    )
  }
  if (stage.calledOff) {
    return (
      <Page name={title.shown}>
        <EmptyState icon="close-circle-outline" title={stage.calledOff} body="有疑问请联系组织方。" action={toStages} />
      </Page>
    )
  }
  if (stage.isShut && gate.locked) {
    const opens = gate.remainingMs === null ? '' : `${describeLockedGate(gate, '开始赛事')}。`
    return (
      <Page name={title.shown}>
        <EmptyState
          icon="lock-closed-outline"
          title="还没到开始赛事的时间"
          body={opens + gate.message}
          action={toStages}
        />
      </Page>
    )
  }
  if (stage.isOthersRun) {
    return (
      <Page name={title.shown}>
        <EmptyState
          icon="car-sport-outline"
          title="另一个赛段还在执行"
          body="先结束正在跑的赛段，再开始这一个。"
          action={<PrimaryButton label="继续路书" icon="play" onPress={stage.enterRoadbook} />}
        />
      </Page>
    )
  }

  const { currentVersion: version } = roadbook
  return (
    <Page name={title.shown}>
      <ClockNote by="phone" at={stage.now} />
      {stage.isEarlyRun ? <EarlyDeparture stage={stage} onContinue={stage.enterRoadbook} /> : null}
      {isActive && !stage.isEarlyRun ? (
        <PrimaryButton label="继续路书" icon="play" onPress={stage.enterRoadbook} />
      ) : null}
      {isAllowed && isTakenOver && stage.isAhead ? <EarlyDeparture stage={stage} /> : null}
      {isAllowed && isTakenOver ? (
        <Panel title="接着跑">
          <PrimaryButton label="回到路书，接着跑" icon="play" disabled={isBusy} onPress={() => void enterHandover()} />
        </Panel>
      ) : null}
      {isAllowed && !hasOtherRun ? <DeparturePanel stage={stage} onStart={stage.pressStart} /> : null}
      {check.candidate ? (
        <HandoverPanel
          candidate={check.candidate}
          cachedVersionId={version.id}
          onAccept={check.acceptCandidate}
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
      <PrecheckPanel
        run={check}
        roadbook={roadbook}
        mayRunElsewhere={!isActive && check.isOtherRunUnknown && task?.myProgress.trackStatus === 'running'}
        onCheck={() => void check.runPrecheck()}
      />
      {isAllowed || isActive ? null : (
        <Text style={styles.note}>
          {status === 'downloaded' || status === 'sync_failed'
            ? '完成上方赛前检查后即可进入路书。'
            : `当前赛段状态为「${status}」，暂时不能进入路书。若卡住，返回赛段列表重新进入。`}
        </Text>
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

/** The stage's name for the track, and for the page, which always has one. */
function useStageTitle(): { own: string | null; shown: string } {
  const own = useWorkbenchStore(
    (state) => stageTaskOf(state, state.selectedEventId, state.selectedStageId)?.stage.stageName ?? null,
  )
  const fromRoadbook = useWorkbenchStore(
    ({ stageRoadbookCache, selectedStageId }) => stageRoadbookCache[selectedStageId ?? '']?.stage?.stageName,
  )
  return { own, shown: own ?? fromRoadbook ?? '当前赛段' }
}

function Page({ name, children }: { name?: string; children: ReactNode }) {
  const isLying = useIsLying()
  const heading = name ? (
    <Text role="heading" aria-level={1} numberOfLines={1} style={[styles.name, isLying && styles.inBar]}>
      {name}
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
  note: { fontSize: 14, lineHeight: 21, textAlign: 'center', color: palette.textMuted },
})
