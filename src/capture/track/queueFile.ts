import { jsonFile } from '@/platform/jsonFile'
import { jsonWithPoints } from '../pointsJson'
import { type PersistedOfflineQueueState, readQueueRecord } from './queueRecord'

const file = jsonFile('ranvik-gps-offline-queue.json', readQueueRecord)

export const loadPersistedOfflineQueueState = (): Promise<PersistedOfflineQueueState | null> => file.load()

/** Takes the record's text at once; what changes later is in the next save. Rejects when it could not be written. */
export function savePersistedOfflineQueueState({ queue, ...fields }: PersistedOfflineQueueState): Promise<void> {
  const text = jsonWithPoints(fields, 'queue', queue)
  return file.saveText(() => text)
}

export const deletePersistedOfflineQueueState = (): Promise<void> => file.remove()
