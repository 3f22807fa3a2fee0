// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { PackOptions, PackResult } from '../packs/downloadPack'
import { normalizeTrip } from '../trip/exploreTrip'
import { useTripPacks } from './useTripPacks'

/**
 * Each mocked download waits here until the test calls its end, so the test decides when it
 * finishes and with what result. Whatever is passed to end overrides DONE; nothing passed means
 * success.
 */
const downloads: { options: PackOptions; end: (result?: Partial<PackResult>) => void }[] = []
const DONE: PackResult = { failed: 0, serviceDown: false, diskFull: false, offline: false }

vi.mock('../packs/downloadPack', () => ({
  downloadPack: (options: PackOptions) =>
    new Promise((resolve) => downloads.push({ options, end: (result) => resolve({ ...DONE, ...result }) })),
}))
vi.mock('../packs/packStatus', () => ({
  mapStatus: async () => ({ total: 9, ready: 0, sizeMb: 1 }),
  photoStatus: async () => ({ total: 0, ready: 0, sizeMb: 0 }),
}))

/**
 * Holds the listener registered last; calling it plays the return of the network.
 */
const network = vi.hoisted(() => ({ returns: () => {} }))
vi.mock('@/platform/network', () => ({
  isOnline: () => true,
  onNetworkReturn: (listener: () => void) => {
    network.returns = listener
    return () => {}
  },
}))

/**
 * The line is a new array on each call, even for the same longitude, so the hook can't get by with
 * comparing references.
 */
const tripAlong = (lng: number) => ({ ...normalizeTrip({ route_id: 'r' }), line: [{ lat: 40, lng }] })

test('a map that is downloaded while its route changes is that of the new line', async () => {
  const { result, rerender } = renderHook(({ trip }) => useTripPacks(trip, 'token', false), {
    initialProps: { trip: tripAlong(93) },
  })
  // The promise is discarded on purpose: waiting for it inside act would hang, as the download
  // ends only when the test says so.
  await act(async () => void result.current.downloadMap())
  const [first] = downloads
  // The same route, read anew.
  await act(async () => rerender({ trip: tripAlong(93) }))
  expect(first?.options.shouldStop?.()).toBe(false)

  await act(async () => rerender({ trip: tripAlong(94) }))
  expect(first?.options.shouldStop?.()).toBe(true)
  await act(async () => {
    // A late report from the stopped download says 5 of 5. It must not count for the new line,
    // whose own download is running by now with nothing ready.
    first?.options.onProgress?.({ total: 5, ready: 5, sizeMb: 1, actual: true })
    first?.end()
  })
  expect(result.current).toMatchObject({ isDownloading: true, map: { ready: 0 } })
  expect(downloads[1]?.options.line).toEqual([{ lat: 40, lng: 94 }])
  await act(async () => downloads[1]?.end())
  expect(result.current).toMatchObject({ isDownloading: false, result: DONE })
})

test('photos that a lost network stopped go on when it returns', async () => {
  // The list is shared by the tests of this file, so it is emptied before counting.
  downloads.length = 0
  const trip = {
    ...tripAlong(93),
    points: normalizeTrip({ points: [{ photos: [{ url: 'https://a.cn/1.png' }] }] }).points,
  }
  const { unmount } = renderHook(() => useTripPacks(trip, 'token', false))
  // Lets the effects run: photos are fetched without anybody asking for them, unlike the map.
  await act(async () => {})
  expect(downloads).toHaveLength(1)
  // Failed photos alone start no second attempt; that waits for the network to return.
  await act(async () => downloads[0]?.end({ failed: 7 }))
  expect(downloads).toHaveLength(1)
  await act(async () => network.returns())
  expect(downloads).toHaveLength(2)
  await act(async () => downloads[1]?.end())
  // After a complete download, another return of the network has nothing left to fetch.
  await act(async () => network.returns())
  expect(downloads).toHaveLength(2)
  unmount()
})
