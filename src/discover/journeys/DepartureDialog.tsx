/*
 * Asks for a last confirmation and then starts the recording of a journey. The main button hands
 * `start` to `run`, with `openRoadbook` as what follows on success; a failure stays in the dialog
 * as `error`. That same error brings out a second button, which calls `openRoadbook` directly and
 * so goes on without a recording. Whether the dialog is visible is up to the caller, which has to
 * react to `onClose` and `onCheck`.
 */
import { router } from 'expo-router'
import { StyleSheet, Text } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { selectActiveRoadbook, useWorkbenchStore } from '@/events/workbenchStore'
import type { SignedInUser } from '@/session/authSession'
import { ErrorText } from '@/ui/ErrorText'
import { InfoRow, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { useTask } from '@/ui/useTask'
import { countChecks } from './journeyChecks'
import type { Journey } from './useJourney'

interface DepartureDialogProps {
  visible: boolean
  user: SignedInUser
  journey: Journey
  onClose: () => void
  /** The driver wants another look at the checks. */
  onCheck: () => void
}

/** What the journey goes out with: rows as everywhere, under the name that they have here. @public */
export const DepartureInfoRow = InfoRow

/**
 * Serves twice: as the text given to `useTask`, and for a start that ends without a recording and
 * without a `lastError`.
 */
const NOT_STARTED = '轨迹没有开始记录，请检查定位权限后重试。'

/** The last look before a journey without a stage's roadbook. */
export function DepartureDialog({ visible, user, journey, onClose, onCheck }: DepartureDialogProps) {
  // The selector gives back a boolean, so the active roadbook's own changes don't re-render the
  // dialog as long as there is one.
  const isCached = useWorkbenchStore((state) => selectActiveRoadbook(state) !== null)
  const { busy, error, run } = useTask(NOT_STARTED)
  // Counts 'warn' alone, because `openDepartureFlow` in the journeys screen opens this dialog only
  // when no check is 'bad'.
  const warnings = countChecks(journey.checks, 'warn')

  async function start() {
    // In log mode, or with a recording already running, there is nothing to start. Returning
    // normally counts as success, so the roadbook opens all the same.
    if (journey.isLog || journey.isRecording) return
    const { startJourney } = useIngestionStore.getState()
    await startJourney({ accessToken: user.accessToken, title: journey.title })
    // Read anew after the wait, since the state fetched before `startJourney` is a snapshot and
    // would still show the old `sourceStatus`.
    const { sourceStatus, lastError } = useIngestionStore.getState()
    // `startJourney` can resolve although nothing was started. Throwing turns that into a failure
    // of the task; without it the driver would be sent to the roadbook believing that the track is
    // recorded.
    if (!sourceStatus.started) throw new Error(lastError ?? NOT_STARTED)
  }

  // Closes before it navigates: the page below stays in the stack, and its `visible` flag would
  // otherwise still be true on the way back.
  const openRoadbook = () => {
    onClose()
    router.push('/roadbook-mode')
  }

  return (
    <CardModal name="准备出发" visible={visible} onBack={onClose}>
      <Card
        title="准备出发"
        buttons={
          <CardButtons>
            <SecondaryButton label="再检查一次" onPress={onCheck} />
            <PrimaryButton label={busy ? '正在出发…' : '确认出发'} onPress={() => void run(start, openRoadbook)} />
          </CardButtons>
        }
      >
        <Text style={styles.text}>即将进入路书模式，并开始记录本次旅程轨迹。</Text>
        {warnings > 0 ? <Text style={styles.warning}>{`当前有 ${warnings} 项需要注意，但不影响出发。`}</Text> : null}
        <DepartureInfoRow label="赛段" value={journey.stageLabel} />
        <DepartureInfoRow label="路书" value={journey.roadbookLabel} />
        <DepartureInfoRow label="轨迹记录" value="将自动开启" />
        <DepartureInfoRow label="离线缓存" value={isCached ? '已准备' : '未下载'} />
        <ErrorText text={error} />
        {error ? <SecondaryButton label="不记录，直接看路书" onPress={openRoadbook} /> : null}
      </Card>
    </CardModal>
  )
}

const styles = StyleSheet.create({
  text: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  warning: { fontSize: 13, lineHeight: 19, color: palette.warningText },
})
