import { useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useSignedInUser } from '@/session/signedInUser'
import { ensureRoadbook } from '@/stage/hub/useStageFlows'
import { useStages } from '@/stage/useStages'
import { ChoiceCard } from '@/ui/formKit'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { FormSheet, FormSheetModal } from '@/ui/sheets/FormSheet'
import { palette } from '@/ui/theme'
import { stageLabel } from './useJourney'

const NO_TASKS: StageTask[] = []

export function StagePicker({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const tasks = useWorkbenchStore((state) => state.stageTasksByEvent[state.selectedEventId ?? ''] ?? NO_TASKS)
  const selectedId = useWorkbenchStore((state) => state.selectedStageId)
  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  const user = useSignedInUser()
  const loaded = useStages(visible ? user : null, eventId)
  const [busyId, setBusyId] = useState<string | null>(null)

  async function choose(task: StageTask) {
    if (busyId !== null) return
    setBusyId(task.stage.id)
    // `ensureRoadbook` tells by itself what went wrong, and asks before a recording ends.
    await ensureRoadbook(task)
    setBusyId(null)
    onClose()
  }

  return (
    <FormSheetModal name="选择赛段" visible={visible} onClose={onClose}>
      <FormSheet title="选择赛段" onClose={onClose}>
        {tasks.length > 0 ? null : loaded.error || loaded.isLoading ? (
          <NotLoaded {...loaded} />
        ) : (
          <Text style={styles.none}>暂无可用赛段</Text>
        )}
        {tasks.map((task) => {
          const { id } = task.stage
          const { itemCount, versionNo } = task.roadbook
          return (
            <ChoiceCard
              key={id}
              title={stageLabel(task.stage)}
              body={busyId === id ? '正在准备路书…' : `${itemCount} 个节点 · V${versionNo}`}
              selected={id === selectedId}
              disabled={busyId !== null}
              onPress={() => void choose(task)}
            />
          )
        })}
      </FormSheet>
    </FormSheetModal>
  )
}

const styles = StyleSheet.create({
  none: { paddingVertical: 24, textAlign: 'center', fontSize: 14, color: palette.textMuted },
})
