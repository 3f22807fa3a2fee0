import { RARELY_MS } from '@/server/answers'
import { useLoaded } from '@/ui/loading/useLoaded'
import { scopeOf } from '../journey/journeyCounts'
import { loadTripOf, type RefusedJourney } from '../journey/journeysFile'
import { loadPrivate, type WholeJourney } from '../journey/privateJourneys'
import { forecastFinish } from '../trip/completion'
import { normalizeJourney, type ServerJourney } from '../trip/serverJourney'
import { useExploreTripStore } from '../tripStore'
import { type FinishedJourney, ofPhone } from './journeyResult'

// Journeys that only this phone has, since nothing of them was to be sent or the server refuses them. The history shows them
// among those of the server.

export const idOf = ({ journey }: Pick<WholeJourney, 'journey'>) => journey.serverId ?? journey.clientJourneyId

export const isCalled =
  (journeyId: string) =>
  ({ journey }: Pick<WholeJourney, 'journey'>): boolean =>
    journey.serverId === journeyId || journey.clientJourneyId === journeyId

const isRefused = ({ journey }: RefusedJourney) => journey.refusal !== null && scopeOf(journey) !== 'none'

async function loadOwn(userId: string): Promise<WholeJourney[]> {
  const { refused, prepared } = useExploreTripStore.getState()
  const kept = refused.filter(isRefused).map(async ({ journey }) => {
    const trip = (await loadTripOf(journey)) ?? prepared[journey.routeId]
    return trip ? [{ trip, journey }] : []
  })
  return [...(await loadPrivate(userId)), ...(await Promise.all(kept)).flat()]
}

/** The journey behind its entry in the history; null when it isn't one of this phone's alone. */
export async function findOwn(userId: string, journeyId: string): Promise<FinishedJourney | null> {
  const found = (await loadOwn(userId)).find(isCalled(journeyId))
  return found ? ofPhone(found.trip, found.journey, null) : null
}

/** As the server would list it, had it been sent. */
function recordOf(own: WholeJourney): ServerJourney | null {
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

/** The phone's own journeys among those of the server, which may know of them that they took place. Latest first. */
export function withOwn(sent: readonly ServerJourney[], own: readonly ServerJourney[]): readonly ServerJourney[] {
  if (own.length === 0) return sent
  const ids = new Set(own.map(({ clientJourneyId }) => clientJourneyId))
  const others = sent.filter(({ clientJourneyId }) => !ids.has(clientJourneyId))
  return [...others, ...own].sort((a, b) => Date.parse(b.startedAt) - Date.parse(a.startedAt))
}

export const loadRecords = async (userId: string): Promise<readonly ServerJourney[]> =>
  (await loadOwn(userId)).map(recordOf).filter((record) => record !== null)

/** The phone's own journeys, read anew when the latest one has made way for another and when the server has taken one. */
export function useOwnRecords(userId: string, latestId: string | undefined): readonly ServerJourney[] {
  const refusedIds = useExploreTripStore(({ refused }) => refused.filter(isRefused).map(idOf).join())
  const { data } = useLoaded(`own records ${latestId} ${refusedIds}`, () => loadRecords(userId), '', {
    everyMs: RARELY_MS,
  })
  return data ?? []
}
