/*
 * Checks how far a finished journey is drawn on the map and which photos count as its own.
 * Journeys from the server and from the phone pass through the same `resultOf`, so one table
 * covers both.
 */
import { expect, test } from 'vitest'
import { withMedia } from '../journey/journeyActions'
import { createLocalJourney, finishJourney, moveClock } from '../journey/localJourney'
import { storedExplorePhoto } from '../photos/explorePhoto'
import { normalizeTrip } from '../trip/exploreTrip'
import { normalizeJourney } from '../trip/serverJourney'
import { ofPhone, ofServer, photosOf, resultOf } from './journeyResult'

const trip = normalizeTrip({
  distance_m: 19_000,
  points: [2000, 8000, 19_000].map((along_m) => ({ point_key: `${along_m}`, along_m, checkin: 'required' })),
})
/**
 * The check-in at 19000 is always invalid, so `ofServer` leaves it out of `checked`. An
 * uncompleted journey with 2000 and 8000 is therefore drawn to 8000, while a completed one gets
 * the full 19000.
 */
const sent = (keys: number[], completed: boolean) =>
  normalizeJourney({
    status: 'finished',
    completed,
    checkins: [
      ...keys.map((key) => ({ point_key: `${key}`, status: 'valid' })),
      { point_key: '19000', status: 'invalid' },
    ],
  })
const ended = finishJourney(createLocalJourney('r', 0), 9, { early: true, reason: null })
/**
 * No point is checked here, so the 9300 comes from `reached` alone; `ended` has neither and gives
 * 0.
 */
const onPhone = { ...ended, reached: { alongM: 9300, at: 5 } }

test.each([
  ['a completed trip', ofServer(trip, sent([2000, 8000], true)), 19_000],
  ['one that ended early, as the server knows it', ofServer(trip, sent([2000, 8000], false)), 8000],
  ['one that ended early on this phone', ofPhone(trip, onPhone, null), 9300],
  ['one without a position or a check-in', ofPhone(trip, ended, null), 0],
])('%s is drawn as far as it went', (_, journey, drivenM) => {
  // `ofPhone` gives null for a journey without a finish, and null would fail the comparison.
  expect(journey && resultOf(journey).drivenM).toBe(drivenM)
})

test('photos belong to their trip also when the phone’s clock was set after them', () => {
  const HOUR = 3_600_000
  const photo = (id: string, at: number) =>
    storedExplorePhoto({ id, localUri: id, routeId: '', takenAt: new Date(at).toISOString() })
  // 'before' is in the journey's own media, so it counts whatever its time says. 'after' isn't
  // listed there and gets in by its time, 6 h, ahead of the finish at 7 h. 'earlier trip', at 1 h,
  // precedes the start and isn't listed.
  const records = [photo('earlier trip', HOUR), photo('before', 3 * HOUR), photo('after', 6 * HOUR)]
  const begun = createLocalJourney('', 2 * HOUR)
  const media = { kind: 'free', pointKey: null, localUri: 'before', lat: null, lng: null } as const
  const moved = moveClock(withMedia(begun, media, 'em', 3 * HOUR), 2 * HOUR, 0)
  const journey = ofPhone(trip, finishJourney(moved, 7 * HOUR, { early: false, reason: null }), null)
  expect(journey && photosOf(journey, records).map(({ id }) => id)).toEqual(['before', 'after'])
})
