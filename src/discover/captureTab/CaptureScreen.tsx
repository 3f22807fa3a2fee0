/*
 * Chooses one of three views by the state of the session: the capture workspace, a prompt to sign
 * in, or a notice that the session is still being restored. The workspace joins two stores, taking
 * the selected event from the workbench and the recording state from ingestion, and passes only
 * the event's name down. The panels below it read the rest from the ingestion store themselves.
 */
import { useIngestionStore } from '@/capture/ingestionStore'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useAuthStore } from '@/session/authStore'
import { openTab } from '@/ui/screen/openTab'
import { useIsGuest } from '@/ui/screen/useIsGuest'
import { AppScreen, EmptyState, HeroCard, PrimaryButton, StatusTag } from '@/ui/screenKit'
import { TechnicalDetails, TrackQuality } from './CaptureDetails'
import { CaptureModes } from './CaptureModes'
import { CaptureStatus } from './CaptureStatus'
import { formatRuntimeState } from './captureLabels'
import { useIsRecording } from './captureView'

/** A working view of the ingestion store. No control of the app leads here, only its address. */
export function CaptureScreen() {
  const isGuest = useIsGuest()
  // A session wins over the guest flag. With neither, the user is not yet known, so the screen
  // shows Restoring instead of asking for a sign-in too early.
  const signedIn = useAuthStore((state) => state.session !== null)
  return <AppScreen>{signedIn ? <Workspace /> : isGuest ? <SignInFirst /> : <Restoring />}</AppScreen>
}

const Restoring = () => (
  <HeroCard eyebrow="轨迹采集" title="正在恢复采集工作区" body="先恢复登录和本地队列，再展示当前采集状态。" />
)

function SignInFirst() {
  return (
    <>
      <HeroCard
        eyebrow="轨迹采集"
        title="登录后才进入采集工作区"
        body="采集不是首页堆砌的调试模块，而是与当前赛事和路书绑定的正式动作。"
      />
      <EmptyState
        icon="person-circle-outline"
        title="先登录，再开始轨迹"
        body="去“我的”完成登录，或先在“赛事”里选定一场当前任务。"
        action={<PrimaryButton label="前往我的" icon="arrow-forward-outline" onPress={() => openTab('profile')} />}
      />
    </>
  )
}

function Workspace() {
  // Gives undefined when no event is selected or the selected id is not in the list; the texts
  // below then fall back to the ones without an event.
  const event = useWorkbenchStore(({ events, selectedEventId }) =>
    events.find((each) => each.eventId === selectedEventId),
  )
  const runtimeState = useIngestionStore((state) => state.runtimeState)
  // Can be true before runtimeState is running, since a started source also counts. The tag may
  // then show the success tone beside a label such as 正在获取定位.
  const recording = useIsRecording()
  return (
    <>
      <HeroCard
        eyebrow="轨迹采集"
        title={event ? `正在执行 · ${event.name}` : '开始一段轨迹'}
        body={
          event
            ? '当前采集会自动绑定到所选赛事，并沿用同一用户和设备上下文。'
            : '先选择输入方式。最好先在赛事页选定当前任务，再开始采集。'
        }
        aside={
          <StatusTag
            label={formatRuntimeState(runtimeState)}
            tone={recording ? 'success' : 'accent'}
            icon={recording ? 'pulse-outline' : 'play-outline'}
          />
        }
      />
      <CaptureModes />
      <CaptureStatus eventName={event?.name ?? null} />
      <TrackQuality />
      <TechnicalDetails />
    </>
  )
}
