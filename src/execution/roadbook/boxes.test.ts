/*
 * Pins down how the raw fields and symbols of a box become what a driver or organiser is shown:
 * the kind of a waypoint, its radii, where its symbols stand, and its texts, colours and numbers.
 * The cases build their boxes with the box helper and set the fields that matter to them, so
 * whatever they leave out rests on that helper's defaults. The last test reads two stages of the
 * demo roadbook instead.
 */
import { expect, test } from 'vitest'
import { demoRoadbook } from '../../../test/demoRoadbook'
import { box } from '../../../test/roadbookBoxes'
import {
  formatRoadbookCoordinates,
  formatRoadbookDistance,
  getDistanceBackground,
  getNotesText,
  getRoadbookDiagnostics,
  meaningfulRoadbookText,
} from './box/boxTexts'
import { ruleNumber, survivesNotesImage } from './symbols'
import {
  buildWaypointOrdinals,
  getWaypointCode,
  getWaypointSymbol,
  isMaskedWaypoint,
  openingRadius,
  openingRadiusMode,
  splitSymbolPlacements,
  validationRadius,
} from './waypoints'

test.each([
  ['blanks, capitals and hyphens', box({ openrallyType: ' Safty-WP ' }), 'wps'],
  ['no code of ours', box({ openrallyType: 'wp-c' }), null],
  ['the type before the symbols', box({ openrallyType: 'wpc', symbols: [{ abbreviation: 'WPM' }] }), 'wpc'],
  ['an abbreviation before an icon', box({ symbols: [{ icon_code: 'dz' }, { abbreviation: 'FZ' }] }), 'fz'],
  ['the older single symbol', box({ roadbookSymbolCode: 'WPC', symbols: [] }), 'wpc'],
  ['a name that objects have by themselves', box({ openrallyType: 'constructor' }), null],
])('the kind of a waypoint: %s', (_, item, code) => {
  expect(getWaypointCode(item)).toBe(code)
})

test('the first radius of a symbol counts; zero leaves it to the box, or to nobody', () => {
  // The 70 m of the second symbol must not come out: when the first symbol says 0, the box's
  // matchRadiusM of 25 is next, and with both at zero the answer is null.
  const radii = (first: number, matchRadiusM: number) =>
    validationRadius(
      box({
        matchRadiusM,
        symbols: [
          { rule_params: { validation_radius_meters: first } },
          { rule_params: { validation_radius_meters: 70 } },
        ],
      }),
    )
  expect([radii(90, 25), radii(0, 25), radii(0, 0)]).toEqual([90, 25, null])
  // Unlike a validation radius, an opening radius of zero is kept and not replaced by the default
  // of 800 m.
  expect(openingRadius(box({ symbols: [{ rule_params: { opening_radius_meters: 0 } }] }))).toBe(0)
  expect(openingRadius(box())).toBe(800)
  // An unknown mode in the first symbol gives 'radius'; the 'never' of the second isn't taken in
  // its place.
  const modes = [{ opening_radius_mode: 'sometimes' }, { opening_radius_mode: 'never' }]
  expect(openingRadiusMode(box({ symbols: modes.map((rule_params) => ({ rule_params })) }))).toBe('radius')
})

test('speeds and notes stand on the right, a masked waypoint nowhere, broken symbols are left out', () => {
  const item = box({
    symbols: [
      { icon_code: 'WPM' },
      { icon_code: 'rock' },
      { icon_code: 'dz', rule_params: { speed_limit_kph: 50 } },
      { icon_code: 'sign', region: 'notes' },
      { icon_code: 'flag', region: 'waypoint', rule_params: { speed_limit: 30 } },
      { icon_code: 7 },
    ],
  })
  const { left, right } = splitSymbolPlacements(item, true)
  // The flag has a speed limit but stays on the left, because its region says so; dz has a limit
  // and no region and goes right. The icon code 7 is no string and drops out.
  expect(left.map(({ iconCode }) => iconCode)).toEqual(['rock', 'flag'])
  expect(right.map(({ iconCode }) => iconCode)).toEqual(['dz', 'sign'])
  expect(isMaskedWaypoint(item)).toBe(true)
  // The masked symbol is on neither side, yet it can still be asked for, and its code comes back
  // in lower case.
  expect(getWaypointSymbol(item)?.iconCode).toBe('wpm')
})

