/*
 * Moves the simulated phone's clock during trips and checks that their length follows the time
 * that really passed. Each trip is driven for known seconds, and the app's elapsed time is
 * compared with their sum; most tests then finish, flush and compare what the server got.
 * Restarts, kills and a loss of power come between, since the app must then carry on from what it
 * has saved.
 */
import { beforeEach, expect, test } from 'vitest'
import { devServer } from '../../../test/devServer'
import { ExplorePhone, journeysOf } from '../../../test/explorePhone'
import { freshPhone } from '../../../test/phone'
import { elapsedMs } from '../trip/completion'
import type { ExploreTrip } from '../trip/exploreTrip'

// Somebody sets the phone's clock while a trip is under way.

const server = devServer()
const phone = freshPhone()
const explore = new ExplorePhone(phone)
const LIN = 'user-linyuan'
const HOUR_MS = 3_600_000
let trip: ExploreTrip

beforeEach(async () => {
  // With so long a lifetime the access token outlasts the clock changes of up to five days.
  server.state.accounts.lifetimes.access = 1e9
  await explore.enter(LIN)
  trip = await explore.prepare()
})

async function lasted(): Promise<number> {
  const { now } = await import('@/platform/clock')
  return Math.round(elapsedMs({ ...explore.journey, now: now() }) / 1000)
}

/** How long the server's only trip took, with its pauses. */
function onServer(): [seconds: number, paused: number] {
  // The first number runs from start to end with the pauses in it. A missing end gives NaN, which
  // fails the comparison.
  const [journey] = journeysOf(LIN)
  const took = Date.parse(journey?.finish?.ended_at ?? '') - Date.parse(journey?.startedAt ?? '')
  return [Math.round(took / 1000), Math.round((journey?.pausedMs ?? 0) / 1000)]
}

test.each([
  ['back, and the server has the start', -HOUR_MS, true],
  ['back, without network', -HOUR_MS, false],
  ['forward, and the server has the start', HOUR_MS / 4, true],
])('the clock is set %s: the trip and its pause last as long as they did', async (_, ms, hasNetwork) => {
  if (!hasNetwork) server.moods.unreachable()
  explore.state.start(trip)
  await explore.drive(600)
  phone.setClock(ms)
  await explore.drive(60)
  expect(await lasted()).toBe(660)
  explore.state.pause()
  await phone.wait(30_000)
  // The change falls in the middle of the pause, so its 60 s can't be had by subtracting two
  // readings of the clock.
  phone.setClock(ms)
  await phone.wait(30_000)
  explore.state.resume()
  await explore.drive(40)
  expect(await lasted()).toBe(700)
  void explore.state.finish({ early: false, reason: null })
  server.moods.calm()
  await explore.flush()

  // 600 + 60 + 40 s of driving and 60 s of pause make 760.
  expect(onServer()).toEqual([760, 60])
})

test('a computer that sleeps under the browser takes no time away', async () => {
  phone.countsSleep = false
  await explore.restart(LIN)
  explore.state.start(trip)
  await explore.drive(60)
  phone.setClock(HOUR_MS)
  await explore.drive(60)
  // Here the jump counts as time: with countsSleep off, an hour forward is taken for an hour
  // asleep, between two drives of 60 s.
  expect(await lasted()).toBe(3600 + 120)
})

test.each([
  ['the clock is set back', async () => phone.setClock(-HOUR_MS)],
  ['the clock is set forward', async () => phone.setClock(HOUR_MS)],
  ['the clock is set right by satellites', () => phone.hearSatellites()],
  [
    'the clock is set by satellites, then by hand',
    async () => {
      phone.hearSatellites()
      phone.setClock(-5 * 24 * HOUR_MS)
    },
  ],
])(
  'a phone is an hour behind, then %s: on the road and after a restart the trip lasts as long as it did',
  async (_, happen) => {
    // The clock is wrong before the start, so the start itself is stamped an hour early.
    phone.setClock(-HOUR_MS)
    await explore.restart(LIN)
    explore.state.start(trip)
    await explore.drive(300)
    await happen()
    await explore.drive(300)
    await phone.kill()
    // The same change comes again while the app is dead, when nothing can watch the clock.
    await happen()
    await phone.launch()
    await explore.enter(LIN)
    await explore.drive(60)
    expect(await lasted()).toBe(660)
    void explore.state.finish({ early: false, reason: null })
    await explore.flush()
    expect(onServer()).toEqual([660, 0])
  },
)

test.each([true, false])(
  'a dead battery, and a clock that is five days behind: satellites heard before: %j',
  async (isSure) => {
    if (isSure) phone.hearSatellites()
    explore.state.start(trip)
    await explore.drive(600)
    await phone.losePower()
    await phone.wait(600_000)
    phone.setClock(-5 * 24 * HOUR_MS)
    await phone.launch()
    await explore.enter(LIN)
    await explore.drive(60)
    phone.hearSatellites()
    await explore.drive(60)
    // The time without power counts where the start had the right time.
    const expected = isSure ? 1320 : 720
    // 600 + 60 + 60 s of driving make 720, and the 600 s without power make 1320. The margin
    // allows for what is lost or added around the power cut.
    expect(Math.abs((await lasted()) - expected)).toBeLessThan(40)
    void explore.state.finish({ early: false, reason: null })
    await explore.flush()
    expect(Math.abs(onServer()[0] - expected)).toBeLessThan(40)
  },
)

test('a phone that is a day ahead can go on after a pause, once satellites were heard', async () => {
  phone.setClock(24 * HOUR_MS)
  await explore.restart(LIN)
  phone.hearSatellites()
  // This end is an hour away by the right time, but 23 hours past by the phone's clock, so
  // resume() goes through only if it judges by the corrected time, also after a restart.
  explore.state.start({ ...trip, activityEndTime: new Date(phone.rightNow + HOUR_MS).toISOString() })
  await explore.drive(10)
  explore.state.pause()
  await explore.restart(LIN)
  explore.state.resume()
  expect(explore.journey.status).toBe('running')
})
