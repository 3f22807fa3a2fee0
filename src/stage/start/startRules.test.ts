/*
 * Tests the start rules on plain values, without a phone or a server: which box of a roadbook is
 * the start, how near a car has to be to it, and how that is put into words. The last test covers
 * where a second phone takes up a run.
 */
import { describe, expect, test } from 'vitest'
import { resumePointFromPasses } from '@/execution/handover/handover'
import {
  canAutoStart,
  describeStartZone,
  findStartNode,
  formatDistance,
  resolveStartZone,
} from '@/execution/roadbook/startZone'
import { box as plainBox } from '../../../test/roadbookBoxes'

/**
 * Each box has a place unless a test takes it away, since a start without one is passed over.
 */
const box = (fields: Parameters<typeof plainBox>[0]) => plainBox({ lat: 40, lng: 94, ...fields })

/**
 * Degrees of latitude to a metre: 60 m are about 0.00054°.
 */
const METRES_NORTH = 1 / 111_195

describe('the start node', () => {
  // Any one of these fields is enough, and capitals and outer spaces don't matter.
  test.each([
    [{ openrallyType: 'dss' }],
    [{ controlPointType: ' Start-Selective-Section ' }],
    [{ roadbookSymbolCode: ' DEPARTURE ' }],
    [{ symbols: [{ region: 'notes', rule_params: { waypoint_type: 'dss' } }] }],
  ])('%j names one', (changes) => {
    expect(findStartNode([box({ id: 7 }), box({ id: 8, ...changes })])?.id).toBe(8)
  })

  test('one without a place gives way to the next', () => {
    const unplaced = box({ id: 2, openrallyType: 'dss', lat: null })
    expect(findStartNode([unplaced, box({ id: 3, openrallyType: 'dss' })])?.id).toBe(3)
    expect(findStartNode([unplaced])).toBeNull()
  })
})

describe('the start zone', () => {
  const start = box({ openrallyType: 'dss', matchRadiusM: 60 })
  // A fix due south of the start, with the car heading east.
  const from = (metresSouth: number, fix = {}) => ({
    lat: 40 - metresSouth * METRES_NORTH,
    lng: 94,
    headingDeg: 90,
    speedMps: 1.5,
    ...fix,
  })

  // One metre to either side of both limits: the box's own radius of 60 m, and 800 m.
  test.each([
    [59, 'inside'],
    [61, 'approaching'],
    [799, 'approaching'],
    [801, 'far'],
  ])('%i m away is %s', (metres, zone) => {
    expect(resolveStartZone({ startNode: start, fix: from(metres) })?.zone).toBe(zone)
  })

  test('without a radius nobody is inside', () => {
    const zone = resolveStartZone({ startNode: { ...start, matchRadiusM: null }, fix: from(0) })
    expect(zone).toMatchObject({ zone: 'approaching', validationRadiusM: null })
    expect(canAutoStart(zone)).toBe(false)
  })

  test('the arrow turns with the car once it moves', () => {
    // The start lies north, at 0°, and the car points to 90°, which leaves 270°. Below 1.5 m/s the
    // heading is ignored, and the bearing stays 0°.
    expect(resolveStartZone({ startNode: start, fix: from(100) })?.relativeBearingDeg).toBeCloseTo(270)
    const slow = resolveStartZone({ startNode: start, fix: from(100, { speedMps: 1.4 }) })
    expect(slow).toMatchObject({ headingReliable: false })
    expect(slow?.relativeBearingDeg).toBeCloseTo(0)
  })

  test('is said in words', () => {
    expect(describeStartZone(null)).toBe('当前未能确认车辆位置')
    expect(describeStartZone(resolveStartZone({ startNode: start, fix: from(1234) }))).toBe('当前距发车点约 1.23 km')
    expect([999.4, 1000, Number.NaN].map(formatDistance)).toEqual(['999 m', '1.00 km', '—'])
  })
})

test('another phone goes on at the furthest waypoint that the server has', () => {
  const items = [0, 800, null, 2400, 3100].map((distanceM, index) => ({
    id: index + 10,
    distanceM: distanceM as number,
  }))
  // The second '13' and the unknown '99' drop out, and the rest follow the roadbook's order. Item
  // 12 has no distance; 2400 comes from item 13.
  expect(resumePointFromPasses(items, ['13', '12', '10', '13', '99'])).toEqual({
    marks: [
      { itemId: '10', index: 0 },
      { itemId: '12', index: 2 },
      { itemId: '13', index: 3 },
    ],
    distanceM: 2400,
  })
  expect(resumePointFromPasses(items, [])).toEqual({ marks: [], distanceM: 0 })
})
