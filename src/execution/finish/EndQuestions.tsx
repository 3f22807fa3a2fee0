import { type ComponentProps, memo, type ReactNode } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { formatCount } from '@/ui/texts/counts'
import { useExecutionStore } from '../executionStore'
import { EarlyFinishSheet } from './EarlyFinishSheet'
import { FinishDialog } from './FinishDialog'
import type { useStageEnd } from './useStageEnd'

type Asked = ReturnType<typeof useStageEnd>['questions']
type AboutStage = Pick<ComponentProps<typeof EarlyFinishSheet>, 'stageName' | 'waypoints' | 'remainingM'>

interface EndQuestionsProps extends Asked, AboutStage {
  canFinish?: boolean
  /** What the driver has to know before a finish, with the points and the waypoints that are still to be sent. */
  facts: (points: string, passes: string) => ReactNode
}

/** Asks once more before a stage ends. While nothing is asked, a fix doesn't draw the dialogs anew. */
export const EndQuestions = memo(Questions, (before, now) => before.question === null && now.question === null)

function Questions({ question, onCancel, onConfirm, canFinish, facts, ...about }: EndQuestionsProps) {
  // The count changes with every fix, and matters while somebody looks at it.
  const pendingPoints = useIngestionStore((state) => (question ? state.pointsQueued : 0))
  const pendingPasses = useExecutionStore((state) => state.nodePassQueue.pending.length)
  return (
    <>
      <FinishDialog
        visible={question === 'finish'}
        canFinish={canFinish}
        onCancel={onCancel}
        onConfirm={() => onConfirm(null)}
      >
        {facts(formatCount(pendingPoints), formatCount(pendingPasses))}
      </FinishDialog>
      <EarlyFinishSheet
        {...about}
        visible={question === 'early'}
        pendingPoints={pendingPoints}
        pendingPasses={pendingPasses}
        onCancel={onCancel}
        onConfirm={(reason) => onConfirm({ early: true, reason })}
      />
    </>
  )
}
