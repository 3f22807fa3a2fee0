import { useEffect } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useSessionHasEnded } from '@/session/signedInUser'
import { InCar } from '@/ui/screen/inCar'
import { SIGN_IN_TO_SEND } from '@/ui/screen/SignInAgainButton'
import { useSignInFrom } from '@/ui/screen/signInFrom'
import { formatCount } from '@/ui/texts/counts'
import { useExecutionStore } from '../executionStore'
import { OtherRunBanner, useIsAsked } from '../handover/OtherRunBanner'
import { describeBlockedNodePasses } from '../passes/nodePassQueue'
import { formatGap } from '../run/resumeRules'
import { PlanBanner } from './PlanBanner'
import { type BannerProps, RoadBanner } from './RoadBanner'
import type { Readings } from './sampleLoop'

const RESUMED_SHOWN_MS = 8000

/** Takes back, after a moment, the banner that says that the stage goes on after a restart. */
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
  /** What `useGpsBanner` gives, unless that stands among the instruments. */
  gps: BannerProps | null
  /** Why the stage can't end by itself. */
  missingFinish: string | null
  /** Null while the driver can't finish: a finish is under way or nobody is signed in. */
  onFinish: (() => void) | null
  onRetry: (() => void) | null
  finishIsPending: boolean
  /** A short message that goes by itself. */
  notice: string | null
  /** The banners stand beside the boxes. */
  wide: boolean
  maxHeight: number
}

/** What the crew has to know besides the way: the receiver, the run, the upload. */
export function StatusBanners(props: BannersProps) {
  const { readings, gps, missingFinish, onFinish, onRetry, finishIsPending, notice, wide, maxHeight } = props
  const { status, lastBlockReason, isHandedOver } = useExecutionStore((state) => state.execution)
  const passes = useExecutionStore((state) => state.nodePassQueue.pending.length)
  const refusedPasses = useExecutionStore((state) => describeBlockedNodePasses(state.nodePassQueue))
  const refused = lastBlockReason || refusedPasses
  const resumedGapMs = useIngestionStore((state) => state.resumedGapMs)
  const isAsked = useIsAsked()

  return (
    <InCar value>
      <ScrollView style={[styles.banners, { maxHeight }]} contentContainerStyle={styles.content}>
        {gps && <RoadBanner {...gps} />}
        <PlanBanner />
        {readings.countsFromBox !== null && (
          <RoadBanner tone="warn" title={`里程从第 ${readings.countsFromBox} 格算起，请双击眼前那一格的总里程校准`} />
        )}
        {resumedGapMs !== null && (
          <RoadBanner
            tone="ok"
            title="已恢复赛段，继续采集"
            text={`中断了 ${formatGap(resumedGapMs)}，这段轨迹会标出来，由组织方判断。`}
          />
        )}
        {isAsked && <OtherRunBanner buttonFirst={wide} />}
        {notice && <RoadBanner tone="muted" title={notice} />}
        {status === 'syncing' && <RoadBanner tone="muted" title="正在补传数据…" />}
        {status === 'sync_failed' && <Unsent reason={lastBlockReason} passes={passes} onPress={onRetry} />}
        {status === 'completed' && <RoadBanner {...describeEnd(isHandedOver === true, refused)} />}
        {missingFinish && <RoadBanner tone="warn" title={missingFinish} />}
      </ScrollView>
      {/* Few of them have room on a small phone, and the way to the end of the stage is always in reach. */}
      {status === 'finish_armed' && !finishIsPending && (
        <View style={wide && styles.beside}>
          <RoadBanner
            tone="ok"
            title="已到终点区"
            text="停稳、完成现场要求后再结束"
            action={{ label: '结束赛段', onPress: onFinish }}
            buttonFirst={wide}
          />
        </View>
      )}
    </InCar>
  )
}

function describeEnd(isHandedOver: boolean, refused: string | null): BannerProps {
  if (isHandedOver) return { tone: 'warn', title: '另一台设备在接着跑', text: refused ?? '这台已停止记录' }
  if (refused) return { tone: 'warn', title: '赛段已完成', text: refused }
  return { tone: 'ok', title: '赛段已完成，数据已全部同步' }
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

const styles = StyleSheet.create({
  // Long banners scroll before the boxes lose their words.
  banners: { flexGrow: 0, flexShrink: 100 },
  beside: { marginTop: 4 },
  content: { gap: 4 },
})
