import { useEffect } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import type { SourceStatus } from '@/capture/sources/gpsSource'
import { monotonicNow } from '@/platform/monotonicClock'
import { useSessionHasEnded } from '@/session/signedInUser'
import { SIGN_IN_TO_SEND } from '@/ui/screen/SignInAgainButton'
import { useSignInFrom } from '@/ui/screen/signInFrom'
import { formatCount } from '@/ui/texts/counts'
import { isDriveOver } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { OtherRunBanner } from '../handover/OtherRunBanner'
import { useOtherRun } from '../handover/otherRun'
import { describeBlockedNodePasses } from '../passes/nodePassQueue'
import { formatGap } from '../run/resumeRules'
import { RoadBanner } from './RoadBanner'
import { restartAppForGps } from './restartForGps'
import type { Readings } from './sampleLoop'

const RESUMED_SHOWN_MS = 8000

/** That the stage goes on after a restart is said for a moment. */
export function useResumedGapEnd(): void {
  const resumedGapMs = useIngestionStore((state) => state.resumedGapMs)
  useEffect(() => {
    if (resumedGapMs === null) return
    const timer = setTimeout(() => useIngestionStore.setState({ resumedGapMs: null }), RESUMED_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [resumedGapMs])
}

interface BannersProps {
  readings: Readings
  /** Why the stage can't end by itself. */
  missingFinish: string | null
  /** Null while the driver can't finish: a finish is under way or nobody is signed in. */
  onFinish: (() => void) | null
  onRetry: (() => void) | null
  finishIsPending: boolean
  /** Said for a moment. */
  notice: string | null
  /** The banners stand beside the boxes. */
  wide: boolean
  maxHeight: number
}

/** What the crew has to know besides the way: the receiver, the run, the upload. */
export function StatusBanners(props: BannersProps) {
  const { readings, missingFinish, onFinish, onRetry, finishIsPending, notice, wide, maxHeight } = props
  const { status, lastBlockReason } = useExecutionStore((state) => state.execution)
  const passes = useExecutionStore((state) => state.nodePassQueue.pending.length)
  const refusedPasses = useExecutionStore((state) => describeBlockedNodePasses(state.nodePassQueue))
  const refused = (status === 'completed' && lastBlockReason) || refusedPasses
  const resumedGapMs = useIngestionStore((state) => state.resumedGapMs)
  const isOffered = useOtherRun(({ answer }) => answer === 'offered')

  const banners = [
    !isDriveOver(status) && <GpsBanner key="gps" readings={readings} />,
    readings.countsFromBox !== null && (
      <RoadBanner
        key="place"
        tone="warn"
        title={`里程从第 ${readings.countsFromBox} 格算起，请双击眼前那一格的总里程校准`}
      />
    ),
    resumedGapMs !== null && (
      <RoadBanner
        key="resumed"
        tone="ok"
        title="已恢复赛段，继续采集"
        text={`中断了 ${formatGap(resumedGapMs)}，这段轨迹会标出来，由组织方判断。`}
      />
    ),
    isOffered && !isDriveOver(status) && <OtherRunBanner key="other-run" buttonFirst={wide} />,
    notice && <RoadBanner key="notice" tone="muted" title={notice} />,
    status === 'finish_armed' && !finishIsPending && (
      <RoadBanner
        key="finish"
        tone="ok"
        title="已到终点区"
        text="停稳、完成现场要求后再结束"
        action={{ label: '结束赛段', onPress: onFinish }}
        buttonFirst={wide}
      />
    ),
    status === 'syncing' && <RoadBanner key="syncing" tone="muted" title="正在补传数据…" />,
    status === 'sync_failed' && <Unsent key="unsent" reason={lastBlockReason} passes={passes} onPress={onRetry} />,
    status === 'completed' &&
      (refused ? (
        <RoadBanner key="completed" tone="warn" title="赛段已完成" text={refused} />
      ) : (
        <RoadBanner key="completed" tone="ok" title="赛段已完成，数据已全部同步" />
      )),
    missingFinish && <RoadBanner key="missing" tone="warn" title={missingFinish} />,
  ]
  return (
    <ScrollView style={[styles.banners, { maxHeight }]} contentContainerStyle={styles.content}>
      {banners}
    </ScrollView>
  )
}

function Unsent({ reason, passes, onPress }: { reason: string | null; passes: number; onPress: (() => void) | null }) {
  const points = useIngestionStore((state) => state.pointsQueued)
  const sessionHasEnded = useSessionHasEnded()
  const signInFrom = useSignInFrom()
  if (sessionHasEnded) {
    const action = { label: '重新登录', onPress: () => signInFrom() }
    return <RoadBanner tone="warn" title="赛段已结束，数据待补传" text={SIGN_IN_TO_SEND} action={action} />
  }
  return (
    <RoadBanner
      tone="warn"
      title={reason ?? '赛段已结束，数据待补传'}
      text={`上传 GPS ${formatCount(points)} 点 / 节点 ${formatCount(passes)} 条`}
      onPress={onPress}
    />
  )
}

/** A source that could not start, after a kill perhaps, or with the receiver off. */
function NotRecording({ lastError, needsPermission }: SourceStatus) {
  if (!needsPermission) {
    const text = `${lastError?.replace(/。$/, '')}。会一直自动重试。`
    return <RoadBanner tone="danger" title="赛段没有在记录" text={text} />
  }
  const ask = () => void useIngestionStore.getState().restartSource()
  return (
    <RoadBanner
      tone="danger"
      title="赛段没有在记录：没有定位权限"
      text="允许定位后，轨迹、里程和航点接着记。"
      action={{ label: '允许定位', onPress: ask }}
    />
  )
}

function GpsBanner({ readings: { pause, point } }: { readings: Readings }) {
  const source = useIngestionStore((state) => state.sourceStatus)
  const { status, attempts, lostSince } = useIngestionStore((state) => state.gpsWatchdog)
  if (!source.started && source.lastError) return <NotRecording {...source} />
  const gap = formatGap(lostSince === null ? 0 : monotonicNow() - lostSince)
  if (status === 'reconnecting') {
    const text = `第 ${attempts} 次重连，已中断 ${gap}。航点验证已暂停，恢复后轨迹接着记，不用操作。`
    return <RoadBanner tone="warn" title="GPS 中断 · 正在重连" text={text} />
  }
  if (status === 'stuck') {
    return (
      <RoadBanner
        tone="danger"
        title="GPS 60 秒没恢复"
        text={`已中断 ${gap}，还在自动重连。也可以重启 App：赛段不会丢，打开后自动接着采集。`}
        action={{ label: '重启 App', onPress: restartAppForGps }}
      />
    )
  }
  if (pause === 'stale') {
    return (
      <RoadBanner
        tone="warn"
        title="定位信号中断，航点验证已暂停"
        text="已超过 10 秒没有收到定位。路书不做坐标重挂；信号恢复后里程继续累计，必要时请双击路书格校准。"
      />
    )
  }
  if (pause === null) return null
  const accuracy = point?.accuracy
  const state = typeof accuracy === 'number' ? `当前精度 ${Math.round(accuracy)} m，` : '定位精度'
  if (pause === 'start') {
    const text = `${state}还不够开始计里程。轨迹仍在记录，请到开阔处稍等。`
    return <RoadBanner tone="warn" title="定位精度不足，里程还没有开始" text={text} />
  }
  return (
    <RoadBanner
      tone="warn"
      title="定位精度不足，航点验证已暂停"
      text={`${state}超出可用范围。轨迹仍在记录，请留意路书自行确认位置。`}
    />
  )
}

const styles = StyleSheet.create({ banners: { flexGrow: 0, flexShrink: 0 }, content: { gap: 4 } })
