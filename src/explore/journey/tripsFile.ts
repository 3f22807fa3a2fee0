import { type JsonFile, jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, oneOf } from '@/server/readers'
import type { ExploreTrip } from '../trip/exploreTrip'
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

const VERSION = 1

type StoredTrips = Trips & { version: typeof VERSION; userId: string }

const fileOf = (userId: string): JsonFile<StoredTrips> =>
  jsonFile(`explore-trips/state-${fileNameOf(userId)}.json`, (value) => {
    const stored = fieldsOf(value)
    if (stored.version !== VERSION || stored.userId !== userId) return null
    return {
      version: VERSION,
      userId,
      // Written by the app itself, from records that had passed their normaliser.
      prepared: isFields(stored.prepared) ? (stored.prepared as Record<string, ExploreTrip>) : {},
      lastUploadScope: uploadScopeOrNull(stored.lastUploadScope),
      layout: oneOf(stored.layout, ['map', 'book'], 'half'),
    }
  })

export const saveTrips = (userId: string, trips: Trips): Promise<void> =>
  fileOf(userId).save({ version: VERSION, userId, ...trips })

export async function loadTrips(userId: string): Promise<Trips> {
  const { prepared, lastUploadScope, layout } = (await fileOf(userId).load()) ?? NO_TRIPS
  return { prepared, lastUploadScope, layout }
}
