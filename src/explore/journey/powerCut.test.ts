/*
 * Plays a phone that loses power at awkward moments and checks what the app still knows once it
 * has been launched again. A run before each test leaves a finished trip behind and a prepared
 * `trip` to set off with. The tests then change the explore state, let a chosen time pass, cut the
 * power through `batteryDies` and compare the state that was read back. Some put a version 1
 * record on the disk first, or fill the disk while the app opens, so that the takeover of old data
 * goes through the same losses.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import * as disk from '../../../test/platform/files'
import type { ExploreTrip } from '../trip/exploreTrip'

// What a battery that dies leaves of a trip: all that was half a minute old.

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
let trip: ExploreTrip

// The five minutes at the end make all of this far older than half a minute, so that a test loses
// only what it does itself.
beforeEach(async () => {
  await explore.enter(LIN)
  trip = await explore.prepare()
  // An earlier trip that day.
  explore.state.start(trip)
  await explore.drive(20)
  explore.state.finish({ early: false, reason: null })
  await explore.flush()
  await phone.wait(300_000)
})

/**
 * Enters as the same user who was there before, because the state is looked up by user. A test
 * that entered as somebody else has to pass that id.
 */
async function batteryDies(userId = LIN): Promise<void> {
  await phone.losePower()
  await phone.launch()
  await explore.enter(userId)
}

/** The phone sends every ten seconds, and each answer is another record of the trip. */
async function drive(seconds: number): Promise<void> {
  // The last round takes the rest: 45 gives four rounds of 10 s and one of 5 s. A check-in falls
  // where `left` divides by 20, so 80 brings four of them, at 80, 60, 40 and 20, while 31 and 45
  // bring none. It comes before the flush and so is part of what that round sends.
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

// Without a server the finish can only come back from the phone's own disk.
test.each([31, 45, 80])('a finish is there when the battery dies %i s later', async (seconds) => {
  server.moods.unreachable()
  explore.state.start(trip)
  await drive(200)
  explore.state.finish({ early: true, reason: '下雨' })
  await phone.wait(seconds * 1000)
  await batteryDies()
  expect(explore.journey).toMatchObject({ status: 'finished', finish: { early: true } })
})

describe('routes that were taken along', () => {
  const preparedRoutes = () => Object.keys(explore.state.prepared).sort()
  // The slash would open a folder if the id went into a path as it is.
  const other = () => ({ ...trip, routeId: 'route/二' })

  /** What the start page does when it opens, and what the user taps there. */
  async function touchAll(): Promise<void> {
    void explore.state.cacheTrip(trip)
    explore.state.setLayout('map')
    await phone.settle()
  }

  test('are there when the battery dies right after a choice, and one can set off with them', async () => {
    void explore.state.cacheTrip(trip)
    void explore.state.cacheTrip(other())
    await phone.wait(300_000)
    // Writes one of the settled routes anew just before the power goes. That must cost neither the
    // old copy nor its neighbour.
    await touchAll()
    await batteryDies()
    expect(preparedRoutes()).toEqual([trip.routeId, 'route/二'].sort())
    server.moods.unreachable()
    expect(explore.state.start(explore.state.prepared[trip.routeId] as ExploreTrip)).toBe(true)
  })

  test('are there when the battery dies right after the file of 1.18.0 was taken over', async () => {
    const SUHE = 'user-suhe'
    const prepared = { [trip.routeId]: trip, 'route/二': other() }
    const record = { version: 1, userId: SUHE, prepared, lastUploadScope: 'none', layout: 'book' }
    await disk.writeText(`explore-trips/state-${SUHE}.json`, JSON.stringify(record))
    await explore.enter(SUHE)
    // The checks stand before each death: the second pass sees what a death straight after the
    // takeover left, the third what one five minutes later left.
    for (const wait of [0, 300_000, 0]) {
      expect(preparedRoutes()).toEqual([trip.routeId, 'route/二'].sort())
      expect(explore.state).toMatchObject({ lastUploadScope: 'none', layout: 'book' })
      await phone.wait(wait)
      await batteryDies(SUHE)
    }
    expect(await disk.listFiles('explore-trips')).not.toContain(`state-${SUHE}.json`)
  })

  test('outlast a takeover from 1.18.0 for which the phone had no room', async () => {
    const SUHE = 'user-suhe'
    const prepared = { [trip.routeId]: trip, 'route/二': other() }
    const record = { version: 1, userId: SUHE, prepared, lastUploadScope: 'none', layout: 'book' }
    await disk.writeText(`explore-trips/state-${SUHE}.json`, JSON.stringify(record))
    phone.diskFull = true
    await explore.enter(SUHE)
    phone.diskFull = false
    // A choice made once there is room again. It has to win over the `book` of the old file, which
    // may still be there at the next start.
    explore.state.setLayout('map')
    for (let start = 0; start < 2; start += 1) {
      await phone.wait(300_000)
      await explore.restart(SUHE)
    }
    expect(preparedRoutes()).toEqual([trip.routeId, 'route/二'].sort())
    expect(explore.state.layout).toBe('map')
  })

  test.each([
    ['with room for it', false],
    ['with none at first', true],
  ])('and a journey in one file with them outlasts the battery, on a phone %s', async (_, isFull) => {
    const SUHE = 'user-suhe'
    const at = Date.now()
    const point = { sequenceNo: 7, deviceTime: at, lat: 40.1, lng: 94.6, accuracyM: 5, speedMps: 1, isMock: false }
    const { lat, lng } = point
    // Has no `refusedPoints` and no `reached`, so reading has to cope with their absence. Its next
    // number, 8, follows its only point, 7.
    const journey = {
      clientJourneyId: 'ejfirst',
      routeId: trip.routeId,
      startedAt: at,
      status: 'running',
      points: [point],
      nextSequenceNo: 8,
      walkedM: 120,
      lastFix: { lat, lng, at },
    }
    const record = { version: 1, userId: SUHE, trip, journey, server: null, prepared: {}, layout: 'half' }
    await disk.writeText(`explore-trips/state-${SUHE}.json`, JSON.stringify(record))
    phone.diskFull = isFull
    await explore.enter(SUHE)
    phone.diskFull = false
    explore.state.setLayout('map')
    for (const wait of [300_000, 300_000, 0]) {
      expect(explore.journey).toMatchObject({ clientJourneyId: 'ejfirst', status: 'running', points: [point] })
      expect(explore.journey.walkedM).toBe(120)
      await phone.wait(wait)
      await batteryDies(SUHE)
    }
  })

  test('go a week after the end of their activity, when the server has sent another one', async () => {
    const ended = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString()
    for (const days of [6, 8]) {
      void explore.state.cacheTrip({ ...trip, routeId: `ended-${days}`, activityEndTime: ended(days) })
      await phone.settle()
    }
    // A restart alone removes nothing, not even the route that ended eight days ago. It goes after
    // another trip has been cached, while the one of six days stays.
    await explore.restart(LIN)
    expect(preparedRoutes()).toEqual(['ended-6', 'ended-8'])
    void explore.state.cacheTrip(trip)
    await phone.settle()
    await explore.restart(LIN)
    expect(preparedRoutes()).toEqual(['ended-6', trip.routeId])
  })
})
