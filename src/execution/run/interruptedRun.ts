import { useIngestionStore } from '@/capture/ingestionStore'
import { readStoredData } from '@/capture/track/storage/restore'
import { awaitsStart, type ExecutionContext, isExecutionActive } from '../executionState'
import { loadExecutionSnapshot } from './executionSnapshot'

/**
 * The stage on which the user was driving when the app ended, or that waited for its start. It is selected again: after
 * a power cut the stored selection may be an earlier one, which would end the track.
 */
export async function interruptedRun(userId: string): Promise<ExecutionContext | null> {
  const { status, context } = (await loadExecutionSnapshot())?.state ?? {}
  if (!status || context?.userId !== userId) return null
  if (isExecutionActive(status)) return context
  if (!awaitsStart(status)) return null
  // The driver may have chosen another stage since the check.
  await readStoredData()
  return useIngestionStore.getState().trackId === context.trackId ? context : null
}
