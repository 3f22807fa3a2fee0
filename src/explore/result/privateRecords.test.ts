/*
 * Plays one trip that isn't uploaded, starts another and restarts the app, then checks that the
 * first result can still be read from the phone. Its record must also stand in for the server's
 * entry in the history.
 */
import { expect, test } from 'vitest'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'

const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'

test('a trip that is not uploaded keeps its result on this phone, whatever comes after it', async () => {
  await explore.enter(LIN)
  const trip = await explore.prepare('route-dunhuang-town')
  // The scope 'none' is what later makes the result private.
  explore.state.start(trip, 'none')
  const { clientJourneyId } = explore.journey
  await explore.drive(20)
  explore.state.checkin({ pointKey: trip.points[0]?.pointKey ?? '', source: 'manual' })
  void explore.state.finish({ early: false, reason: null })
  await explore.flush()
  // Pushes the finished trip out of the current place, so its result must come from the kept
  // records.
  expect(explore.state.start(trip)).toBe(true)
  await explore.flush()
  await explore.restart(LIN)

  const { fetchMyJourneys } = await import('../trip/tripApi')
  const { currentAccessToken } = await import('@/session/signedInUser')
  const listing = fetchMyJourneys(currentAccessToken())
  await phone.settle()
  const sent = await listing
  const { findPrivate, loadRecords, withPrivate } = await import('./privateRecords')
  // Both reads begin before `phone.settle()` and are awaited after it.
  const found = findPrivate(LIN, journeysOf(LIN)[0]?.id ?? '')
  const reading = loadRecords(LIN)
  await phone.settle()
  expect(await found).toMatchObject({ isPrivate: true, checked: new Set([trip.points[0]?.pointKey]) })
  const entries = withPrivate(sent, await reading)
  // The count stays the same because the phone's record replaces the server's entry with the same
  // `clientJourneyId`.
  expect(entries).toHaveLength(sent.length)
  expect(entries.find((entry) => entry.clientJourneyId === clientJourneyId)).toMatchObject({
    routeName: trip.routeName,
    checkins: [{ status: 'valid' }],
    fullScore: trip.completion.fullScore,
  })
})
