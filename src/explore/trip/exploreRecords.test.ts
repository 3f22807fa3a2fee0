/*
 * Feeds the readers of trips, journeys, activities, routes and symbols with absent, mistyped and
 * unknown values, and checks that they give usable records instead of throwing. `toMatchObject`
 * compares just the fields it names, so a new field in a record doesn't break these tests, but a
 * changed default does. The table at the end covers the choice of the upload scope offered first.
 */
import { expect, test } from 'vitest'
import { normalizeActivityCard, normalizeActivityDetail } from '../catalogue/activityRecords'
import { normalizeRouteDetail } from '../catalogue/routeRecords'
import { normalizePointSymbol } from '../points/pointRecords'
import { normalizeTrip } from './exploreTrip'
import { normalizeJourney } from './serverJourney'
import { defaultScope, scopeAllowed } from './uploadScope'

test('an empty trip has all that a run needs to know', () => {
  const trip = normalizeTrip('nothing')
  expect(trip).toMatchObject({ routeId: '', line: [], points: [], canStart: false, activeJourney: null })
  expect(trip).toMatchObject({ minUploadScope: 'checkins', planMode: 'walk', arrowStyle: 'brand' })
  expect(trip.completion).toMatchObject({ mode: 'all', scoringMode: 'completion', fullScore: 0, ranked: true })
})

test('a trip leaves out what it can not draw', () => {
  const trip = normalizeTrip({
    line: [[94.6, 40.1], ['94.6', 40.1], [94.7, 40.2, 1100], null],
    points: [{ task: { name: '' }, photos: [{ url: '' }, { url: '/a.png' }], kind: 'view' }, 7],
    completion: { ranked: 0 },
    plan_mode: 'fly',
  })
  // Two of the four pairs are left: the longitude given as text and the null are dropped, and the
  // altitude of 1100 is cut off.
  expect(trip.line).toEqual([
    { lng: 94.6, lat: 40.1 },
    { lng: 94.7, lat: 40.2 },
  ])
  // The unknown kind "view" becomes a plain point, and an empty task name gets the default one.
  // The 7 among the points is no record and disappears, as does the photo without an address.
  expect(trip.points[0]).toMatchObject({ kind: 'point', radiusM: 60, checkin: 'none', task: { name: '任务' } })
  expect(trip.points[0]?.photos).toHaveLength(1)
  expect(trip.points).toHaveLength(1)
  // Only a real `false` takes a run out of the ranking, so 0 leaves it in.
  expect(trip.completion.ranked).toBe(true)
})

test('a journey', () => {
  const journey = normalizeJourney({
    upload_scope: 'all',
    completed: 'yes',
    board: { distance_rank: 0 },
    stamp_book: [],
    checkins: [null, {}],
    missed: [{ what: 'photo' }],
  })
  // "all" is no known scope and "yes" no boolean, so they become "full" and null. A rank of 0
  // means no board, whereas an empty array still gives a stamp book filled with zeros.
  expect(journey).toMatchObject({
    status: 'active',
    uploadScope: 'full',
    completed: null,
    board: null,
    stampBook: { city: '', collected: 0, total: 0 },
    checkins: [{ pointKey: '', verdictNote: null }],
    missed: [{ what: 'point' }],
  })
})

test('an activity', () => {
  expect(normalizeActivityCard({ audience_tags: ['亲子', 3, null] })).toMatchObject({
    audienceTags: ['亲子'],
    joinPolicy: 'open',
    scope: 'city',
    status: 'published',
  })
  const detail = normalizeActivityDetail({ routes: [{ my_progress: 'started' }] })
  expect(detail).toMatchObject({ safetyLevel: 'normal', registration: null, routes: [{ myProgress: null }] })
})

test('a route with its pictures', () => {
  const doc = ['anything']
  const route = normalizeRouteDetail({
    highlights: ['', '日落'],
    practical_info: [{ label: '停车' }, { label: '门票', value: '免费' }],
    description_doc: doc,
    inline_images: { 7: { medium_url: '/m.png', thumb_url: '/t.png' } },
  })
  // The empty highlight and the entry that has a label but no value are left out.
  expect(route).toMatchObject({ highlights: ['日落'], practicalInfo: [{ label: '门票', value: '免费' }] })
  // No large picture is given here, so the medium one stands in for it.
  expect(route.inlineImages['7']).toMatchObject({ largeUrl: '/m.png', thumbUrl: '/t.png' })
  // `toBe` asks for the very same object: the document is passed on without being read or copied.
  expect(route.descriptionDoc).toBe(doc)
})

test('a symbol needs a drawing', () => {
  expect(normalizePointSymbol({ code: 'lake' })).toBeNull()
  const symbol = { code: '', shape: 'round', color: null, viewBox: '0 0 48 48', svgBody: '<g/>' }
  // `toEqual` fixes the whole record, with "round" in place of the unknown shape and a default
  // `viewBox`.
  expect(normalizePointSymbol({ svg_body: '<g/>', shape: 'square' })).toEqual(symbol)
})

// The last choice is kept unless it is below the minimum, as "none" is below "checkins". Without a
// last choice "checkins" is offered even where "none" would be allowed, and "full" where the
// minimum asks for it.
test.each([
  [null, 'none', 'checkins'],
  ['none', 'checkins', 'checkins'],
  ['full', 'checkins', 'full'],
  [null, 'full', 'full'],
] as const)('after %s, with at least %s to send, %s is offered first', (last, minimum, expected) => {
  expect(defaultScope(last, minimum)).toBe(expected)
  expect(scopeAllowed(expected, minimum)).toBe(true)
})
