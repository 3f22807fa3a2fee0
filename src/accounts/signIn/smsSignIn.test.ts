/*
 * Pins down which spellings of a phone number and a code are accepted; full-width digits count for
 * neither.
 */
import { expect, test } from 'vitest'
import { isSmsCode, normalizeMainlandPhone } from './smsSignIn'

// A bare 86 is cut off only from thirteen characters: 86138000000011 has fourteen, stays whole and
// is refused.
test.each([
  ['13800000001', '13800000001'],
  [' +86 138-0000-0001 ', '13800000001'],
  ['0086(138)00000001', '13800000001'],
  ['8613800000001', '13800000001'],
  ['138\u30000000\u00a00001', '13800000001'],
  ['86138000000011', null],
  ['861380000000', null],
  ['23800000001', null],
  ['1380000000', null],
  ['１３８００００００００１', null],
  ['', null],
])('the phone number %j is read as %j', (written, number) => {
  expect(normalizeMainlandPhone(written)).toBe(number)
})

test.each([
  [' 123456 ', true],
  ['12345', false],
  ['1234567', false],
  ['１２３４５６', false],
  ['12345a', false],
])('the code %j is complete: %j', (code, complete) => {
  expect(isSmsCode(code)).toBe(complete)
})
