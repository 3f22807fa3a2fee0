import { now } from '@/platform/clock'
import { type Fields, fieldsOf, isFields, numberOrNull, oneOf } from '@/server/readers'
import { fileNameOf, loadAllIn, ownFile } from '../ownFile'
import { type ExploreTrip, storedTrip } from '../trip/exploreTrip'
import { UPLOAD_SCOPES } from '../trip/uploadScope'
import { hasJourneysFile } from './journeysFile'

// What a user has prepared and chosen; it outlasts every journey. Each route has a file of its own, so that a dying
// battery takes one at most, and small choices are written without them.

const readChoices = (stored: Fields) => ({
  lastUploadScope: oneOf(stored.lastUploadScope, UPLOAD_SCOPES, null),
  /** How the screen of a journey is shared: more map, more roadbook, or half of each. */
  layout: oneOf(stored.layout, ['map', 'book'], 'half' as const),
})
export type TripChoices = ReturnType<typeof readChoices>
export type TripLayout = TripChoices['layout']

export interface Trips extends TripChoices {
  /** Trips that were fetched before a start, by their routes: with them a start works without network. */
  prepared: Record<string, ExploreTrip>
}

const NO_CHOICES: TripChoices = { lastUploadScope: null, layout: 'half' }
export const NO_TRIPS: Trips = { ...NO_CHOICES, prepared: {} }

const choicesFile = (userId: string) =>
  ownFile(
    userId,
    `explore-trips/choices-${fileNameOf(userId)}`,
    (stored) => ({ ...readChoices(stored), savedAt: numberOrNull(stored.savedAt) ?? 0 }),
    { hasLog: true },
  )

const folderOf = (userId: string) => `explore-trips/routes-${fileNameOf(userId)}`

const routeFile = (userId: string, name: string) =>
  ownFile(userId, `${folderOf(userId)}/${name}`, ({ trip }) => storedTrip(trip), { hasCopies: true })

const nameOf = (routeId: string) => fileNameOf(encodeURIComponent(routeId))

/** Version 1.18.0 kept everything in one file. */
const earlierFile = (userId: string) =>
  ownFile(userId, `explore-trips/state-${fileNameOf(userId)}`, (stored) => ({
    ...readChoices(stored),
    prepared: Object.values(fieldsOf(stored.prepared)).map((trip) => storedTrip(trip)),
    hasJourney: isFields(stored.journey),
  }))

export const saveRoute = (userId: string, trip: ExploreTrip): Promise<void> =>
  routeFile(userId, nameOf(trip.routeId)).save(() => ({ trip }))

export const deleteRoute = (userId: string, routeId: string): Promise<void> =>
  routeFile(userId, nameOf(routeId)).remove()

export const saveChoices = (userId: string, { lastUploadScope, layout }: TripChoices): Promise<void> =>
  choicesFile(userId).save(() => ({ lastUploadScope, layout, savedAt: now() }))

/** What was written so long ago is on the disk, whatever happens to the battery. */
const SETTLED_MS = 180_000

export async function loadTrips(userId: string): Promise<Trips> {
  const [hadJourneysFile, choices, routes, earlier] = await Promise.all([
    hasJourneysFile(userId),
    choicesFile(userId).load(),
    loadAllIn(folderOf(userId), (name) => routeFile(userId, name)),
    earlierFile(userId).load(),
  ])
  const { lastUploadScope, layout } = choices ?? earlier ?? NO_CHOICES
  const trips = [...(earlier?.prepared ?? []), ...routes]

  /** The earlier file goes when all that it holds has been elsewhere for long enough. */
  async function takeOver({ prepared, hasJourney }: NonNullable<typeof earlier>): Promise<void> {
    const untaken = prepared.filter((trip) => !routes.some(({ routeId }) => routeId === trip.routeId))
    for (const trip of untaken) await saveRoute(userId, trip)
    if (!choices || untaken.length > 0) await saveChoices(userId, { lastUploadScope, layout })
    else if (Math.abs(now() - choices.savedAt) > SETTLED_MS && (hadJourneysFile || !hasJourney)) {
      await earlierFile(userId).remove()
    }
  }
  // A full phone tries again with the next start.
  if (earlier) await takeOver(earlier).catch(() => {})
  return { lastUploadScope, layout, prepared: Object.fromEntries(trips.map((trip) => [trip.routeId, trip])) }
}
