import { useEffect, useState } from 'react'
import { loadPrivate, type PrivateJourney } from '../journey/privateJourneys'
import { forecastFinish } from '../trip/completion'
import { normalizeJourney, type ServerJourney } from '../trip/serverJourney'
import { type FinishedJourney, ofPhone } from './journeyResult'

// Journeys that stay on the phone, among those that the server knows.

const idOf = ({ journey }: PrivateJourney) => journey.serverId ?? journey.clientJourneyId

/** The journey behind its entry in the history; null when it isn't one of this phone's alone. */
export async function findPrivate(userId: string, journeyId: string): Promise<FinishedJourney | null> {
  const found = (await loadPrivate(userId)).find(
    ({ journey }) => journey.serverId === journeyId || journey.clientJourneyId === journeyId,
  )
  return found ? ofPhone(found.trip, found.journey, null) : null
}

/** As the server would list it, had it been sent. */
function recordOf(own: PrivateJourney): ServerJourney | null {
  const { trip, journey } = own
  const finished = ofPhone(trip, journey, null)
  if (!finished) return null
  const { complete, score, full } = forecastFinish(trip, finished.checked, finished.done)
  const startedAt = new Date(journey.startedAt).toISOString()
  return {
    ...normalizeJourney({ status: 'finished' }),
    id: idOf(own),
    clientJourneyId: journey.clientJourneyId,
    routeId: trip.routeId,
    routeName: trip.routeName,
    activityName: trip.activityName,
    startedAt,
    distanceM: journey.walkedM,
    checkins: [...finished.checked].map((pointKey) => ({
      pointKey,
      status: 'valid',
      checkinAt: startedAt,
      source: 'auto',
      verdictNote: null,
    })),
    completed: complete,
    score,
    fullScore: full,
  }
}

/** Of a private journey the server knows no more than that there was one. Latest first. */
export function withPrivate(sent: readonly ServerJourney[], own: readonly ServerJourney[]): readonly ServerJourney[] {
  if (own.length === 0) return sent
  const ids = new Set(own.map(({ clientJourneyId }) => clientJourneyId))
  const others = sent.filter(({ clientJourneyId }) => !ids.has(clientJourneyId))
  return [...others, ...own].sort((a, b) => Date.parse(b.startedAt) - Date.parse(a.startedAt))
}

export const loadRecords = async (userId: string): Promise<readonly ServerJourney[]> =>
  (await loadPrivate(userId)).map(recordOf).filter((record) => record !== null)

/** Read anew when another journey has taken the place of the phone's latest one. */
export function usePrivateRecords(userId: string, latestId: string | undefined): readonly ServerJourney[] {
  const [records, setRecords] = useState<readonly ServerJourney[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the one before is among the records from then on.
  useEffect(() => {
    let isShown = true
    void loadRecords(userId).then((own) => isShown && setRecords(own))
    return () => {
      isShown = false
    }
  }, [userId, latestId])
  return records
}
