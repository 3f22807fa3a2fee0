import { expect, test } from 'vitest'
import { createLocalJourney, finishJourney } from '../journey/localJourney'
import { normalizeTrip } from '../trip/exploreTrip'
import { normalizeJourney } from '../trip/serverJourney'
import { ofPhone, ofServer, resultOf } from './journeyResult'

const trip = normalizeTrip({
  distance_m: 19_000,
  points: [2000, 8000, 19_000].map((along_m) => ({ point_key: `${along_m}`, along_m, checkin: 'required' })),
})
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
const onPhone = { ...ended, reached: { alongM: 9300, at: 5 } }

test.each([
  ['a completed trip', ofServer(trip, sent([2000, 8000], true)), 19_000],
  ['one that ended early, as the server knows it', ofServer(trip, sent([2000, 8000], false)), 8000],
  ['one that ended early on this phone', ofPhone(trip, onPhone, null), 9300],
  ['one without a position or a check-in', ofPhone(trip, ended, null), 0],
])('%s is drawn as far as it went', (_, journey, drivenM) => {
  expect(journey && resultOf(journey).drivenM).toBe(drivenM)
})
