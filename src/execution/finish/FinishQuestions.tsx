import { memo } from 'react'
import { useIngestionStore } from '@/capture/ingestionStore'
import { useExecutionStore } from '../executionStore'
import { EarlyFinishSheet } from './EarlyFinishSheet'
import { FinishDialog } from './FinishDialog'
import type { FinishNote } from './finishRules'

/** What is being asked: to finish at the finish, or before it. */
export type FinishQuestion = 'finish' | 'early'

interface QuestionsProps {
  question: FinishQuestion | null
  waypoints: { validated: number; total: number }
  remainingM: number | null
  canFinish: boolean
  onCancel: () => void
  onConfirm: (note: FinishNote | null) => void
}

/** While nothing is asked, a fix doesn't draw the dialogs anew. */
export const FinishQuestions = memo(Questions, (before, now) => before.question === null && now.question === null)

function Questions({ question, canFinish, remainingM, onConfirm, ...asked }: QuestionsProps) {
  // The count changes with every fix, and matters while somebody looks at it.
  const pendingPoints = useIngestionStore((state) => (question ? state.pointsQueued : 0))
  const pendingPasses = useExecutionStore((state) => state.nodePassQueue.pending.length)
  const shown = { ...asked, pendingPoints, pendingPasses }
  return (
    <>
      <FinishDialog
        {...shown}
        visible={question === 'finish'}
        canFinish={canFinish}
        onConfirm={() => onConfirm(null)}
      />
      <EarlyFinishSheet
        {...shown}
        visible={question === 'early'}
        stageName={null}
        remainingM={remainingM}
        onConfirm={(reason) => onConfirm({ early: true, reason })}
      />
    </>
  )
}
