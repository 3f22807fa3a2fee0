/*
 * Shows the confirmation for an ordinary finish, with the host's facts below a fixed text. It
 * holds no state: both buttons and the back action only call the host, which has to change visible
 * to close it.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text } from 'react-native'
import { PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { palette } from '@/ui/theme'

interface FinishDialogProps {
  visible: boolean
  /**
   * Left out or undefined counts as true, so only an explicit false disables the finish button.
   * Cancelling works either way.
   */
  canFinish?: boolean
  onCancel: () => void
  onConfirm: () => void
  /** What the driver has to know before the stage ends. */
  children: ReactNode
}

/** Asks once more before a stage ends. */
export const FinishDialog = ({ visible, canFinish = true, onCancel, onConfirm, children }: FinishDialogProps) => (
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
      {children}
    </Card>
  </CardModal>
)

const styles = StyleSheet.create({ text: { color: palette.textSoft, fontSize: 15, lineHeight: 22 } })
