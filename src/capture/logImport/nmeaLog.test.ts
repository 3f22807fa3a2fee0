/*
 * Feeds short logs to `parseNmeaLog` and checks the places, times and counts that come out. Most
 * cases are made from one RMC and one GGA sentence of the same second by replacing single fields.
 */
import { expect, test } from 'vitest'
import { parseNmeaLog } from './nmeaLog'

/**
 * 10 knots on a course of 90 degrees, on 1 May 2026. The parser cuts each line at the asterisk, so
 * changed sentences need no new checksum.
 */
const RMC = '$GNRMC,123519.00,A,3000.0000,N,12000.0000,E,10.0,90.0,010526,,,A*00'
const GGA = '$GNGGA,123519.00,3000.0000,N,12000.0000,E,1,08,0.9,545.4,M,46.9,M,,*00'

test('a position takes date, speed and course from the sentence of the same second', () => {
  const { points, summary } = parseNmeaLog([RMC, GGA, GGA.replace('123519', '123520')].join('\r\n'))
  // The speed is 10 knots times 0.514444, rounded to three decimals.
  expect(points[0]).toEqual({
    sequence_no: 1,
    device_time: Date.UTC(2026, 4, 1, 12, 35, 19),
    lat: 30,
    lng: 120,
    speed: 5.144,
    bearing: 90,
    accuracy: 0.9,
    provider: 'gps',
    source: 'gps_connector_log',
  })
  expect(summary).toMatchObject({ pointCount: 2, skippedLineCount: 0, averageIntervalMs: 1000, approxHz: 1 })
})

test.each([
  ['only satellites in view', ['$GPGSV,1,1,01,01,40,083,46*00'], 0],
  ['a receiver without a fix, so without a date', [RMC.replace(',A,', ',V,'), GGA], 2],
  ['fix quality 0', [RMC, GGA.replace('E,1,', 'E,0,')], 2],
  ['no hemisphere', [RMC, GGA.replace(',N,', ',,')], 2],
  ['a place off the globe', [RMC, GGA.replace('3000.0000', '9930.0000')], 2],
  ['no time', [RMC, GGA.replace('123519.00', '')], 2],
  ['a position before any date', [GGA, RMC], 2],
  ['no log at all', ['<html>', 'hello, world'], 0],
])('%s gives no point', (_, lines, recognized) => {
  const { points, summary } = parseNmeaLog(lines.join('\n'))
  expect(points).toEqual([])
  expect(summary.recognizedSentenceCount).toBe(recognized)
})

// Two-digit years from 80 on belong to the 1900s, those below to the 2000s.
test.each([
  ['010579', 2079],
  ['010580', 1980],
])('the date %s lies in %i', (date, year) => {
  const { points } = parseNmeaLog([RMC.replace('010526', date), GGA].join('\n'))
  expect(new Date(points[0]?.device_time ?? 0).getUTCFullYear()).toBe(year)
})

test('south and west are negative, and fractions of a second count', () => {
  const sentence = GGA.replace('123519.00', '123519.25').replace(',N,', ',S,').replace(',E,', ',W,')
  const { points } = parseNmeaLog([RMC, sentence].join('\n'))
  expect(points[0]).toMatchObject({ lat: -30, lng: -120, device_time: Date.UTC(2026, 4, 1, 12, 35, 19, 250) })
})

test.each([
  ['first', 0],
  ['last', 1],
])('two days are told apart when positions come %s', (_, position) => {
  const midnight = Date.UTC(2026, 4, 2)
  // With positions first, 00:00:00 comes while the latest date is still 1 May, 23:59:59. Read as 1
  // May it is 86399 seconds off, which rounds to one day more. Noon comes twice, and the second
  // one must not take the date stored for the first.
  const times = [-12 * 3600, -1, 0, 1, 12 * 3600, 24 * 3600 - 1, 24 * 3600].map((second) => midnight + second * 1000)
  const lines = times.flatMap((at) => {
    const [, year, month, day, hms] = new Date(at).toISOString().match(/^20(..)-(..)-(..)T(.{8})/) ?? []
    const time = hms?.replaceAll(':', '') ?? ''
    const pair = [GGA.replace('123519', time), RMC.replace('123519', time).replace('010526', `${day}${month}${year}`)]
    return position === 0 ? pair : pair.reverse()
  })
  const { points } = parseNmeaLog([RMC.replace('123519', '115959'), ...lines].join('\n'))
  expect(points.map((point) => point.device_time)).toEqual(times)
})
