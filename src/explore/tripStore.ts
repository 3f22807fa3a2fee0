import { create } from 'zustand'
import { type JsonFile, jsonFile } from '@/platform/jsonFile'
import { fieldsOf, isFields } from '@/server/readers'
import type { ExploreTrip } from './exploreTrip'
import { type UploadScope, uploadScopeOrNull } from './uploadScope'

interface TripData {
  /** Trips that were fetched before a start, by their routes: with them a start works without network. */
  prepared: Record<string, ExploreTrip>
  lastUploadScope: UploadScope | null
}

interface ExploreTripStore extends TripData {
  userId: string | null
  /** Whether the user's file has been read. */
  hydrated: boolean
  /** Resolves when the store holds this user's data; null for nobody. Never rejects. */
  hydrate: (userId: string | null) => Promise<void>
  cacheTrip: (trip: ExploreTrip) => void
  chooseUploadScope: (scope: UploadScope) => void
}

const VERSION = 1
const NOTHING: TripData = { prepared: {}, lastUploadScope: null }

type StoredTrips = TripData & { version: typeof VERSION; userId: string }

const fileOf = (userId: string): JsonFile<StoredTrips> =>
  jsonFile(`explore-trips/state-${userId.replace(/[^\w-]/g, '_')}.json`, (value) => {
    const stored = fieldsOf(value)
    if (stored.version !== VERSION || stored.userId !== userId) return null
    return {
      version: VERSION,
      userId,
      // Written by the app itself, from records that had passed their normaliser.
      prepared: isFields(stored.prepared) ? (stored.prepared as Record<string, ExploreTrip>) : {},
      lastUploadScope: uploadScopeOrNull(stored.lastUploadScope),
    }
  })

/** The user's explore trips on this phone. */
export const useExploreTripStore = create<ExploreTripStore>()((set, get) => {
  let reading: { userId: string | null; done: Promise<void> } | null = null

  function save() {
    const { userId, hydrated, prepared, lastUploadScope } = get()
    if (userId === null || !hydrated) return
    // Without room on the phone the trip is there for as long as the app runs.
    fileOf(userId)
      .save({ version: VERSION, userId, prepared, lastUploadScope })
      .catch(() => {})
  }

  async function read(userId: string | null) {
    const stored = userId === null ? null : await fileOf(userId).load()
    // Another user came meanwhile.
    if (get().userId !== userId) return
    const { prepared, lastUploadScope } = stored ?? NOTHING
    set({ hydrated: true, prepared, lastUploadScope })
  }

  return {
    ...NOTHING,
    userId: null,
    hydrated: false,

    hydrate(userId) {
      if (reading?.userId === userId) return reading.done
      set({ ...NOTHING, userId, hydrated: false })
      reading = { userId, done: read(userId) }
      return reading.done
    },

    cacheTrip(trip) {
      // A run may have ended long before the copy is used, so that none is kept with it.
      set({ prepared: { ...get().prepared, [trip.routeId]: { ...trip, activeJourney: null } } })
      save()
    },

    chooseUploadScope(lastUploadScope) {
      set({ lastUploadScope })
      save()
    },
  }
})
