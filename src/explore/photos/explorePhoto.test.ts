/*
 * Checks which point a photo is assigned to when some candidates have no position or are minor
 * ones.
 */
import { expect, test } from 'vitest'
import { nearestPoint } from './explorePhoto'

test('a photo belongs to the nearest point that has a place and a name', () => {
  const point = (pointKey: string, lat: number | null, category = 'sight', name = pointKey) =>
    ({ pointKey, name, category, lat, lng: 94.6 }) as never
  const here = { lat: 40.1, lng: 94.6 }
  // The facility lies exactly here, but loses to any major point; of those, 0.01 degrees of
  // latitude beats 0.2. The point without a latitude drops out.
  const points = [point('lost', null), point('wc', 40.1, 'facility'), point('far', 40.3), point('near', 40.11)]
  expect(nearestPoint(points, here)).toMatchObject({ pointKey: 'near' })
  expect(nearestPoint([point('lost', null)], here)).toBeNull()
})
