/*
 * Checks the seen list from its pure helpers up to what is stored, over a simulated secure store
 * whose contents and failures the tests set. The list object is shared by the tests but holds no
 * items itself, so clearing the store starts each one anew.
 */
import { beforeEach, expect, test } from 'vitest'
import { failing, secrets } from '../../test/platform/secureStore'
import { createSeenList, markSeen, parseSeen } from './seenList'

const KEY = 'ranvik-results-seen-u1'
const list = createSeenList(KEY)

beforeEach(() => {
  secrets.clear()
  Object.assign(failing, { read: false, write: false })
})

test.each([
  [null, []],
  ['', []],
  ['{"a":1}', []],
  ['[1,"a",null,"b"]', ['a', 'b']],
  ['["a"', []],
])('reads a stored %j as %j', (text, items) => {
  expect(parseSeen(text)).toEqual(items)
})

test('keeps the 200 newest, each once, the latest first', () => {
  const items = Array.from({ length: 201 }, (_, i) => `item-${i}`)
  // Each item goes to the front, so item-200 ends up first and the cut at 200 drops item-0.
  const seen = items.reduce(markSeen, [])
  expect(seen).toHaveLength(200)
  expect(seen[0]).toBe('item-200')
  expect(seen).not.toContain('item-0')
  expect(markSeen(['a', 'b', 'c'], 'b')).toEqual(['b', 'a', 'c'])
})

test('a list counts as fresh until its owner has marked what exists, even if that is nothing', async () => {
  expect(await list.isFresh()).toBe(true)
  await list.markMany([])
  expect(await list.isFresh()).toBe(false)
  expect(await list.has('r1')).toBe(false)
  await list.markMany(['b', 'c'])
  // The right end is marked first: b moves to the front, then a goes before it.
  await list.markMany(['a', 'b'])
  expect(await list.load()).toEqual(['a', 'b', 'c'])
})

test('marks made at the same time are all kept', async () => {
  // Two list objects, one key: the queue belongs to the module, not to a list.
  await Promise.all([list.mark('a'), createSeenList(KEY).mark('b'), list.mark('c')])
  expect(await list.load()).toEqual(['c', 'b', 'a'])
})

test('calls nothing new and loses nothing while the store fails', async () => {
  await list.mark('a')
  failing.write = true
  await list.mark('b')
  failing.read = true
  expect(await list.load()).toBeNull()
  expect(await list.has('b')).toBe(true)
  expect(await list.isFresh()).toBe(false)
  await list.mark('c')
  Object.assign(failing, { read: false, write: false })
  // b failed at its write and c at its read, so neither got in.
  expect(await list.load()).toEqual(['a'])
})
