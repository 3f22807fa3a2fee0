import { numberAfterGap } from '@/capture/trackPoint'
import { listFiles } from '@/platform/storage/files'
import { jsonFile } from '@/platform/storage/jsonFile'
import { type Fields, fieldsOf, isFields, listOf, textOrNull } from '@/server/readers'
import { withDefaults } from '@/server/storedRecords'
import { fileNameOf, ownFile } from '../ownFile'
import { type ExploreTrip, storedTrip } from '../trip/exploreTrip'
import { type ServerJourney, storedServerJourney } from '../trip/serverJourney'
import { type LocalJourney, storedLocalJourney } from './localJourney'
import { deletePointLog, logJourney, type PackedJourney, packJourney, unpackJourney } from './pointLog'

/** What the server needs to know of the trip when a journey is created there. */
export type JourneyTrip = Pick<ExploreTrip, 'routeName' | 'roadbookVersionId' | 'snapshotToken'>

/** An earlier journey of which the server refused something. It waits for another try. */
export interface RefusedJourney {
  trip: JourneyTrip
  journey: LocalJourney
}

/** The journeys of one user on this phone. */
export interface Journeys {
  trip: ExploreTrip | null
  journey: LocalJourney | null
  /** The server's latest record of the journey. */
  server: ServerJourney | null
  refused: readonly RefusedJourney[]
}

export const NO_JOURNEYS: Journeys = { trip: null, journey: null, server: null, refused: [] }

interface StoredJourneys {
  /** Version 1.18.0 kept it here; it has a file of its own since. */
  trip: ExploreTrip | null
  journey: PackedJourney | null
  server: ServerJourney | null
  refused: { trip: JourneyTrip; journey: PackedJourney }[]
}

const NO_TRIP: JourneyTrip = { routeName: '', roadbookVersionId: '', snapshotToken: null }

const readJourney = (value: unknown): PackedJourney | null =>
  textOrNull(fieldsOf(value).clientJourneyId) === null ? null : (storedLocalJourney(value) as unknown as PackedJourney)

function readJourneys(stored: Fields): StoredJourneys {
  const journey = readJourney(stored.journey)
  return {
    trip: isFields(stored.trip) ? storedTrip(stored.trip) : null,
    journey,
    server: journey && isFields(stored.server) ? storedServerJourney(stored.server) : null,
    refused: listOf(stored.refused).flatMap((one) => {
      const { trip, journey: refused } = fieldsOf(one)
      const read = readJourney(refused)
      return read ? [{ trip: withDefaults(trip, NO_TRIP), journey: read }] : []
    }),
  }
}

const journeysFileName = (userId: string) => `run-${fileNameOf(userId)}`

/** Without this file the journey may stand in that of an earlier version alone. */
export const hasJourneysFile = (userId: string): Promise<boolean> =>
  listFiles('explore-trips').then(
    (names) => names.includes(`${journeysFileName(userId)}.json`),
    () => false,
  )

const fileOf = (userId: string) =>
  ownFile(userId, `explore-trips/${journeysFileName(userId)}`, readJourneys, { hasLog: true })

/** The route is by far the largest part, and the same all day: its file is written once, and goes with the journey. */
const tripFile = ({ clientJourneyId }: Pick<LocalJourney, 'clientJourneyId'>) =>
  jsonFile(`explore-trips/trip-${fileNameOf(clientJourneyId)}.json`, (value) =>
    isFields(value) ? storedTrip(value) : null,
  )

const packed = ({ journey, server, refused }: Journeys): Omit<StoredJourneys, 'trip'> => ({
  journey: journey && packJourney(journey),
  server,
  refused: refused.map((one) => ({ trip: one.trip, journey: packJourney(one.journey) })),
})

/** Whether the file has all of it already, apart from what stands in the log. */
function isSameFile(a: Journeys | undefined, b: Journeys): boolean {
  if (a?.server !== b.server || a.refused !== b.refused) return false
  if (!a.journey || !b.journey) return a.journey === b.journey
  const { points, refusedPoints, nextSequenceNo, walkedM, lastFix, reached, ...slow } = b.journey
  const before = a.journey
  return Object.entries(slow).every(([name, value]) => before[name as keyof LocalJourney] === value)
}

/** What the files have by now, and what they still have to get. */
const written = new Map<string, Journeys>()
const waiting = new Map<string, Journeys>()
let round: Promise<void> | null = null

async function write(userId: string, all: Journeys): Promise<void> {
  const before = written.get(userId)
  const journeys = [all.journey, ...all.refused.map(({ journey }) => journey)].filter((one) => one !== null)
  for (const journey of journeys) await logJourney(journey)
  const isSameJourney = before?.journey?.clientJourneyId === all.journey?.clientJourneyId
  if (all.journey && all.trip && !(isSameJourney && before?.trip === all.trip)) {
    await tripFile(all.journey).save(all.trip)
  }
  if (!isSameFile(before, all)) await fileOf(userId).save(() => packed(all))
  written.set(userId, all)
  const kept = new Set(journeys.map(({ clientJourneyId }) => clientJourneyId))
  for (const old of [before?.journey, ...(before?.refused ?? []).map(({ journey }) => journey)]) {
    if (!old || kept.has(old.clientJourneyId)) continue
    await deletePointLog(old.clientJourneyId)
    await tripFile(old).remove()
  }
}

/** The whole route of a journey that made way for another; `Journeys` has it of the latest one alone. */
export const loadTripOf = (journey: LocalJourney): Promise<ExploreTrip | null> => tripFile(journey).load()

async function writeWaiting(): Promise<void> {
  for (const [userId] of waiting) {
    for (let all = waiting.get(userId); all; all = waiting.get(userId)) {
      await write(userId, all)
      if (waiting.get(userId) === all) waiting.delete(userId)
    }
  }
}

/** Resolves when the runs are on the phone. Rejects when there is no room; the next call writes them as well. */
export function saveJourneys(userId: string, all: Journeys): Promise<void> {
  waiting.set(userId, all)
  round ??= writeWaiting().finally(() => {
    round = null
  })
  return round
}

/** The first versions kept everything of a user in one file, a journey with all its points. */
const wholeFile = (userId: string) =>
  ownFile(userId, `explore-trips/state-${fileNameOf(userId)}`, (record): Journeys => {
    const stored = readJourneys(record)
    if (!stored.journey) return NO_JOURNEYS
    // What was sent after the last save has numbers that the file doesn't know.
    const journey = {
      ...storedLocalJourney(record.journey),
      nextSequenceNo: numberAfterGap(stored.journey.nextSequenceNo),
    }
    return { ...stored, trip: stored.trip ?? storedTrip({ routeId: journey.routeId }), journey, refused: [] }
  })

export async function loadJourneys(userId: string): Promise<Journeys> {
  const unsaved = waiting.get(userId)
  if (unsaved) return unsaved
  const stored = await fileOf(userId).load()
  if (!stored) {
    const taken = await wholeFile(userId).load()
    if (taken?.journey) await saveJourneys(userId, taken).catch(() => {})
    return taken ?? NO_JOURNEYS
  }
  const refused = await Promise.all(
    stored.refused.map(async ({ trip, journey }) => ({ trip, journey: await unpackJourney(journey) })),
  )
  const journey = stored.journey && (await unpackJourney(stored.journey))
  const own = journey && (await tripFile(journey).load())
  // Without its route a journey can still be sent and ended.
  const trip = own ?? stored.trip ?? (journey && storedTrip({ routeId: journey.routeId }))
  const all = { ...stored, refused, journey, trip }
  written.set(userId, { ...all, trip: own })
  return all
}
