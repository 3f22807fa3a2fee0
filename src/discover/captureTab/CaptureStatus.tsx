/*
 * Shows the live state of the current track and the buttons that change it. Each section
 * subscribes to just the store fields it displays, so a new point re-renders the counters without
 * touching the controls. Data flows one way: a button calls an action of the ingestion store, and
 * the result comes back through the subscriptions. Failures of the promises are swallowed at the
 * button, because the store's lastError is what LastUpload displays.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useShallow } from 'zustand/react/shallow'
import { useIngestionStore } from '@/capture/ingestionStore'
import { askBeforeNewTrack, unlessOnStage } from '@/capture/recordingDialogs'
import { useAuthStore } from '@/session/authStore'
import { currentAccessToken } from '@/session/signedInUser'
import { ErrorText } from '@/ui/ErrorText'
import { SwitchLine } from '@/ui/SwitchRow'
import { ActionRow, Panel, PrimaryButton, palette, SecondaryButton, StatTile } from '@/ui/screenKit'
import { formatConnectionHint, formatProvider } from './captureLabels'
import { ignoreFailure, importLog, useIsRecording, useShownMode } from './captureView'

export function CaptureStatus({ eventName }: { eventName: string | null }) {
  return (
    <Panel
      title="当前状态"
      subtitle="用户此刻最关心的是：有没有在记录、是否还在上传、下一步该做什么。"
      icon="speedometer-outline"
    >
      <Counters />
      <TrackBinding eventName={eventName} />
      <Controls eventName={eventName} />
      <LastUpload />
    </Panel>
  )
}

function Counters() {
  // The selector builds a new array on every call. Without useShallow zustand would see a change
  // each time and could render without end; with it the four numbers are compared one by one.
  const [received, queued, uploaded, failures] = useIngestionStore(
    useShallow((state) => [state.pointsReceived, state.pointsQueued, state.pointsUploaded, state.uploadFailures]),
  )
  return (
    <View style={styles.tiles}>
      <StatTile label="已接收" value={received ?? 0} tone="accent" />
      <StatTile label="待上传" value={queued ?? 0} />
      <StatTile label="已上传" value={uploaded ?? 0} tone="success" />
      <StatTile label="失败次数" value={failures ?? 0} />
    </View>
  )
}

function TrackBinding({ eventName }: { eventName: string | null }) {
  const userName = useAuthStore((state) => state.session?.user.displayName)
  // The same need for useShallow as in Counters, here for an object: it is compared field by
  // field, so other changes in the store cause no render.
  const { deviceId, trackId, provider, connection } = useIngestionStore(
    useShallow((state) => ({
      deviceId: state.deviceId,
      trackId: state.trackId,
      provider: state.sourceStatus.providerHint,
      connection: state.sourceStatus.connectionHint,
    })),
  )
  return (
    <View style={styles.binding}>
      <Text style={styles.small}>当前归属</Text>
      <Text style={styles.event}>{eventName ?? '未选择赛事'}</Text>
      <Text style={styles.small}>{[userName, deviceId, formatProvider(provider)].join(' · ')}</Text>
      <Text style={styles.small}>链路：{formatConnectionHint(connection)}</Text>
      <Text style={styles.small}>轨迹：{trackId}</Text>
    </View>
  )
}

/**
 * Log mode is tested before recording, so it decides the main button whatever the recording state
 * is. It also swaps 新建轨迹 for 立即上传 in the row below.
 */
function Controls({ eventName }: { eventName: string | null }) {
  const fileMode = useShownMode() === 'gps_log_file'
  const recording = useIsRecording()
  const uploadEnabled = useIngestionStore((state) => state.uploadEnabled)
  // Read without subscribing, which suits actions but not values: a value taken from here would
  // not update the view. Anything displayed needs a hook, as uploadEnabled has.
  const actions = useIngestionStore.getState()

  // The token is fetched at the moment of the tap and not during render, so a token renewed since
  // the last render is the one used. Without a token the tap does nothing. The event's name
  // becomes the title of the journey, or null when no event is selected.
  const start = () => {
    const accessToken = currentAccessToken()
    if (accessToken) ignoreFailure(actions.startJourney({ accessToken, title: eventName }))
  }

  // The action is handed over and not called here, so that askBeforeNewTrack decides when it runs.
  const newTrack = () =>
    askBeforeNewTrack(
      { effect: '新建轨迹会结束这一条，后面的点记到新的一条里。', button: '结束并新建' },
      actions.startNewTrack,
    )

  return (
    <>
      {fileMode ? (
        <PrimaryButton label="选择并导入文件" icon="document-attach-outline" onPress={importLog} />
      ) : recording ? (
        <PrimaryButton
          label="停止轨迹"
          icon="stop-outline"
          onPress={() => unlessOnStage(() => ignoreFailure(actions.stop()))}
        />
      ) : (
        <PrimaryButton label="开始轨迹" icon="play-outline" onPress={start} />
      )}
      <ActionRow>
        {fileMode ? (
          <SecondaryButton
            label="立即上传"
            icon="cloud-upload-outline"
            onPress={() => ignoreFailure(actions.flushQueue({ saysWhenEmpty: true }))}
          />
        ) : (
          <SecondaryButton label="新建轨迹" icon="add-circle-outline" onPress={newTrack} />
        )}
        <SecondaryButton
          label={uploadEnabled ? '关闭上传' : '开启上传'}
          icon={uploadEnabled ? 'cloud-offline-outline' : 'cloud-done-outline'}
          onPress={() => actions.toggleUploadEnabled()}
        />
      </ActionRow>
      <SwitchLine label="允许自动上传到后端" value={uploadEnabled} onChange={actions.toggleUploadEnabled} />
    </>
  )
}

/**
 * The error and the last result are separate fields, so an error text can stand above the line of
 * an earlier successful upload.
 */
function LastUpload() {
  const lastError = useIngestionStore((state) => state.lastError)
  const result = useIngestionStore((state) => state.lastUploadResult)
  return (
    <>
      <ErrorText text={lastError} />
      <Text style={styles.small}>
        {result ? `最近上传：${result.ok ? '上传成功' : '上传失败'} · ${result.batchSize} 点` : '尚未上传'}
      </Text>
    </>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  binding: {
    gap: 4,
    padding: 14,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceDeep,
  },
  event: { color: palette.text, fontSize: 16, lineHeight: 23, fontWeight: '700' },
  small: { color: palette.textMuted, fontSize: 12, lineHeight: 18 },
})
