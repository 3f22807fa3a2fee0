import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import type { ExploreTrip } from '../trip/exploreTrip'

// What a battery that dies leaves of a trip: all that was half a minute old.

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
let trip: ExploreTrip

beforeEach(async () => {
  await explore.enter(LIN)
  const { fetchTrip } = await import('../trip/tripApi')
  const { currentAccessToken } = await import('@/session/signedInUser')
  const asked = fetchTrip('route-yadan-sunset', currentAccessToken())
  await phone.settle()
  trip = await asked
  // An earlier trip that day.
  explore.state.start(trip)
  await explore.drive(20)
  explore.state.finish({ early: false, reason: null })
  await explore.flush()
  await phone.wait(300_000)
})

async function batteryDies(): Promise<void> {
  await phone.losePower()
  await phone.launch()
  await explore.enter(LIN)
}

/** The phone sends every ten seconds, and each answer is another record of the trip. */
async function drive(seconds: number): Promise<void> {
  for (let left = seconds; left > 0; left -= 10) {
    await explore.drive(Math.min(10, left))
    if (left % 20 === 0) explore.state.checkin({ pointKey: trip.points[0]?.pointKey ?? '', source: 'manual' })
    await explore.flush()
  }
}

test.each([31, 45, 80])('a start is there when the battery dies %i s later', async (seconds) => {
  explore.state.start(trip)
  const { clientJourneyId } = explore.journey
  await drive(seconds)
  await batteryDies()
  expect(explore.journey).toMatchObject({ clientJourneyId, status: 'running' })
  expect(explore.state.trip?.points).toHaveLength(trip.points.length)
})

test.each([31, 45, 80])('a finish is there when the battery dies %i s later', async (seconds) => {
  server.moods.unreachable()
  explore.state.start(trip)
  await drive(200)
  explore.state.finish({ early: true, reason: '下雨' })
  await phone.wait(seconds * 1000)
  await batteryDies()
  expect(explore.journey).toMatchObject({ status: 'finished', finish: { early: true } })
})
