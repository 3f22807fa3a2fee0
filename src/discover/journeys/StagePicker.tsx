/*
 * Lets the user choose a stage of the selected event in a sheet. The rows come from the workbench
 * store, while `useStages` supplies the state of loading. A press runs `choose`, which waits for
 * `ensureRoadbook` and then closes the sheet. The choice isn't passed to the caller: the other
 * parts of the page learn of it from the store.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import type { StageTask } from '@/events/stageTasks'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { useSignedInUser } from '@/session/signedInUser'
import { ensureRoadbook } from '@/stage/hub/useStageFlows'
import { useStages } from '@/stage/useStages'
import { Glyph } from '@/ui/Glyph'
import { NotLoaded } from '@/ui/loading/NotLoaded'
import { FormSheet, FormSheetModal } from '@/ui/sheets/FormSheet'
import { palette } from '@/ui/theme'
import { stageLabel } from './useJourney'

/**
 * One shared array, because the selector below must return the same reference for the same state.
 * A new `[]` at each call would look like a change each time and could render without end.
 */
const NO_TASKS: StageTask[] = []

export function StagePicker({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  // The tasks are stored per event, so a change of `selectedEventId` switches the list by itself.
  // An event without stored tasks yields the empty list.
  const tasks = useWorkbenchStore((state) => state.stageTasksByEvent[state.selectedEventId ?? ''] ?? NO_TASKS)
  const selectedId = useWorkbenchStore((state) => state.selectedStageId)
  const eventId = useWorkbenchStore((state) => state.selectedEventId)
  const user = useSignedInUser()
  // The hook has to run at each render, so the closed sheet passes null for the user instead of
  // skipping the call.
  const loaded = useStages(visible ? user : null, eventId)
  // An id and not a flag: any value disables all the rows, and the value tells which of them shows
  // "正在准备路书…".
  const [busyId, setBusyId] = useState<string | null>(null)

  async function choose(task: StageTask) {
    // One choice at a time: a second `ensureRoadbook` must not start while the first is waiting
    // for a download or an answer.
    if (busyId !== null) return
    setBusyId(task.stage.id)
    // `ensureRoadbook` tells by itself what went wrong, and asks before a recording ends.
    await ensureRoadbook(task)
    // The picker stays mounted when it is hidden, so an id left here would keep the rows disabled
    // at the next opening.
    setBusyId(null)
    // Closes however `ensureRoadbook` resolved, since its result isn't looked at here.
    onClose()
  }

  // Stored tasks go before the state of loading: with a list at hand a failed reload isn't shown.
  // An empty list gives either the state of loading or, once that is over without an error,
  // "暂无可用赛段".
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
          // Compared with the store and not with `busyId`, so the mark moves when the selection
          // really changes, not at the press.
          const isSelected = id === selectedId
          return (
            <Pressable
              key={id}
              role="radio"
              aria-checked={isSelected}
              disabled={busyId !== null}
              onPress={() => void choose(task)}
              style={({ pressed }) => [
                styles.row,
                isSelected && styles.selected,
                (pressed || busyId === id) && styles.busy,
              ]}
            >
              <View style={styles.texts}>
                <Text style={styles.name}>{stageLabel(task.stage)}</Text>
                <Text style={styles.meta}>
                  {busyId === id ? '正在准备路书…' : `${task.roadbook.itemCount} 个节点 · V${task.roadbook.versionNo}`}
                </Text>
              </View>
              {isSelected ? <Glyph name="checkmark-circle-outline" size={20} color={palette.accent} /> : null}
            </Pressable>
          )
        })}
      </FormSheet>
    </FormSheetModal>
  )
}

/**
 * `selected` overrides the border colour of `row` and must therefore come after it in the style
 * array.
 */
const styles = StyleSheet.create({
  none: { paddingVertical: 24, textAlign: 'center', fontSize: 14, color: palette.textMuted },
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
  },
  selected: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  busy: { opacity: 0.6 },
  texts: { flex: 1, gap: 2 },
  name: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: palette.text },
  meta: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
