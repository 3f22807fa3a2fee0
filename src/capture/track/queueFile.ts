import { now } from '@/platform/clock'
import { jsonFile } from '@/platform/jsonFile'
import { jsonWithPoints } from '../pointsJson'
import { type PersistedOfflineQueueState, readQueueRecord } from './queueRecord'

const file = jsonFile('ranvik-gps-offline-queue.json', readQueueRecord)

/** No receiver is faster. */
const MS_PER_POINT = 10
const LONGEST_DRIVE_MS = 7 * 24 * 3600 * 1000

export async function loadPersistedOfflineQueueState(): Promise<PersistedOfflineQueueState | null> {
  const record = await file.load()
  if (!record || !(await file.isOutdated())) return record
  // The disk was full, perhaps for hours, and the server may have the points of all that time: their numbers are gone.
  const missedMs = Math.min(LONGEST_DRIVE_MS, Math.max(0, now() - record.updatedAt))
  return { ...record, nextSequenceNo: record.nextSequenceNo + Math.ceil(missedMs / MS_PER_POINT) }
}

/** Takes the record's text at once; what changes later is in the next save. Rejects when it could not be written. */
export function savePersistedOfflineQueueState({ queue, ...fields }: PersistedOfflineQueueState): Promise<void> {
  const text = jsonWithPoints(fields, 'queue', queue)
  return file.saveText(() => text)
}

export const deletePersistedOfflineQueueState = (): Promise<void> => file.remove()
