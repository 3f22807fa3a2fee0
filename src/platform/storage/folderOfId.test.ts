/*
 * Checks that ordinary ids stay unchanged and path-like ones become a single folder name.
 */
import { expect, it } from 'vitest'
import { folderOfId } from './folderOfId'

it.each([
  ['2f1c-77aa_b.3', '2f1c-77aa_b.3'],
  ['..', '~~2E~2E'],
  ['a/../../b', '~a~2F~2E~2E~2F~2E~2E~2Fb'],
  ['a%2Fb', '~a~252Fb'],
])('the id %s has the folder %s', (id, folder) => {
  expect(folderOfId(id)).toBe(folder)
})
