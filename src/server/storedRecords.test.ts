/*
 * Shows how old stored records are brought up to date: by numbered steps, and by defaults taken
 * from a model.
 */
import { expect, test } from 'vitest'
import { recordForms, withDefaults } from './storedRecords'

test('a record goes through each step since its own form; other numbers are none', () => {
  // Two steps after form 3 make 5 the latest. A record of form 4 skips the first step, which would
  // turn its missing `km` into NaN metres.
  const forms = recordForms(3, [
    ({ km, ...rest }) => ({ ...rest, metres: Number(km) * 1000 }),
    (record) => ({ ...record, places: [record.metres] }),
  ])
  expect(forms.latest).toBe(5)
  expect(forms.read({ version: 3, km: 2 })).toEqual({ version: 5, metres: 2000, places: [2000] })
  expect(forms.read({ version: 4, metres: 7 })).toEqual({ version: 5, metres: 7, places: [7] })
  expect([{ version: 2 }, { version: 6 }, { version: 3.5 }, { version: '3' }, {}, [], null].map(forms.read)).toEqual(
    Array(7).fill(null),
  )
})

// `tags` ends empty, not `['x']`: the entry in a model's list is a pattern for stored entries, not
// content for a missing list.
test('what an earlier version did not know has its default, also within lists', () => {
  const model = { name: '', marks: [{ at: 0, note: null as string | null }], size: { wide: 1, high: 1 }, tags: ['x'] }
  const stored = { name: 'a', marks: [{ at: 5 }, { at: 6, note: 'n' }], size: { wide: 3 }, more: true }
  expect(withDefaults(stored, model)).toEqual({
    name: 'a',
    marks: [
      { at: 5, note: null },
      { at: 6, note: 'n' },
    ],
    size: { wide: 3, high: 1 },
    tags: [],
    more: true,
  })
})
