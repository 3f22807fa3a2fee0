import { expect, test } from 'vitest'
import type { LocationReading, PositionPace } from './location'
import { atPace } from './positionPace'

/** Drives north at 4 m a second, with a fix each second that comes up to 40 ms early or late. */
const drive = Array.from({ length: 9 }, (_, second) => ({
  coords: { latitude: 40 + (second * 4) / 111_320, longitude: 94 },
  timestamp: 1_773_475_200_000 + second * 1000 + (second % 2 ? -40 : 40),
})) as LocationReading[]

test.each<[pace: PositionPace, seconds: number[]]>([
  [{}, [0, 1, 2, 3, 4, 5, 6, 7, 8]],
  [{ intervalMs: 1000 }, [0, 1, 2, 3, 4, 5, 6, 7, 8]],
  [{ intervalMs: 2000 }, [0, 2, 4, 6, 8]],
  [{ distanceM: 10 }, [0, 3, 6]],
  [{ intervalMs: 2000, distanceM: 5 }, [0, 2, 4, 6, 8]],
])('a pace of %o lets through the positions of the seconds %j', (pace, seconds) => {
  const heard: number[] = []
  const listener = atPace(pace, (position) => heard.push(drive.indexOf(position)))
  for (const position of drive) listener(position)
  expect(heard).toEqual(seconds)
})
