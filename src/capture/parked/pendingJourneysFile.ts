import { jsonFile } from '@/platform/storage/jsonFile'
import { isFields } from '@/server/readers'
import { jsonWithPoints } from '../pointsJson'
import { isPendingJourneyQueueState, type PendingJourney, type PendingJourneyQueueState } from './pendingJourney'

export interface PendingJourneysSnapshot {
  version: 1
  /** The owner. */
  userId: string
  queue: PendingJourneyQueueState
}

function readSnapshot(value: unknown): PendingJourneysSnapshot | null {
  if (!isFields(value) || value.version !== 1 || typeof value.userId !== 'string') return null
  return isPendingJourneyQueueState(value.queue) ? { version: 1, userId: value.userId, queue: value.queue } : null
}

const file = jsonFile('ranvik-pending-journeys.json', readSnapshot, { hasCopies: true })

/** The JSON list of journeys in parts; their points may be many. */
export const journeysJson = (journeys: readonly PendingJourney[]): string[] => [
  '[',
  ...journeys.flatMap(({ points, ...rest }, index) => [
    ...(index === 0 ? [] : [',']),
    ...jsonWithPoints(rest, 'points', points),
  ]),
  ']',
]

export const loadPendingJourneysSnapshot = (): Promise<PendingJourneysSnapshot | null> => file.load()

/** Whether that came from an older copy, or from nowhere. */
export const werePendingJourneysDamaged = (): boolean => file.wasDamaged()

/** Takes the text at once; what changes later is in the next save. Rejects when the file could not be written. */
export function savePendingJourneys(userId: string, { journeys }: PendingJourneyQueueState): Promise<void> {
  const start = `{"version":1,"userId":${JSON.stringify(userId)},"queue":{"journeys":`
  const text = [start, ...journeysJson(journeys), '}}']
  return file.saveText(() => text)
}
