/*
 * A table of situations checks which key the desk marks and what its English line says. Each row
 * names only what differs from a quiet desk where nothing has begun.
 */
import { expect, test } from 'vitest'
import { nextStep, type Situation } from './nextStep'

const FIRST: Situation = {
  isServerGone: false,
  isAppClosed: false,
  isAppAwaited: false,
  isHeard: false,
  run: 'none',
  car: 'standing',
  isFast: false,
  stop: null,
}
const DRIVEN: Partial<Situation> = { run: 'open', isHeard: true }

// Several rows meet more than one condition and so hold the order of the checks: a killed app
// comes before its open stage. A stage that is open but not heard, with the car standing, falls
// through to the last advice.
test.each<[string, Partial<Situation>, key: string | undefined, says: RegExp]>([
  ['at first', {}, 'begin-stage', /records nothing/],
  ['the car drives for nobody', { car: 'driving' }, 'begin-stage', /records nothing/],
  ['on the stage', { ...DRIVEN, car: 'driving' }, undefined, /Cut the network/],
  ['the car stands on the stage', DRIVEN, 'go', /stands/],
  ['at the finish', { ...DRIVEN, car: 'finished' }, undefined, /结束赛段/],
  ['the stage was ended', { run: 'open', car: 'finished' }, undefined, /on its way/],
  ['the app was killed', { ...DRIVEN, isHeard: false, isAppClosed: true }, undefined, /icon/],
  ['the drive has arrived', { run: 'arrived', car: 'finished' }, 'publish', /Publish/],
  ['the result is out', { run: 'published', car: 'finished' }, 'begin-stage', /行程/],
  ['the result of a drive in fast forward is out', { run: 'published', isFast: true }, 'begin-stage', /shorter/],
  ['another phone left a stage open', { run: 'open' }, 'begin-stage', /records nothing/],
  ['at a place of a trip', { isHeard: true, car: 'driving', stop: '孔雀岩' }, 'go', /孔雀岩/],
])('names the key to press next: %s', (_, now, key, says) => {
  // Later spreads win, so a row's isHeard: false also overrides the one from DRIVEN.
  const step = nextStep({ ...FIRST, ...now })
  expect([step.key, step.say[1]]).toEqual([key, expect.stringMatching(says)])
})
