import { useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { formatStartClock } from '@/events/startSchedule'
import { BEGIN_APART, canContinue, type HandoverCandidate, VERSIONS_DIFFER } from '@/execution/handover/handover'
import { passesOfOtherRun, replayRun } from '@/execution/handover/takeOver'
import { appAlert } from '@/ui/dialogs/dialogs'
import { InfoRow, Panel, PrimaryButton, palette, SecondaryButton } from '@/ui/screenKit'

interface HandoverPanelProps {
  candidate: HandoverCandidate
  cachedVersionId: string
  onAccept: () => void
  /** The driver starts on this phone all the same, where the two have different roadbooks. */
  onBeginApart: () => void
  onDecline: () => void
}

/** The driver's run goes on elsewhere: is it to go on here? */
export function HandoverPanel({ candidate, cachedVersionId, onAccept, onBeginApart, onDecline }: HandoverPanelProps) {
  const { deviceId, lastUploadAt, passedCount, lastSeqNo } = candidate
  return (
    <Panel title="这个赛段在另一台设备上还没结束" icon="phone-portrait-outline">
      <InfoRow label="设备" value={deviceId} />
      <InfoRow label="最后上传" value={formatStartClock(lastUploadAt)?.slice(0, 5) ?? '—'} />
      <InfoRow label="已过航点" value={`${passedCount} 个${lastSeqNo ? `，到第 ${lastSeqNo} 格` : ''}`} />
      {canContinue(candidate, cachedVersionId) ? (
        <>
          <Text style={styles.note}>
            接着跑后，航点和里程从那台带过来，那台自动停。发车时间不变，换设备的时间照算。
          </Text>
          <PrimaryButton label="接着跑" icon="swap-horizontal" onPress={onAccept} />
        </>
      ) : (
        <>
          <Text style={[styles.note, styles.refusal]}>{VERSIONS_DIFFER}</Text>
          <Text style={styles.note}>航点从零开始，那台已上传的航点不受影响，那台也不会自动停。</Text>
          <PrimaryButton label={BEGIN_APART} icon="flag" onPress={onBeginApart} />
        </>
      )}
      <SecondaryButton label="不接，联系组织方" onPress={onDecline} />
    </Panel>
  )
}

interface AcceptedRunProps {
  /** The track of the other phone. */
  trackId: string
  /** Starts the stage and opens its roadbook, unless the driver has left. */
  enter: () => boolean
}

/** The driver wants to go on here, and this phone is fit for it: what was passed on the other one comes along. */
export function AcceptedRunPanel({ trackId, enter }: AcceptedRunProps) {
  const [isBusy, setIsBusy] = useState(false)
  const goOn = (passedItemIds: string[]) => {
    if (enter()) replayRun(trackId, passedItemIds)
  }

  async function enterHandover(): Promise<void> {
    setIsBusy(true)
    const passed = await passesOfOtherRun(trackId)
    setIsBusy(false)
    if (passed) return goOn(passed)
    appAlert(
      '没有取到已过的航点',
      '查不到另一台设备过了哪些航点。可以再试一次；也可以直接进入路书：已上传的过点记录不受影响，只是这台手机上的航点从零开始。',
      [
        { text: '再试一次', onPress: () => void enterHandover() },
        { text: '直接进入路书', onPress: () => goOn([]) },
        { text: '取消', style: 'cancel' },
      ],
    )
  }

  return (
    <Panel title="接着跑">
      <PrimaryButton label="回到路书，接着跑" icon="play" disabled={isBusy} onPress={() => void enterHandover()} />
    </Panel>
  )
}

const styles = StyleSheet.create({
  note: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  refusal: { fontWeight: '700', color: palette.dangerText },
})
