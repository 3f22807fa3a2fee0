/*
 * Shows how the recording of a journey stands and lets the driver choose a source and start, pause
 * or end it. The figures come from the ingestion store, while `isRecording`, `isLog` and the title
 * come from the shared `journey`. Choosing a source, importing, pausing and ending pass through
 * `unlessOnStage`, which adds the state of the stage at the moment of the press. Results and
 * errors come back through the store, not through the buttons' promises.
 */
import { StyleSheet, View } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { unlessOnStage as unlessDriving } from '@/capture/recordingDialogs'
import type { ExecutionStatus } from '@/execution/executionState'
import { useExecutionStore } from '@/execution/executionStore'
import type { SignedInUser } from '@/session/authSession'
import { FormError } from '@/ui/form/FormError'
import { SwitchLine } from '@/ui/SwitchRow'
import { PrimaryButton, SecondaryButton, StatTile } from '@/ui/screenKit'
import { ignoreFailure, importLog } from '../captureTab/captureView'
import { type SourceCard, SourceCards } from '../captureTab/SourceCards'
import { ExpandableJourneyPanel } from './JourneyPanel'
import type { Journey } from './useJourney'

/**
 * The keys are source modes, not mere labels: `useJourney` compares the shown mode with
 * 'gps_log_file' to set `isLog`, and that swaps both buttons in `Controls`.
 */
const SOURCES: SourceCard[] = [
  {
    key: 'nmea_direct',
    icon: 'radio-outline',
    title: '外置 GPS',
    text: '连接高频定位设备，适合专业路书执行和精确计时。',
    badge: '专业',
  },
  {
    key: 'gps_connector_mock',
    icon: 'locate-outline',
    title: '手机定位',
    text: '用系统定位快速开始一段探索旅程。',
    badge: '轻量',
  },
  {
    key: 'gps_log_file',
    icon: 'document-text-outline',
    title: '导入日志',
    text: '把历史 NMEA 日志导入为可回看的旅程。',
    badge: '离线',
  },
]

/**
 * A status missing from this list counts as no stage under way, so a new one that should hold back
 * the controls must be added here.
 */
const STAGE_IS_ON: ExecutionStatus[] = ['waiting_start', 'running', 'finish_armed', 'syncing']

/** A stage also counts as under way before its start and while its data is being sent, when nothing is recorded. */
const unlessOnStage = (action: () => void): void =>
  unlessDriving(action, STAGE_IS_ON.includes(useExecutionStore.getState().execution.status))

/**
 * Receives `journey` from the page instead of calling `useJourney` again, so its buttons and the
 * departure dialog work from one result.
 */
export function RecordingPanel({ user, journey }: { user: SignedInUser; journey: Journey }) {
  const { isRecording } = journey
  const received = useIngestionStore((state) => state.pointsReceived)
  const queued = useIngestionStore((state) => state.pointsQueued)
  const uploaded = useIngestionStore((state) => state.pointsUploaded)
  // While recording, the points still waiting matter; afterwards, those that arrived. With 120
  // received, 20 queued and 100 uploaded it says "已记录 120 点 · 待补传 20 点" during the recording and
  // "已记录 120 点 · 已同步 100 点" after it. Without any point it says that nothing has begun.
  const summary = isRecording
    ? `记录中 · 已记录 ${received} 点 · 待补传 ${queued} 点`
    : received > 0
      ? `已记录 ${received} 点 · 已同步 ${uploaded} 点`
      : '尚未开始记录'
  return (
    <ExpandableJourneyPanel
      title="旅程记录"
      icon="navigate-outline"
      subtitle="开始后，Ranvik会持续保存你的路线和位置。"
      summary={summary}
    >
      {() => (
        <>
          <View style={styles.tiles}>
            <StatTile label="已记录" value={received} tone="accent" />
            <StatTile label="待补传" value={queued} />
            <StatTile label="已同步" value={uploaded} tone="success" />
            <Failures />
          </View>
          <SourceCards sources={SOURCES} guard={unlessOnStage} />
          <Controls user={user} journey={journey} />
        </>
      )}
    </ExpandableJourneyPanel>
  )
}

/**
 * Has its own subscription and sits in the panel's body, so the failure count is followed only
 * while the panel is open.
 */
const Failures = () => <StatTile label="失败" value={useIngestionStore((state) => state.uploadFailures)} />

/**
 * Log mode is tested before `isRecording` and replaces both buttons: import and send take the
 * place of start or pause and end. Otherwise the first button pauses a running recording,
 * continues one that already has points or starts a new one.
 */
function Controls({ user, journey }: { user: SignedInUser; journey: Journey }) {
  const { accessToken } = user
  const { isLog, isRecording, title } = journey
  // A boolean, so that this subscription changes with the first point and not with each further
  // one. It renames the start button and keeps the end button usable after a pause.
  const hasPoints = useIngestionStore((state) => state.pointsReceived > 0)
  const uploadEnabled = useIngestionStore((state) => state.uploadEnabled)
  // An input error goes before the general one, and the latter shows only when the first is null
  // or undefined.
  const lastError = useIngestionStore((state) => state.inputError ?? state.lastError)
  // Actions are called and not displayed, so they are fetched without a subscription. The start
  // button calls `startJourney` directly, without `unlessOnStage`.
  const { startJourney, stop, endJourney, flushQueue, toggleUploadEnabled } = useIngestionStore.getState()
  return (
    <>
      {/* Between what can go wrong: the sources above and the buttons below. */}
      <FormError text={lastError} />
      {isLog ? (
        <PrimaryButton label="选择并导入日志" icon="document-attach-outline" onPress={() => unlessOnStage(importLog)} />
      ) : isRecording ? (
        <PrimaryButton
          label="暂停旅程"
          icon="pause-outline"
          onPress={() => unlessOnStage(() => ignoreFailure(stop()))}
        />
      ) : (
        <PrimaryButton
          label={hasPoints ? '继续旅程' : '开始旅程'}
          icon="play-outline"
          onPress={() => ignoreFailure(startJourney({ accessToken, title }))}
        />
      )}
      {isLog ? (
        <SecondaryButton
          label="立即补传"
          icon="cloud-upload-outline"
          onPress={() => ignoreFailure(flushQueue({ saysWhenEmpty: true }))}
        />
      ) : (
        <SecondaryButton
          label="结束旅程"
          icon="flag-outline"
          disabled={!isRecording && !hasPoints}
          onPress={() => unlessOnStage(() => ignoreFailure(endJourney({ accessToken })))}
        />
      )}
      <SwitchLine label="自动上传轨迹" value={uploadEnabled} onChange={toggleUploadEnabled} />
    </>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
})
