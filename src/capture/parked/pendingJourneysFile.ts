import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { jsonWithPoints } from '../pointsJson'
import {
  isPendingJourneyQueueState,
  type PendingJourney,
  type PendingJourneyQueueState,
  storedJourney,
} from './pendingJourney'

const forms = recordForms(1)

function readSnapshot(value: unknown) {
  const { userId, queue } = fieldsOf(forms.read(value))
  if (typeof userId !== 'string' || !isPendingJourneyQueueState(queue)) return null
  return { version: forms.latest, userId, queue: { journeys: queue.journeys.map(storedJourney) } }
}

export type PendingJourneysSnapshot = NonNullable<ReturnType<typeof readSnapshot>>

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

/** @public */
export async function loadPendingJourneys(userId: string | null): Promise<PendingJourneyQueueState | null> {
  const stored = await loadPendingJourneysSnapshot()
  return stored !== null && stored.userId === userId ? stored.queue : null
}

/** @public */
export const clearPendingJourneys = (): Promise<void> => file.remove().catch(() => {})

/** Whether the file was damaged, so that the journeys came from an older copy, or are lost. */
export const werePendingJourneysDamaged = (): boolean => file.wasDamaged()

/** Takes the text at once; what changes later is in the next save. Rejects when the file could not be written. */
export function savePendingJourneys(userId: string, { journeys }: PendingJourneyQueueState): Promise<void> {
  const start = `{"version":${forms.latest},"userId":${JSON.stringify(userId)},"queue":{"journeys":`
  const text = [start, ...journeysJson(journeys), '}}']
  return file.saveText(() => text)
}
