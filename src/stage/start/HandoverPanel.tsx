import { StyleSheet, Text } from 'react-native'
import { formatStartClock } from '@/events/startSchedule'
import { canContinue, type HandoverCandidate } from '@/execution/handover/handover'
import { InfoRow, Panel, PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { palette } from '@/ui/theme'

interface HandoverPanelProps {
  candidate: HandoverCandidate
  cachedVersionId: string
  onAccept: () => void
  onDecline: () => void
}

/** The driver's run goes on elsewhere: is it to go on here? */
export function HandoverPanel({ candidate, cachedVersionId, onAccept, onDecline }: HandoverPanelProps) {
  const { deviceId, lastUploadAt, passedCount, lastSeqNo } = candidate
  return (
    <Panel title="这个赛段在另一台设备上还没结束" icon="phone-portrait-outline">
      <InfoRow label="设备" value={deviceId} />
      <InfoRow label="最后上传" value={formatStartClock(lastUploadAt)?.slice(0, 5) ?? '—'} />
      <InfoRow label="已过航点" value={`${passedCount} 个${lastSeqNo ? `，到第 ${lastSeqNo} 格` : ''}`} />
      <Text style={styles.note}>接着跑后，航点和里程从那台带过来，那台自动停。发车时间不变，换设备的时间照算。</Text>
      {canContinue(candidate, cachedVersionId) ? (
        <PrimaryButton label="接着跑" icon="swap-horizontal" onPress={onAccept} />
      ) : (
        <Text style={[styles.note, styles.refusal]}>两台设备的路书版本不一样，不能接着跑，请联系组织方。</Text>
      )}
      <SecondaryButton label="不接，联系组织方" onPress={onDecline} />
    </Panel>
  )
}

const styles = StyleSheet.create({
  note: { fontSize: 14, lineHeight: 21, color: palette.textSoft },
  refusal: { fontWeight: '700', color: palette.dangerText },
})
