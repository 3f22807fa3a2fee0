import { expect, it } from 'vitest'
import { box } from '../../../../test/roadbookBoxes'
import { notesLayout } from './notesLayout'

// A warning is read whole or it may say the opposite: "前方是断崖，不要…". The boxes are those of whole screens.

const SCREENS = {
  '320 × 568': { width: 104, height: 80 },
  '360 × 640': { width: 102, height: 102 },
  '360 × 740': { width: 102, height: 136 },
  '390 × 844': { width: 114, height: 168 },
  '640 × 360': { width: 154, height: 78, landscapeLayout: true },
  '800 × 1280': { width: 142, height: 385 },
  '1280 × 800': { width: 398, height: 225, landscapeLayout: true },
}

const CLIFF = '稍向左转。前方是断崖，不要直行。'
const THIRTY = '右转后沿沟底行驶三百米，看到倒下的铁架再向左，贴着它通过。'
const LONG = `${THIRTY}${THIRTY}`
const LONG_NAME = '三岔口旧勘探营地遗址北侧第二个路标'

it.each<[keyof typeof SCREENS, string, string, object]>([
  ['320 × 568', '断崖边', CLIFF, { name: 1, body: 2, type: 11.5, sign: 'beside', place: false }],
  ['360 × 640', '断崖边', CLIFF, { name: 1, body: 3, type: 11.5, sign: 'beside', place: false }],
  ['360 × 740', '断崖边', CLIFF, { name: 1, body: 3, type: 11.5, sign: 'beside', place: true }],
  ['360 × 740', '断崖边', THIRTY, { name: 1, body: 5, type: 11.5, sign: 'beside', place: false }],
  ['390 × 844', '断崖边', CLIFF, { name: 1, body: 2, type: 11.9, sign: 'above', place: true }],
  // What is longer than the box ends with "…"; a long name leaves room for what has to be done.
  ['360 × 640', '断崖边', LONG, { name: 1, body: 3, type: 11.5, sign: 'beside', place: false }],
  ['360 × 640', LONG_NAME, LONG, { name: 2, body: 2, type: 11.5, sign: 'beside', place: false }],
  // A lying phone shows all words or the name alone, and all of it.
  ['640 × 360', '窄门 !!', '右边的车辙通向断崖', { name: 1, body: 1, type: 11.5, sign: 'beside', place: false }],
  ['640 × 360', '断崖边', CLIFF, { name: 1, body: 0, type: null, sign: 'beside', place: true }],
  ['640 × 360', LONG_NAME, CLIFF, { name: 2, body: 0, type: null, sign: 'beside', place: false }],
  // On a tablet the words are as large as they fit.
  ['800 × 1280', '断崖边', CLIFF, { name: 1, body: 4, type: 25.8, sign: 'above', place: true }],
  ['1280 × 800', '断崖边', CLIFF, { name: 1, body: 2, type: 31.8, sign: 'beside', place: true }],
])('%s: "%s", "%s"', (screen, title, instruction, expected) => {
  const { landscapeLayout = false, ...size } = { landscapeLayout: false, ...SCREENS[screen] }
  const item = box({
    title,
    instruction,
    headingDeg: 275,
    lat: 40.1,
    lng: 94.2,
    symbols: [{ region: 'notes', icon_code: 'danger-3' }],
  })
  const scale = landscapeLayout ? Math.max(size.height / 184, 0.78) : Math.min(size.height / 184, 1.2)
  const look = { item, ...size, scale, landscapeLayout, previewLayout: false, waypointOrdinal: 6, hasPicture: false }
  const { name, body, symbolsAbove, coordinates } = notesLayout(look)
  expect({
    name: name?.lines ?? 0,
    body: body?.lines ?? 0,
    type: body && Math.round(body.size * 10) / 10,
    sign: symbolsAbove ? 'above' : 'beside',
    place: coordinates !== null,
  }).toEqual(expected)
})
