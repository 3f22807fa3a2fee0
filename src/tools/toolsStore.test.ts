/*
 * Runs the tools store against files on a test disk and a faked satellite module, and checks what
 * outlasts a kill, a slow disk or a wrong clock. A restart is played by loading the modules afresh
 * while the files stay, so each test calls start and hydrate in the order in which the app's next
 * run would. Satellite events reach the clock through the listener that the fake keeps, and with
 * it they move the stamps in the store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { LocationReading } from '@/platform/sensors/location'
import type { GnssEvent } from '@/platform/sensors/ranvikTime'
import * as disk from '../../test/platform/files'

const FILE = 'ranvik-tools.json'
/** For each run of the app. */
process.env.RANVIK_DOCUMENTS = disk.documentFolder
/**
 * Holds the listener that the clock registers last, so that a test can play a satellite fix by
 * calling it.
 */
const phone = { satellites: null as ((event: GnssEvent) => void) | null }

// The mock is hoisted above the imports. Its factory touches phone only inside addListener, which
// is called after phone has its value.
vi.mock('@/platform/sensors/ranvikTime', () => ({
  RanvikTime: {
    addListener: (_: string, listener: (event: GnssEvent) => void) => {
      phone.satellites = listener
      return { remove: () => {} }
    },
    startGnss: () => true,
    stopGnss: () => {},
    elapsedRealtime: () => performance.now(),
    bootCount: () => 1,
    ntpSync: () => Promise.reject(new Error('timed out')),
  },
}))

type Store = typeof import('./toolsStore').useToolsStore
let store: Store

/** The app starts again over the files that it left. */
async function start(): Promise<void> {
  // Forgets all module state, such as the save counter, the early changes and the running timer's
  // handle. Without it the import would return the same store, still hydrated.
  vi.resetModules()
  store = (await import('./toolsStore')).useToolsStore
}

beforeEach(async () => {
  // The folder is emptied before the store is loaded, or the state of the test before would be
  // read.
  for (const name of await disk.listFiles('')) await disk.deleteFile(name)
  await start()
})
afterEach(() => void vi.useRealTimers())

/**
 * Null while there is no file yet, which is why some callers read it with a question mark.
 */
const stored = async () => JSON.parse((await disk.readText(FILE)) ?? 'null')
const card = (id: string) => ({ id, name: id, targetAt: 1000, driveMs: null, actualAt: null })
const { startRegularity } = await import('./regularity/regularity')

/** So many metres to the north; a second for each ten. */
function position(metres: number): LocationReading {
  // One degree of latitude is taken as 111,194.9 metres, so 100 metres are about 0.0009 degrees.
  // The timestamp grows by 100 ms a metre, which agrees with the speed of 10 m/s.
  const coords = { latitude: 40 + metres / 111_194.9, longitude: 93, altitude: 1100, accuracy: 4, speed: 10 }
  return { coords: { ...coords, altitudeAccuracy: null, heading: 0 }, timestamp: 1_800_000_000_000 + metres * 100 }
}

test('everything stands after a crash as it stood', async () => {
  await store.getState().hydrate()
  const { updateRegularity, setControls, onLocation, setCapTarget } = store.getState()
  for (const metres of [0, 100, 200]) onLocation(position(metres))
  setControls((all) => [...all, card('TC1')])
  updateRegularity((state) => startRegularity(state, { speedKmh: 36, at: 5000, isCorrected: true }))
  // Killed before the next save is due.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // 46 settings in a row, more than the disk can finish one by one: saves that come while one
  // waits are taken up by that one.
  for (let deg = 200; deg <= 245; deg += 1) setCapTarget(deg)
  // The two-second timer is faked and never fires, so only the saves made at once can bring 245
  // into the file. setImmediate stays real and lets the disk go on.
  while ((await stored())?.capTargetDeg !== 245) await new Promise(setImmediate)
  const before = store.getState()

  await start()
  await store.getState().hydrate()
  const { trip, regularity, controls, capTargetDeg } = store.getState()
  expect([regularity, controls, capTargetDeg]).toEqual([{ ...before.regularity, hasGap: true }, [card('TC1')], 245])
  expect(trip.odometer.rawTraveledM).toBeCloseTo(200, 0)
  // The way from where the app was killed is not measured.
  store.getState().onLocation(position(5000))
  // The jump from 200 to 5000 metres adds nothing, as the first position after a restart only sets
  // the starting point. The next one adds its 100 metres.
  store.getState().onLocation(position(5100))
  expect(store.getState().regularity.distanceM).toBeCloseTo(100, 0)
})

test('a tripmaster that is set to zero takes nothing from the section', async () => {
  await store.getState().hydrate()
  const { restartTrip } = await import('./tripmaster/tripmaster')
  const { updateRegularity, updateTrip, onLocation } = store.getState()
  updateTrip((trip) => ({ ...trip, factor: 1.1 }))
  onLocation(position(0))
  updateRegularity((state) => startRegularity(state, { speedKmh: 36, at: 5000, isCorrected: true }))
  onLocation(position(100))
  updateTrip(restartTrip)
  for (const metres of [200, 300]) onLocation(position(metres))
  // The section counts all 300 metres times 1.1, which is 330. The tripmaster begins anew at its
  // first position after the reset, at 200, and counts 100 metres times 1.1, which is 110.
  expect(store.getState().regularity.distanceM).toBeCloseTo(330, 0)
  expect(store.getState().trip.odometer.rawTraveledM).toBeCloseTo(110, 0)
})

