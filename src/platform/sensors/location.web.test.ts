// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { currentPosition } from './location'

test.each([
  ['of who has not moved for a minute, counts as now', 60_000, 5000],
  ['that is new keeps its time', 200, 200],
])('a position %s', async (_, ageMs, expectedMs) => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const position = { coords: { latitude: 40, longitude: 93 }, timestamp: Date.now() - ageMs }
  const getCurrentPosition = (onPosition: (position: object) => void) => onPosition(position)
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
  expect(Date.now() - (await currentPosition()).timestamp).toBe(expectedMs)
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
