import { jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, textOrNull } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { type ExploreTrip, storedTrip } from '../trip/exploreTrip'
import { fileNameOf, loadAllIn } from './journeysFile'
import { type LocalJourney, storedLocalJourney } from './localJourney'

// Finished journeys of which nothing was to be sent. Nobody else has them, so that each stays here, with all of its
// route, in a file of its own.

export interface WholeJourney {
  trip: ExploreTrip
  journey: LocalJourney
}

const forms = recordForms(1)

const folderOf = (userId: string) => `explore-trips/private-${fileNameOf(userId)}`

const fileOf = (userId: string, name: string) =>
  jsonFile(
    `${folderOf(userId)}/${name}.json`,
    (value): WholeJourney | null => {
      const stored = fieldsOf(forms.read(value))
      if (stored.userId !== userId || textOrNull(fieldsOf(stored.journey).clientJourneyId) === null) return null
      return { trip: storedTrip(stored.trip), journey: storedLocalJourney(stored.journey) }
    },
    { hasCopies: true },
  )

/** Keeps a journey that is over, and that the server doesn't get. */
export async function keepPrivate(userId: string, trip: ExploreTrip | null, journey: LocalJourney | null) {
  if (!trip || journey?.status !== 'finished' || journey.uploadScope !== 'none') return
  const record = { version: forms.latest, userId, trip, journey }
  await fileOf(userId, fileNameOf(journey.clientJourneyId)).saveText(() => JSON.stringify(record))
}

export const loadPrivate = (userId: string): Promise<WholeJourney[]> =>
  loadAllIn(folderOf(userId), (name) => fileOf(userId, name))
