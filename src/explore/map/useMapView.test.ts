// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Dragging } from '@/platform/screen/dragging'
import type { TripFix } from '../location/tripFix'
import { type MapAims, useMapView } from './useMapView'

/**
 * Hoisted because `vi.mock` is lifted above the imports, and its factory needs this object. It
 * gives the tests the drag handlers to call as a finger would.
 */
const finger = vi.hoisted(() => ({}) as Dragging)
vi.mock('@/platform/screen/dragging', () => ({
  // Each render copies its handlers over the former ones, so a test calls those that see the
  // latest state. `Object.assign` gives a truthy object, so the hook's result is `{}`.
  useDragging: (_: boolean, dragging: Dragging) => Object.assign(finger, dragging) && {},
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const START = { lat: 40.14, lng: 94.66 }
const fix = (lat: number) => ({ ...START, lat, headingDeg: null }) as TripFix
const layout = (width: number, height: number) => ({ nativeEvent: { layout: { width, height } } })

/**
 * `change` lays its props over those the map opened with, not over those of an earlier `change`:
 * what is to stay changed has to be passed again.
 */
function openMap(aims: Partial<MapAims>) {
  const trip = { line: [START, { lat: 40.15, lng: 94.67 }], points: [] }
  const initialProps: MapAims = { trip, here: null, thumbnail: false, fitTo: null, flyTo: null, ...aims }
  const map = renderHook(useMapView, { initialProps })
  // The async advance lets promises settle between timers, and `act` applies the state that they
  // set.
  const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  return { map, pass, change: (next: Partial<MapAims>) => map.rerender({ ...initialProps, ...next }) }
}

test('a position that comes while the map zooms does not leave it between two zooms', async () => {
  const { map, pass, change } = openMap({ here: fix(40.14) })
  act(() => map.result.current.onLayout(layout(360, 640)))
  await pass(500)
  const { zoom } = map.result.current
  act(() => map.result.current.zoomOut())
  await pass(80)
  // Comes 80 ms into a zoom of 200 ms. The glide to the new position stops that animation, so it
  // has to take over the zoom's goal as well.
  change({ here: fix(40.1401) })
  await pass(1000)
  expect(map.result.current.zoom).toBe(zoom - 1)
  // `zoom` changes as soon as the button is pressed. Only the level of the place shows whether the
  // motion arrived there.
  const moved = vi.fn()
  map.result.current.followPlace(moved)
  expect(moved.mock.lastCall?.[0]).toMatchObject({ level: zoom - 1, centre: { lat: expect.closeTo(40.1401, 6) } })
})

test('a map that opens where the user is known to be stands at its zoom', async () => {
  // So long a route fits only from farther off than 15, so the map opens at 15 while the state
  // still holds its first 16. Following starts in the same round of effects and must not take the
  // 16.
  const trip = { line: [START, { lat: 40.3, lng: 94.9 }], points: [] }
  const { map, pass } = openMap({ here: fix(40.14), trip })
  act(() => map.result.current.onLayout(layout(360, 640)))
  await pass(1000)
  expect(map.result.current.place?.level).toBe(map.result.current.zoom)
})

test('a map that opens anew, as after turning the phone, does not repeat an earlier flight', async () => {
  const far = { point: { lat: 41, lng: 95 }, nonce: 1 }
  const { map, pass, change } = openMap({ here: fix(40.14), flyTo: far })
  act(() => map.result.current.onLayout(layout(360, 640)))
  await pass(500)
  // The flight numbered 1 was there when the map opened, so it counts as flown.
  expect(map.result.current.place?.centre.lat).toBe(40.14)
  // The same point with a new number is a new request.
  change({ here: fix(40.14), flyTo: { ...far, nonce: 2 } })
  await pass(500)
  expect(map.result.current.place?.centre.lat).toBe(41)
})

test('the map does not run away under a finger that holds it still', async () => {
  const { map, pass } = openMap({ here: fix(40.14) })
  act(() => map.result.current.onLayout(layout(360, 640)))
  await pass(500)
  const isFollowing = () => !map.result.current.mayFollow
  act(() => finger.onStart())
  act(() => finger.onMove(40, 0))
  // Longer than the 10 seconds after which the map follows again. Moves don't renew that time, so
  // it is the held finger alone that keeps the map here.
  await pass(15_000)
  expect(isFollowing()).toBe(false)
  act(() => finger.onEnd(0, 0))
  // The wait counts from the release: 9 seconds are too few, 11 are enough, with a look each
  // second.
  await pass(9000)
  expect(isFollowing()).toBe(false)
  await pass(2000)
  expect(isFollowing()).toBe(true)
})

test('what has to be in view is fitted anew when the screen was turned, not when a panel grows', () => {
  const fitTo = [START, { lat: 40.15, lng: 94.9 }]
  const { map } = openMap({ fitTo })
  const zoomIn = (width: number, height: number) => {
    act(() => map.result.current.onLayout(layout(width, height)))
    return map.result.current.zoom
  }
  const upright = zoomIn(360, 640)
  act(() => map.result.current.zoomIn())
  // The width is the same, so nothing is fitted and the step of the button remains.
  expect(zoomIn(360, 620)).toBe(upright + 1)
  expect(zoomIn(800, 300)).toBeGreaterThan(upright)
})

test('a thumbnail shows the whole route, also another one and in another size', () => {
  const { map, change } = openMap({ thumbnail: true })
  act(() => map.result.current.onLayout(layout(360, 0)))
  // Without a height there is nothing to fit to, so no place is given.
  expect(map.result.current.place).toBeNull()
  act(() => map.result.current.onLayout(layout(360, 200)))
  const { zoom } = map.result.current
  act(() => map.result.current.onLayout(layout(1440, 800)))
  expect(map.result.current.zoom).toBeGreaterThan(zoom)
  change({
    thumbnail: true,
    trip: {
      line: [
        { lat: 30, lng: 100 },
        { lat: 32, lng: 102 },
      ],
      points: [],
    },
  })
  // The middle of the new route: (30 + 32) / 2 and (100 + 102) / 2.
  expect(map.result.current.place?.centre).toEqual({ lat: 31, lng: 101 })
})
