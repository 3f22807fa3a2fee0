import { expect, test } from 'vitest'
import { onScreen } from './accelerationReading'

/** What a phone feels that leans to the right by 0.1 and back by 0.2, however its holder has it. */
test.each([
  ['upright', 0, { x: -0.1, y: 0.97, z: -0.2 }],
  ['on its left side', 90, { x: 0.97, y: 0.1, z: -0.2 }],
  ['upside down', 180, { x: 0.1, y: -0.97, z: -0.2 }],
  ['on its right side', 270, { x: -0.97, y: -0.1, z: -0.2 }],
])('a phone %s', (_, rotation, felt) => {
  expect(onScreen(rotation, felt)).toEqual({ x: -0.1, y: 0.97, z: -0.2 })
})
