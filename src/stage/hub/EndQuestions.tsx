import { StyleSheet, Text } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useExecutionStore } from '@/execution/executionStore'
import { EarlyFinishSheet } from '@/execution/finish/EarlyFinishSheet'
import type { FinishNote } from '@/execution/finish/finishRules'
import { InfoRow, PrimaryButton, SecondaryButton } from '@/ui/screenKit'
import { Card, CardButtons, CardModal } from '@/ui/sheets/CardModal'
import { formatCount } from '@/ui/texts/counts'
import { palette } from '@/ui/theme'
import { Notice } from './stageCard/stageNotices'

export type EndQuestion = 'finish' | 'early' | null

interface EndQuestionsProps {
  question: EndQuestion
  stageName: string | null
  onCancel: () => void
  onConfirm: (note: FinishNote | null) => void
}

/** Asks once more before a stage is ended from its hub. */
export function EndQuestions({ question, stageName, onCancel, onConfirm }: EndQuestionsProps) {
  const pendingPoints = useIngestionStore((state) => (question ? state.pointsQueued : 0))
  const pendingPasses = useExecutionStore((state) => state.nodePassQueue.pending.length)
  return (
    <>
      <CardModal name="结束本赛段" visible={question === 'finish'} onBack={onCancel}>
        <Card
          title="结束本赛段"
          buttons={
            <CardButtons>
              <SecondaryButton label="取消" onPress={onCancel} />
              <PrimaryButton label="结束赛段" onPress={() => onConfirm(null)} />
            </CardButtons>
          }
        >
          <Text style={styles.text}>停止采集，补传剩下的数据。点了之后 10 秒内还能撤销。</Text>
          <InfoRow label="赛段" value={stageName ?? '—'} />
          <InfoRow label="待补传 GPS" value={`${formatCount(pendingPoints)} 点`} />
          <InfoRow label="待补传节点" value={`${formatCount(pendingPasses)} 条`} />
          <Notice tone="warning" icon="alert-circle-outline" text="结束后本赛段无法继续，也不能再补记任何航点。" />
        </Card>
      </CardModal>
      <EarlyFinishSheet
        visible={question === 'early'}
        stageName={stageName}
        pendingPoints={pendingPoints}
        pendingPasses={pendingPasses}
        onCancel={onCancel}
        onConfirm={(reason) => onConfirm({ early: true, reason })}
      />
    </>
  )
}

const styles = StyleSheet.create({
  text: { fontSize: 15, lineHeight: 22, color: palette.textSoft },
})