test('a total that was just set outlasts a kill in the next moment', async () => {
  await store.getState().hydrate()
  store.getState().updateTrip((trip) => ({ ...trip, factor: 1.05 }))
  await vi.waitFor(async () => expect((await stored()).trip.factor).toBe(1.05))
  const before = await disk.readText(FILE)
  store.getState().updateTrip((trip) => ({ ...trip, factor: 1.1 }))
  // The disk was too slow for the file.
  await vi.waitFor(async () => expect((await stored()).trip.factor).toBe(1.1))
  // Puts the older text back once the newer write is through; sooner, that write would replace it
  // again. The just-set file has the higher count of saves and wins at the next start.
  await disk.writeText(FILE, before ?? '')

  await start()
  await store.getState().hydrate()
  expect(store.getState().trip.factor).toBe(1.1)
  // The counter goes on from the loaded snapshot, so a new setting still counts as later than both
  // files.
  store.getState().updateTrip((trip) => ({ ...trip, factor: 1.15 }))
  await vi.waitFor(async () => expect((await stored()).trip.factor).toBe(1.15))
})

test('what comes before the stored state was read is added to it', async () => {
  await store.getState().hydrate()
  store.getState().setControls(() => [card('TC1')])
  store.getState().updateTrip((trip) => ({ ...trip, factor: 1.05 }))
  await vi.waitFor(async () => expect((await stored()).controls).toHaveLength(1))

  await start()
  // Not hydrated yet, so this works on an empty list now and is made again on the stored one,
  // which puts TC2 behind TC1.
  store.getState().setControls((all) => [...all, card('TC2')])
  store.getState().markPanelSeen()
  await store.getState().hydrate()
  expect(store.getState()).toMatchObject({ controls: [card('TC1'), card('TC2')], panelSeen: true })
  await vi.waitFor(async () => expect((await stored()).controls).toHaveLength(2))
})

/** Time passes only when the test says so. */
const stopClocks = () => vi.useFakeTimers({ toFake: ['Date', 'performance'] })

test('a start by a wrong clock moves with the first correction, once', async () => {
  // With time standing still, a stamp can only move by a correction.
  stopClocks()
  await store.getState().hydrate()
  const { acquireClock, correctedNow, isClockCorrected } = await import('./clock/clockStore')
  acquireClock()
  const at = correctedNow()
  store
    .getState()
    .updateRegularity((state) => startRegularity(state, { speedKmh: 36, at, isCorrected: isClockCorrected() }))
  store.getState().onLocation(position(0))
  store.getState().setControls(() => [{ ...card('TC1'), actualAt: at, stampedUncorrected: true }])
  const hear = (offsetMs: number) => phone.satellites?.({ kind: 'fix', offsetMs, at: Date.now() } as GnssEvent)
  // The offset of 120,000 ms puts the right time two minutes behind the phone's, and the stamps go
  // back by as much.
  hear(120_000)
  const elapsed = () => correctedNow() - (store.getState().regularity.startedAt ?? 0)
  expect(elapsed()).toBeLessThan(1000)
  expect(correctedNow() - (store.getState().trip.startedAt ?? 0)).toBeLessThan(1000)
  // The mark stampedUncorrected is gone after the move. The precision of -2 allows a difference of
  // less than 50 ms.
  expect(store.getState().controls).toEqual([{ ...card('TC1'), actualAt: expect.closeTo(at - 120_000, -2) }])
  const corrected = store.getState().regularity.startedAt
  // A second fix differs by 40 ms, but no stamp is marked as uncorrected any more, so the start
  // stays.
  hear(120_040)
  expect(store.getState().regularity.startedAt).toBe(corrected)
})

test('a start by a wrong clock outlives that somebody sets the phone', async () => {
  stopClocks()
  await store.getState().hydrate()
  const { acquireClock, correctedNow } = await import('./clock/clockStore')
  acquireClock()
  const at = correctedNow()
  store.getState().updateRegularity((state) => startRegularity(state, { speedKmh: 36, at, isCorrected: false }))
  const elapsed = () => correctedNow() - (store.getState().regularity.startedAt ?? 0)
  // Only the date jumps back by 90 seconds; the monotonic time stands, and by that the jump is
  // told from time that passed.
  vi.setSystemTime(Date.now() - 90_000)
  // A position makes the store look at the clock first, so the start has moved along before the
  // distance is worked on.
  store.getState().onLocation(position(0))
  expect(Math.abs(elapsed())).toBeLessThan(1000)
  phone.satellites?.({ kind: 'fix', offsetMs: 30_000, at: Date.now() } as GnssEvent)
  expect(Math.abs(elapsed())).toBeLessThan(1000)
})
