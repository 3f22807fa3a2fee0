import { StyleSheet, Text } from 'react-native'
import { InfoRow, PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { formatCount } from '@/ui/texts/counts'
import { palette } from '@/ui/theme'

interface FinishDialogProps {
  visible: boolean
  waypoints: { validated: number; total: number }
  pendingPoints: number
  pendingPasses: number
  canFinish: boolean
  onCancel: () => void
  onConfirm: () => void
}

/** Asks once more before a stage ends. */
export function FinishDialog(props: FinishDialogProps) {
  const { visible, waypoints, pendingPoints, pendingPasses, canFinish, onCancel, onConfirm } = props
  const missing = waypoints.total - waypoints.validated
  return (
    <CardModal name="结束本赛段" visible={visible} onBack={onCancel}>
      <Card
        title="结束本赛段"
        buttons={
          <CardButtons>
            <SecondaryButton label="取消" onPress={onCancel} />
            <PrimaryButton label="结束赛段" disabled={!canFinish} onPress={onConfirm} />
          </CardButtons>
        }
      >
        <Text style={styles.text}>停止采集，补传剩下的数据。点了之后 10 秒内还能撤销。</Text>
        <InfoRow label="已验证航点" value={`${waypoints.validated} / ${waypoints.total}`} />
        <InfoRow label="待补传" value={`${formatCount(pendingPoints)} 个点 · ${formatCount(pendingPasses)} 条过点`} />
        {missing > 0 && <Text style={styles.warning}>还有 {missing} 个航点未验证，结束后无法补记</Text>}
      </Card>
    </CardModal>
  )
}

const styles = StyleSheet.create({
  text: { color: palette.textSoft, fontSize: 15, lineHeight: 22 },
  warning: { color: palette.warningText, fontSize: 14, lineHeight: 20, fontWeight: '700' },
})
