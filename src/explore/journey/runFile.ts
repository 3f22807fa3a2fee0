import { type JsonFile, jsonFile } from '@/platform/storage/jsonFile'
import { fieldsOf, isFields, listOf, textOrNull } from '@/server/readers'
import type { ExploreTrip } from '../trip/exploreTrip'
import type { ServerJourney } from '../trip/serverJourney'
import type { LocalJourney } from './localJourney'
import { deletePointLog, logJourney, type PackedJourney, packJourney, unpackJourney } from './pointLog'

/** What the server needs to know of the trip when a journey is created there. */
export type JourneyTrip = Pick<ExploreTrip, 'routeName' | 'roadbookVersionId' | 'snapshotToken'>

/** An earlier journey of which the server refused something. It waits for another try. */
export interface RefusedJourney {
  trip: JourneyTrip
  journey: LocalJourney
}

/** The journeys of one user on this phone. */
export interface Runs {
  trip: ExploreTrip | null
  journey: LocalJourney | null
  /** The server's latest record of the journey. */
  server: ServerJourney | null
  refused: readonly RefusedJourney[]
}

export const NO_RUNS: Runs = { trip: null, journey: null, server: null, refused: [] }

const VERSION = 1

interface StoredRuns {
  trip: ExploreTrip | null
  journey: PackedJourney | null
  server: ServerJourney | null
  refused: { trip: JourneyTrip; journey: PackedJourney }[]
}

export const fileNameOf = (userId: string): string => userId.replace(/[^\w-]/g, '_')

const isJourney = (value: unknown): value is PackedJourney => textOrNull(fieldsOf(value).clientJourneyId) !== null

/** Written by the app itself, from records that had passed their normalisers. */
function readRuns(value: unknown, userId: string): StoredRuns | null {
  const stored = fieldsOf(value)
  if (stored.version !== VERSION || stored.userId !== userId) return null
  const hasRun = isFields(stored.trip) && isJourney(stored.journey)
  return {
    trip: hasRun ? (stored.trip as unknown as ExploreTrip) : null,
    journey: hasRun ? (stored.journey as unknown as PackedJourney) : null,
    server: hasRun && isFields(stored.server) ? (stored.server as unknown as ServerJourney) : null,
    refused: listOf(stored.refused).filter((one) => isJourney(fieldsOf(one).journey)) as StoredRuns['refused'],
  }
}

const files = new Map<string, JsonFile<StoredRuns>>()

function fileOf(userId: string): JsonFile<StoredRuns> {
  const path = `explore-trips/run-${fileNameOf(userId)}.json`
  const file = files.get(userId) ?? jsonFile(path, (value) => readRuns(value, userId), { hasCopies: true })
  files.set(userId, file)
  return file
}

/** A trip is by far the largest part, and stays the same all day. */
const tripTexts = new WeakMap<object, string>()

function tripText(trip: ExploreTrip | null): string {
  if (!trip) return 'null'
  const text = tripTexts.get(trip) ?? JSON.stringify(trip)
  tripTexts.set(trip, text)
  return text
}

function textOf(userId: string, { trip, journey, server, refused }: Runs): string[] {
  const rest = {
    version: VERSION,
    userId,
    journey: journey && packJourney(journey),
    server,
    refused: refused.map((one) => ({ trip: one.trip, journey: packJourney(one.journey) })),
  }
  return [JSON.stringify(rest).slice(0, -1), ',"trip":', tripText(trip), '}']
}

/** What is not in the log. */
function isSameFile(a: Runs | undefined, b: Runs): boolean {
  if (a?.trip !== b.trip || a.server !== b.server || a.refused !== b.refused) return false
  if (!a.journey || !b.journey) return a.journey === b.journey
  const { points, refusedPoints, nextSequenceNo, walkedM, lastFix, ...slow } = b.journey
  const before = a.journey
  return Object.entries(slow).every(([name, value]) => before[name as keyof LocalJourney] === value)
}

/** What the files have by now, and what they still have to get. */
const written = new Map<string, Runs>()
const waiting = new Map<string, Runs>()
let round: Promise<void> | null = null

async function write(userId: string, runs: Runs): Promise<void> {
  const before = written.get(userId)
  const journeys = [runs.journey, ...runs.refused.map(({ journey }) => journey)].filter((one) => one !== null)
  for (const journey of journeys) await logJourney(journey)
  if (!isSameFile(before, runs)) await fileOf(userId).saveText(() => textOf(userId, runs))
  written.set(userId, runs)
  const kept = new Set(journeys.map(({ clientJourneyId }) => clientJourneyId))
  for (const old of [before?.journey, ...(before?.refused ?? []).map(({ journey }) => journey)]) {
    if (old && !kept.has(old.clientJourneyId)) await deletePointLog(old.clientJourneyId)
  }
}

async function writeWaiting(): Promise<void> {
  for (const [userId] of waiting) {
    for (let runs = waiting.get(userId); runs; runs = waiting.get(userId)) {
      await write(userId, runs)
      if (waiting.get(userId) === runs) waiting.delete(userId)
    }
  }
}

/** Resolves when this is on the phone. Rejects when there is no room; it is kept until a later call finds some. */
export function saveRuns(userId: string, runs: Runs): Promise<void> {
  waiting.set(userId, runs)
  round ??= writeWaiting().finally(() => {
    round = null
  })
  return round
}

export async function loadRuns(userId: string): Promise<Runs> {
  const unsaved = waiting.get(userId)
  if (unsaved) return unsaved
  const stored = await fileOf(userId).load()
  if (!stored) return NO_RUNS
  const refused = await Promise.all(
    stored.refused.map(async ({ trip, journey }) => ({ trip, journey: await unpackJourney(journey) })),
  )
  const runs = { ...stored, refused, journey: stored.journey && (await unpackJourney(stored.journey)) }
  written.set(userId, runs)
  return runs
}
