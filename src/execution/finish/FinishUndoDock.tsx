import { StyleSheet, View } from 'react-native'
import { shouldKeepCollecting } from '../executionState'
import { useExecutionStore } from '../executionStore'
import { FinishUndoBar } from './FinishUndoBar'
import type { useStageEnd } from './useStageEnd'

interface FinishUndoDockProps {
  end: Pick<ReturnType<typeof useStageEnd>, 'pending' | 'undo'>
  /** What the page keeps free at its foot. */
  bottom: number
}

/** At the foot of a page, for as long as the end of the stage can be taken back. */
export function FinishUndoDock({ end, bottom }: FinishUndoDockProps) {
  const isDriven = useExecutionStore((state) => shouldKeepCollecting(state.execution.status))
  return end.pending && isDriven ? (
    <View style={[styles.dock, { bottom: bottom + 12 }]}>
      <FinishUndoBar deadline={end.pending.deadline} onUndo={end.undo} style={styles.bar} />
    </View>
  ) : null
}

const styles = StyleSheet.create({
  dock: { position: 'absolute', left: 12, right: 12, alignItems: 'center', pointerEvents: 'box-none' },
  bar: { width: '100%', maxWidth: 520 },
})
