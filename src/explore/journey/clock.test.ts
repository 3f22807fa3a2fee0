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
  await explore.enter(LIN)
  trip = await explore.prepare()
})

const lasted = () => Math.round(elapsedMs({ ...explore.journey, now: Date.now() }) / 1000)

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
  expect(lasted()).toBe(660)
  explore.state.pause()
  await phone.wait(30_000)
  phone.setClock(ms)
  explore.state.followClock()
  await phone.wait(30_000)
  explore.state.resume()
  await explore.drive(40)
  expect(lasted()).toBe(700)
  void explore.state.finish({ early: false, reason: null })
  server.moods.calm()
  await explore.flush()

  const [journey] = journeysOf(LIN)
  const took = Date.parse(journey?.finish?.ended_at ?? '') - Date.parse(journey?.startedAt ?? '')
  expect([Math.round(took / 1000), Math.round((journey?.pausedMs ?? 0) / 1000)]).toEqual([760, 60])
})

test('a computer that sleeps under the browser takes no time away', async () => {
  phone.countsSleep = false
  await explore.restart(LIN)
  explore.state.start(trip)
  await explore.drive(60)
  phone.setClock(HOUR_MS)
  await explore.drive(60)
  expect(lasted()).toBe(3600 + 120)
})

test('a clock that was set back while the app was closed takes no time away', async () => {
  explore.state.start(trip)
  await explore.drive(600)
  await phone.kill()
  phone.setClock(-HOUR_MS)
  await phone.launch()
  await explore.enter(LIN)
  await explore.drive(60)
  expect(lasted()).toBeGreaterThan(640)
  expect(lasted()).toBeLessThan(661)
})
