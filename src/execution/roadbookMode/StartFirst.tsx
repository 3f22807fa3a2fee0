import { router } from 'expo-router'
import { useEffect } from 'react'
import { doesSelectionEndDrive, versionAwaitingStart } from '@/capture/recordedDrive'
import { useWorkbenchStore } from '@/events/workbenchStore'
import { awaitsStart, type ExecutionContext } from '../executionState'
import { useExecutionStore } from '../executionStore'

/** The stage that was checked and waits for its start; null while something else is driven. */
export function useAwaitedStage(): ExecutionContext | null {
  const awaited = useExecutionStore(({ execution: { status, context } }) => (awaitsStart(status) ? context : null))
  return doesSelectionEndDrive() && versionAwaitingStart() === null ? null : awaited
}

/**
 * In place of the roadbook, for ways that lead here between the check and the start. The boxes would move with the car,
 * but nothing would ever start the stage, nor end it. Its start page does, by itself or by hand.
 */
export function StartFirst({ stage: { eventId, stageId } }: { stage: ExecutionContext }) {
  useEffect(() => {
    const { selectedEventId, selectEvent, selectStage } = useWorkbenchStore.getState()
    if (selectedEventId !== eventId) selectEvent(eventId)
    selectStage(stageId)
    router.replace('/stage-start')
  }, [eventId, stageId])
  return null
}
