/*
 * Plays whole trips against the dev server to check that a journey only this phone has keeps its
 * result after the next trip begins. `driveBefore` builds that situation for both tests, one with
 * a private trip and one with a refused trip. What follows reads the records after the app's
 * restart.
 */
import { expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import type { ExploreTrip } from '../trip/exploreTrip'

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'

/** A trip with one check-in, another one behind it, and a new start of the app. Gives its id. */
async function driveBefore(trip: ExploreTrip, scope?: 'none'): Promise<string> {
  explore.state.start(trip, scope)
  const { clientJourneyId } = explore.journey
  await explore.drive(20)
  explore.state.checkin({ pointKey: trip.points[0]?.pointKey ?? '', source: 'manual' })
  // Not awaited here; the flush below gives the finish its chance to be sent.
  void explore.state.finish({ early: false, reason: null })
  await explore.flush()
  // The second start has to succeed, or the first trip would still be the current one and the
  // tests would prove nothing about older journeys.
  expect(explore.state.start(trip)).toBe(true)
  await explore.flush()
  await explore.restart(LIN)
  return clientJourneyId
}

test('a trip that is not uploaded keeps its result on this phone, whatever comes after it', async () => {
  await explore.enter(LIN)
  const trip = await explore.prepare('route-dunhuang-town')
  const clientJourneyId = await driveBefore(trip, 'none')

  // Imported here because `driveBefore` has restarted the app by now; an import at the top would
  // load these modules before that.
  const { fetchMyJourneys } = await import('../trip/tripApi')
  const { currentAccessToken } = await import('@/session/signedInUser')
  const listing = fetchMyJourneys(currentAccessToken())
  await phone.settle()
  const sent = await listing
  const { findOwn, loadRecords, withOwn } = await import('./ownRecords')
  // Started without awaiting, like the listing above, so that `phone.settle()` can run while the
  // reads are under way.
  const found = findOwn(LIN, journeysOf(LIN)[0]?.id ?? '')
  const reading = loadRecords(LIN)
  await phone.settle()
  expect(await found).toMatchObject({ isPrivate: true, checked: new Set([trip.points[0]?.pointKey]) })
  const entries = withOwn(sent, await reading)
  // An equal length means the server already lists this trip and the phone's entry took its place.
  // A plain append would give one more.
  expect(entries).toHaveLength(sent.length)
  expect(entries.find((entry) => entry.clientJourneyId === clientJourneyId)).toMatchObject({
    routeName: trip.routeName,
    checkins: [{ status: 'valid' }],
    fullScore: trip.completion.fullScore,
  })
})

test('a trip that the server refuses as a whole keeps its result behind the next one, until the server has it', async () => {
  await explore.enter(LIN)
  const trip = await explore.prepare()
  // The pattern ends at `/journeys` and is limited to POST, so creating a journey is refused while
  // listing them still works. The returned function lifts the refusal.
  const calm = server.moods.refuse(422, { path: /\/me\/journeys$/, method: 'POST', detail: '不收这段旅程。' })
  const clientJourneyId = await driveBefore(trip)

  // Reads everything anew on each call, so the same check serves before and after the server takes
  // the trip.
  const entries = async () => {
    const { findOwn, loadRecords } = await import('./ownRecords')
    const found = findOwn(LIN, clientJourneyId)
    const reading = loadRecords(LIN)
    await phone.settle()
    return { found: await found, records: (await reading).map((record) => record.clientJourneyId) }
  }
  const kept = await entries()
  // Only the first trip is listed, although a second one has been started as well.
  expect(kept.records).toEqual([clientJourneyId])
  expect(kept.found).toMatchObject({ refusal: '不收这段旅程。', checked: new Set([trip.points[0]?.pointKey]) })
  expect(kept.found?.trip.points).toHaveLength(trip.points.length)

  calm()
  // The refusal has to be released before the flush, as in `sendAgain`.
  explore.state.retryRejected()
  await explore.flush()
  // Once the server has the trip, the phone no longer claims it, so the history wouldn't show it
  // twice.
  expect(await entries()).toEqual({ found: null, records: [] })
})
