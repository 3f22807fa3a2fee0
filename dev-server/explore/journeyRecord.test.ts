/*
 * Checks two rules on journeys built in memory: a rank appears once a check-in is valid, and an
 * early finish does not count as progress on a route. Finishes and check-ins are written straight
 * onto the journey object, so the checks of the HTTP routes play no part.
 */
import { expect, test } from 'vitest'
import { ROUTES } from './catalogue'
import { journeyRecord } from './journeyRecord'
import { Journeys, progressOn } from './journeys'

test('a trip has a rank once a place was checked in', () => {
  const [route] = ROUTES
  const place = route?.places.find(({ checkin }) => checkin)
  if (!route || !place) throw new Error('The route has no place to check in.')
  const startedAt = '2026-07-20T08:00:00Z'
  const asked = { clientId: 'trip-1', routeId: route.id, uploadScope: 'full' as const, startedAt }
  const journey = new Journeys().start('user-linyuan', asked)
  journey.finish = { ended_at: '2026-07-20T09:00:00Z', early: true, reason: null }
  // Finished and scored, but without a valid place: the score is 0, not null, while the rank stays
  // away.
  expect(journeyRecord(journey)).toMatchObject({ score: 0, rank: null, rank_total: null, board: null })

  const { key: point_key, lat, lng } = place
  // Sent from the place's own position, so the distance is 0 and the verdict is valid.
  const checkin = { client_checkin_id: 'checkin-1', point_key, checkin_at: startedAt, lat, lng, accuracy_m: 5 }
  journey.checkins.set('checkin-1', { ...checkin, source: 'auto', media_client_ids: [] })
  expect(journeyRecord(journey)).toMatchObject({ rank: 7, rank_total: 214, board: { checkin_count: 1 } })
})

test('only who went all the way has finished a route', () => {
  const journeys = new Journeys()
  const begin = (clientId: string) => {
    // dunes is no id in ROUTES; progressOn is asked by the id alone.
    const asked = { clientId, routeId: 'dunes', uploadScope: 'full' as const, startedAt: '2026-07-20T08:00:00Z' }
    return journeys.start('user-linyuan', asked)
  }
  const progress = () => progressOn('dunes', journeys.of('user-linyuan'))
  const finish = { ended_at: '2026-07-20T09:00:00Z', reason: null }
  begin('trip-1').finish = { ...finish, early: true }
  // After an early finish the route stands as if it had not been begun.
  expect(progress()).toBeNull()
  const second = begin('trip-2')
  expect(progress()).toBe('in_progress')
  second.finish = { ...finish, early: false }
  expect(progress()).toBe('finished')
})
