import { performance } from 'node:perf_hooks'
import { acceptFix } from '@/explore/journey/acceptFix'
import { type Journeys, saveJourneys } from '@/explore/journey/journeysFile'
import { createLocalJourney, type LocalJourney } from '@/explore/journey/localJourney'
import type { TripFix } from '@/explore/location/tripFix'
import { fetchTrip } from '@/explore/trip/tripApi'
import { currentAccessToken } from '@/session/signedInUser'
import { LINYUAN, signIn } from '../test/accounts'
import { measure } from './figure'

// A day without network: thirty thousand points wait on the phone, and every few seconds some more have to be safe.

const POINTS = 30_000
const NEW_POINTS = 5
const ROUNDS = 41
const MOST = 0.1

function drive(journey: LocalJourney, seconds: number): LocalJourney {
  let driven = journey
  for (let second = 0; second < seconds; second += 1) {
    const at = journey.startedAt + driven.nextSequenceNo * 1000
    const place = { lat: 40.5 + driven.nextSequenceNo / 20_000, lng: 93.1 }
    const fix: TripFix = { ...place, at, arrivedAt: at, accuracyM: 4.2, headingDeg: 0, speedMps: 5.6, isMock: false }
    driven = acceptFix(driven, fix)
  }
  return driven
}

const usual = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? Number.NaN

/** How long the script thread works until the step is done; the disk's part isn't its own. */
async function busyMs(step: () => unknown): Promise<number> {
  const before = performance.eventLoopUtilization()
  await step()
  return performance.eventLoopUtilization(before).active
}

measure('explore journey', async () => {
  await signIn(LINYUAN)
  const trip = await fetchTrip('route-yadan-sunset', currentAccessToken())
  const start = createLocalJourney(trip.routeId, Date.now())
  const points = drive({ ...start, points: [] }, 2000).points
  // Driven in parts: a list that grows point by point is no part of this figure.
  let journey: LocalJourney = { ...start, nextSequenceNo: POINTS + 1 }
  journey.points = Array.from({ length: POINTS }, (_, index) => ({
    ...(points[index % points.length] as (typeof points)[0]),
    sequenceNo: index + 1,
  }))
  const runs = (): Journeys => ({ trip, journey, server: null, refused: [] })
  await saveJourneys('user-linyuan', runs())

  const saves: number[] = []
  const texts: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    journey = drive(journey, NEW_POINTS)
    const state = runs()
    saves.push(await busyMs(() => saveJourneys('user-linyuan', state)))
    texts.push(await busyMs(() => JSON.stringify(state)))
    // A check-in changes more than the track.
    if (round % 4 === 0) journey = { ...journey, lastError: String(round) }
  }
  const ratio = usual(saves) / usual(texts)
  return [
    {
      name: `Saving a journey with ${POINTS} points, ${NEW_POINTS} of them new, against its whole text`,
      value: `${(100 * ratio).toFixed(1)} % (${usual(saves).toFixed(2)} of ${usual(texts).toFixed(1)} ms)`,
      limit: `${100 * MOST} %`,
      ok: ratio <= MOST,
    },
  ]
})
