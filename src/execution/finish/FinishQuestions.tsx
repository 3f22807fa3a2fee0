/*
 * Chooses between the two confirmations for ending a stage, depending on which question is open,
 * and feeds both with live counts from the capture and execution stores. The plain finish confirms
 * with null, the early one with an object that carries the reason. The memo comparison skips
 * parent renders only while question is null before and after, so a newly opened dialog is drawn
 * with current props; store changes still get through.
 */
import { memo } from 'react'
import { StyleSheet, Text } from 'react-native'
import { useIngestionStore } from '@/capture/ingestionStore'
import { InfoRow } from '@/ui/screenKit'
import { formatCount } from '@/ui/texts/counts'
import { palette } from '@/ui/theme'
import { useExecutionStore } from '../executionStore'
import { EarlyFinishSheet } from './EarlyFinishSheet'
import { FinishDialog } from './FinishDialog'
import type { useStageEnd } from './useStageEnd'

/**
 * Taken from the hook's return value, so question and the two callbacks here follow any change to
 * that hook.
 */
type Asked = ReturnType<typeof useStageEnd>['questions']

interface QuestionsProps extends Asked {
  waypoints: { validated: number; total: number }
  /**
   * Null still gives a distance row in the early sheet, which drops that row only for undefined.
   */
  remainingM: number | null
  canFinish: boolean
}

/** While nothing is asked, a fix doesn't draw the dialogs anew. */
export const FinishQuestions = memo(Questions, (before, now) => before.question === null && now.question === null)

function Questions({ question, waypoints, canFinish, remainingM, onCancel, onConfirm }: QuestionsProps) {
  // The count changes with every fix, and matters while somebody looks at it.
  const pendingPoints = useIngestionStore((state) => (question ? state.pointsQueued : 0))
  const pendingPasses = useExecutionStore((state) => state.nodePassQueue.pending.length)
  // With 4 of 6 validated this is 2 and the warning is shown; at 0 the warning is left out.
  const missing = waypoints.total - waypoints.validated
  return (
    <>
      <FinishDialog
        visible={question === 'finish'}
        canFinish={canFinish}
        onCancel={onCancel}
        onConfirm={() => onConfirm(null)}
      >
        <InfoRow label="已验证航点" value={`${waypoints.validated} / ${waypoints.total}`} />
        <InfoRow label="待补传" value={`${formatCount(pendingPoints)} 个点 · ${formatCount(pendingPasses)} 条过点`} />
        {missing > 0 && <Text style={styles.warning}>还有 {missing} 个航点未验证，结束后无法补记</Text>}
      </FinishDialog>
      <EarlyFinishSheet
        visible={question === 'early'}
        stageName={null}
        waypoints={waypoints}
        remainingM={remainingM}
        pendingPoints={pendingPoints}
        pendingPasses={pendingPasses}
        onCancel={onCancel}
        onConfirm={(reason) => onConfirm({ early: true, reason })}
      />
    </>
  )
}

const styles = StyleSheet.create({
  warning: { color: palette.warningText, fontSize: 14, lineHeight: 20, fontWeight: '700' },
})
