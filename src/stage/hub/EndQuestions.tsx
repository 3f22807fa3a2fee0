/*
 * Asks the question that stands before the end of a stage: a plain confirmation for 'finish', a
 * sheet that takes a reason for 'early', and neither for another value. The caller decides which
 * one is open and gets the answer through onConfirm, as null for a plain finish or as an object
 * with the reason for an early one. The sizes of the queues are read from the stores.
 */
import { useIngestionStore } from '@/capture/ingestionStore'
import { useExecutionStore } from '@/execution/executionStore'
import { EarlyFinishSheet } from '@/execution/finish/EarlyFinishSheet'
import { FinishDialog } from '@/execution/finish/FinishDialog'
import type { useStageEnd } from '@/execution/finish/useStageEnd'
import { InfoRow } from '@/ui/screenKit'
import { formatCount } from '@/ui/texts/counts'
import { Notice } from './stageCard/stageNotices'

type EndQuestionsProps = ReturnType<typeof useStageEnd>['questions'] & { stageName: string | null }

/** Asks once more before a stage is ended from its hub. */
export function EndQuestions({ question, stageName, onCancel, onConfirm }: EndQuestionsProps) {
  // Gives 0 while no question is open, so points that join the queue during the drive don't render
  // this again.
  const pendingPoints = useIngestionStore((state) => (question ? state.pointsQueued : 0))
  const pendingPasses = useExecutionStore((state) => state.nodePassQueue.pending.length)
  return (
    <>
      <FinishDialog visible={question === 'finish'} onCancel={onCancel} onConfirm={() => onConfirm(null)}>
        <InfoRow label="赛段" value={stageName ?? '—'} />
        <InfoRow label="待补传 GPS" value={`${formatCount(pendingPoints)} 点`} />
        <InfoRow label="待补传节点" value={`${formatCount(pendingPasses)} 条`} />
        <Notice tone="warning" icon="alert-circle-outline" text="结束后本赛段无法继续，也不能再补记任何航点。" />
      </FinishDialog>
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
