import { fieldsOf, textOrNull } from '@/server/readers'
import { fileNameOf, loadAllIn, ownFile } from '../ownFile'
import { type ExploreTrip, storedTrip } from '../trip/exploreTrip'
import { type LocalJourney, storedLocalJourney } from './localJourney'

// Finished journeys of which nothing was to be sent. Nobody else has them, so that each stays here, with all of its
// route, in a file of its own.

export interface WholeJourney {
  trip: ExploreTrip
  journey: LocalJourney
}

const folderOf = (userId: string) => `explore-trips/private-${fileNameOf(userId)}`

const fileOf = (userId: string, name: string) =>
  ownFile(
    userId,
    `${folderOf(userId)}/${name}`,
    ({ trip, journey }): WholeJourney | null =>
      textOrNull(fieldsOf(journey).clientJourneyId) === null
        ? null
        : { trip: storedTrip(trip), journey: storedLocalJourney(journey) },
    { hasCopies: true },
  )

/** Keeps a journey that is over, and that the server doesn't get. */
export async function keepPrivate(userId: string, trip: ExploreTrip | null, journey: LocalJourney | null) {
  if (!trip || journey?.status !== 'finished' || journey.uploadScope !== 'none') return
  await fileOf(userId, fileNameOf(journey.clientJourneyId)).save(() => ({ trip, journey }))
}

export const loadPrivate = (userId: string): Promise<WholeJourney[]> =>
  loadAllIn(folderOf(userId), (name) => fileOf(userId, name))
