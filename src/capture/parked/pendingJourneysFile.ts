import { isFields } from '@/frame/readers'
import { jsonFile } from '@/platform/jsonFile'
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

const file = jsonFile('ranvik-pending-journeys.json', readSnapshot)

const journeyJson = ({ points, ...rest }: PendingJourney) => jsonWithPoints(rest, 'points', points)

export const loadPendingJourneysSnapshot = (): Promise<PendingJourneysSnapshot | null> => file.load()

/** Rejects when the file could not be written. */
export function savePendingJourneys(userId: string, queue: PendingJourneyQueueState): Promise<void> {
  const journeys = queue.journeys.flatMap((journey, index) => (index === 0 ? [] : [',']).concat(journeyJson(journey)))
  const start = `{"version":1,"userId":${JSON.stringify(userId)},"queue":{"journeys":[`
  return file.saveText(() => [start, ...journeys, ']}}'])
}
