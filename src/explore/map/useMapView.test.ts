// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TripFix } from '../location/tripFix'
import { type MapAims, useMapView } from './useMapView'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const START = { lat: 40.14, lng: 94.66 }
const fix = (lat: number) => ({ ...START, lat, headingDeg: null }) as TripFix
const layout = (width: number, height: number) => ({ nativeEvent: { layout: { width, height } } })

function openMap(aims: Partial<MapAims>) {
  const trip = { line: [START, { lat: 40.15, lng: 94.67 }], points: [] }
  const initialProps: MapAims = { trip, here: null, thumbnail: false, fitTo: null, flyTo: null, ...aims }
  const map = renderHook(useMapView, { initialProps })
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
  change({ here: fix(40.1401) })
  await pass(1000)
  expect(map.result.current.zoom).toBe(zoom - 1)
  const moved = vi.fn()
  map.result.current.followPlace(moved)
  expect(moved.mock.lastCall?.[0]).toMatchObject({ level: zoom - 1, centre: { lat: expect.closeTo(40.1401, 6) } })
})

test('a thumbnail shows the whole route, also another one and in another size', () => {
  const { map, change } = openMap({ thumbnail: true })
  act(() => map.result.current.onLayout(layout(360, 0)))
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
  expect(map.result.current.place?.centre).toEqual({ lat: 31, lng: 101 })
})
