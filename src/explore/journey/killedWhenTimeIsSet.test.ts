/*
 * Plays whole trips on a simulated phone whose clock is an hour off or gets set during the trip,
 * and checks that the recorded length stays that of the driving. Each test starts a trip, drives,
 * stops the app or the phone, launches it again, enters the same user and drives on. After the
 * finish is flushed, one shared check compares the journey's start and end.
 */
import { expect, test, vi } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
const HOUR_MS = 3_600_000

// The third text also steers the test: its first words choose the extra minute, its last word the
// kill or the loss of power. Rewording a row can change what it plays.
test.each([
  ['behind', -1, 'a minute later the app is killed'],
  ['behind', -1, 'at that moment the app is killed'],
  ['ahead', 1, 'at that moment the app is killed'],
  ['behind', -1, 'ten seconds later the battery dies'],
  ['ahead', 1, 'ten seconds later the battery dies'],
])('satellites set a phone right on a trip that was an hour %s (%i), and %s', async (_, hours, what) => {
  server.state.accounts.lifetimes.access = 1e9
  phone.setClock(hours * HOUR_MS)
  await explore.restart(LIN)
  const trip = await explore.prepare()
  explore.state.start(trip)
  await explore.drive(300)
  phone.hearSatellites()
  if (what.startsWith('a minute')) await explore.drive(60)
  if (what.endsWith('killed')) await phone.kill()
  else {
    await explore.drive(10)
    await phone.losePower()
  }
  await phone.launch()
  await explore.enter(LIN)
  phone.hearSatellites()
  await explore.drive(300)
  void explore.state.finish({ early: false, reason: null })
  await explore.flush()
  expectTenMinutes()
})

function expectTenMinutes(): void {
  const [journey] = journeysOf(LIN)
  // A missing journey or end makes this NaN, which fails both comparisons below.
  const took = (Date.parse(journey?.finish?.ended_at ?? '') - Date.parse(journey?.startedAt ?? '')) / 1000
  // Runs drive from 600 s to 300 + 60 + 300 = 660 s, so a clock error of 3600 s falls far outside
  // the bounds.
  expect(took).toBeGreaterThan(590)
  expect(took).toBeLessThan(670)
}

test('a right trip keeps its length when the battery dies twice and satellites are heard before the trip is read', async () => {
  await explore.restart(LIN)
  explore.state.start(await explore.prepare())
  phone.hearSatellites()
  await explore.drive(200)
  for (let time = 0; time < 2; time += 1) {
    await phone.losePower(-HOUR_MS)
    await phone.launch()
    // Satellites come before the user is entered here; the order is the case under test.
    phone.hearSatellites()
    await explore.enter(LIN)
    await explore.drive(200)
  }
  void explore.state.finish({ early: false, reason: null })
  await explore.flush()
  expectTenMinutes()
})

test('a trip of a phone that was an hour behind keeps its length when satellites are heard while the trip is read', async () => {
  phone.setClock(-HOUR_MS)
  await explore.restart(LIN)
  explore.state.start(await explore.prepare())
  await explore.drive(300)
  await phone.restart()
  const { tripEnds } = await import('@/execution/finish/confirmedEnd')
  // The time arrives inside this awaited call, so entering the user is still under way when the
  // clock is set.
  vi.spyOn(tripEnds, 'leftOf').mockImplementation(async () => {
    phone.hearSatellites()
    return null
  })
  await explore.enter(LIN)
  await explore.drive(300)
  void explore.state.finish({ early: false, reason: null })
  await explore.flush()
  expectTenMinutes()
})

test('a right trip keeps its length when a battery that dies takes the file of the clock', async () => {
  await explore.restart(LIN)
  explore.state.start(await explore.prepare())
  phone.hearSatellites()
  await explore.drive(300)
  // With each start of the app it is written anew.
  await explore.restart(LIN)
  await explore.drive(10)
  await phone.losePower(HOUR_MS)
  await phone.launch()
  await explore.enter(LIN)
  await explore.drive(10)
  phone.hearSatellites()
  await explore.drive(300)
  void explore.state.finish({ early: false, reason: null })
  await explore.flush()
  expectTenMinutes()
})
