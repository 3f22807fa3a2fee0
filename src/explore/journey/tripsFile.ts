import { type JsonFile, jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, oneOf } from '@/server/readers'
import { recordForms } from '@/server/storedRecords'
import { type ExploreTrip, storedTrip } from '../trip/exploreTrip'
import { type UploadScope, uploadScopeOrNull } from '../trip/uploadScope'
import { fileNameOf } from './runFile'

/** How the screen of a journey is shared: more map, more roadbook, or half of each. */
export type TripLayout = 'map' | 'half' | 'book'

/** What a user has prepared and chosen; it outlasts every journey. */
export interface Trips {
  /** Trips that were fetched before a start, by their routes: with them a start works without network. */
  prepared: Record<string, ExploreTrip>
  lastUploadScope: UploadScope | null
  layout: TripLayout
}

export const NO_TRIPS: Trips = { prepared: {}, lastUploadScope: null, layout: 'half' }

const forms = recordForms(1)

type StoredTrips = Trips & { version: number; userId: string }

const fileOf = (userId: string): JsonFile<StoredTrips> =>
  jsonFile(`explore-trips/state-${fileNameOf(userId)}.json`, (value) => {
    const stored = fieldsOf(forms.read(value))
    if (stored.userId !== userId) return null
    return {
      version: forms.latest,
      userId,
      prepared: Object.fromEntries(
        Object.entries(fieldsOf(stored.prepared)).map(([routeId, trip]) => [routeId, storedTrip(trip)]),
      ),
      lastUploadScope: uploadScopeOrNull(stored.lastUploadScope),
      layout: oneOf(stored.layout, ['map', 'book'], 'half'),
    }
  })

export const saveTrips = (userId: string, trips: Trips): Promise<void> =>
  fileOf(userId).save({ version: forms.latest, userId, ...trips })

export async function loadTrips(userId: string): Promise<Trips> {
  const { prepared, lastUploadScope, layout } = (await fileOf(userId).load()) ?? NO_TRIPS
  return { prepared, lastUploadScope, layout }
}