test('only numbered average-speed symbols stay beside a notes picture', () => {
  const [symbol] = splitSymbolPlacements(box({ symbols: [{ icon_code: 'Average-Speed-Start-2' }] })).left
  const [other] = splitSymbolPlacements(box({ symbols: [{ icon_code: 'average_speed_start' }] })).left
  expect([symbol, other].map((one) => one && survivesNotesImage(one))).toEqual([true, false])
})

// A wpc turns from green at 120 m to pale yellow at 300 m, while wps is red at the same 120 m. A
// masked waypoint gets the same white as a box of no kind, so the colour doesn't give it away.
test.each([
  ['wps', 120, '#FF4D4D'],
  ['wpc', 120, '#57F86E'],
  ['wpc', 300, '#FFFFAD'],
  ['wpm', 900, '#FFFFFF'],
  [null, null, '#FFFFFF'],
])('the colour behind the distances of "%s" after %s m', (openrallyType, segmentDistanceM, colour) => {
  expect(getDistanceBackground(box({ openrallyType, segmentDistanceM }), true)).toBe(colour)
})

// Names that an editor fills in by itself count as no text. '节点A' and 'untitled3' are kept: the
// first has no number after the word, the second no separator before its number.
test.each([
  ['Untitled-3', null],
  ['untitled route', null],
  ['节点\u3000 12', null],
  ['新节点7', null],
  ['继续沿当前路书前进。', null],
  ['节点A', '节点A'],
  ['untitled3', 'untitled3'],
  [' 双塔岩 ', '双塔岩'],
])('"%s" tells a driver: %s', (text, told) => {
  expect(meaningfulRoadbookText(text)).toBe(told)
})

test('a text stands in a box once', () => {
  const item = box({ title: '左转', instruction: '左转', notes: '小心落石' })
  expect(getNotesText(item)).toEqual({ title: '左转', body: ['小心落石'] })
  // The title is a mere node number and becomes null, and the instruction that the notes repeat is
  // told once.
  expect(getNotesText(box({ title: '节点 3', instruction: '直行', notes: '直行' }), { titleOnly: true })).toEqual({
    title: null,
    body: ['直行'],
  })
})

test('coordinates in whole degrees and minutes, also where rounding fills a degree', () => {
  expect(formatRoadbookCoordinates(31.5, -120.05)).toEqual({ latitude: "31°30.000'N", longitude: "120°03.000'W" })
  // 0.9999999 of a degree is 59.999994 minutes, which rounds to 60.000; it has to be carried into
  // the degrees, or the text would read 30°60.000'.
  expect(formatRoadbookCoordinates(30.9999999, -0.9999999)).toEqual({
    latitude: "31°00.000'N",
    longitude: "1°00.000'W",
  })
  expect(formatRoadbookCoordinates(Number.NaN, 1)).toBeNull()
  expect([1500, null, Number.NaN].map(formatRoadbookDistance)).toEqual(['1.50', '—', '—'])
})

test('what an organiser sees of a waypoint, and nobody of a masked one', () => {
  // No opening radius is given, so the 800 m in the second value is the default.
  const symbols = [{ rule_params: { opening_radius_mode: 'previous_waypoint', validation_radius_meters: 12.5 } }]
  const values = getRoadbookDiagnostics(box({ openrallyType: 'wpc', lat: 40, lng: 94.5, symbols }))
  expect(values.map(({ value }) => value)).toEqual(['WPC', '上一航点后 · 800 m', '12.5 m', '40.000000, 94.500000'])
  expect(getRoadbookDiagnostics(box({ openrallyType: 'wpm' }), true)).toEqual([])
})

test('waypoints are counted, masked ones as well', () => {
  const kinds = ['dss', null, 'wpm', 'ass']
  // The ordinals are keyed by seqNo, not by index. Box 11 is no waypoint: it gets no entry and
  // uses up no number, so box 13 is the third.
  const items = kinds.map((openrallyType, index) => box({ seqNo: 10 + index, openrallyType }))
  expect([...buildWaypointOrdinals(items)]).toEqual([
    [10, 1],
    [12, 2],
    [13, 3],
  ])
})

test.each([1, 4] as const)('each waypoint of the demo’s stage %i is of a known kind', async (stage) => {
  const { items } = await demoRoadbook(stage)
  const waypoints = items.filter((item) => ruleNumber(item, 'validation_radius_meters') !== null)
  // Without this an empty list would let the next expectation pass with nothing checked.
  expect(waypoints.length).toBeGreaterThan(1)
  // Titles are compared rather than a count, so that a failure names the boxes of unknown kind.
  expect(waypoints.filter((item) => getWaypointCode(item) === null).map(({ title }) => title)).toEqual([])
})
