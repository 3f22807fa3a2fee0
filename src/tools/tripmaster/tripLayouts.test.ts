/*
 * Checks the layout helpers on plain data: packing into rows and columns, mending what was stored,
 * keeping a distance visible, and one arrangement per orientation. No store or timer is needed, as
 * the helpers get their layouts as arguments.
 */
import { expect, test } from 'vitest'
import {
  DEFAULT_TRIP_LAYOUT,
  layoutFor,
  moveTripCard,
  normalizeTripLayout,
  normalizeTripLayouts,
  splitColumns,
  type TripCard,
  type TripCardId,
  toggleTripCardHidden,
  toggleTripCardSize,
  tripRows,
  withLayout,
} from './tripLayouts'

const card = (id: TripCardId, size: TripCard['size'] = 'large', hidden = false): TripCard => ({ id, size, hidden })
const ids = (cards: readonly TripCard[] | null) => cards?.map(({ id }) => id)
/**
 * Writes each row as its ids joined by '+', so 'speed+average' means two small cards side by side.
 */
const rows = (cards: readonly TripCard[]) => tripRows(cards).map((row) => ids(row)?.join('+'))

test('the arrangement of a new phone, upright and lying', () => {
  expect(rows(DEFAULT_TRIP_LAYOUT)).toEqual(['total', 'partial', 'heading', 'regularity', 'speed+average', 'time'])
  expect(splitColumns([1, 2, 3, 4, 5])).toEqual([
    [1, 2, 3],
    [4, 5],
  ])
})

test('small cards share a row unless a large one is between them', () => {
  expect(rows([card('speed', 'small'), card('total'), card('average', 'small')])).toEqual(['speed', 'total', 'average'])
  // The hidden total lies between the two in the list but doesn't part them.
  expect(rows([card('speed', 'small'), card('total', 'large', true), card('average', 'small')])).toEqual([
    'speed+average',
  ])
})

test('a stored arrangement is mended', () => {
  // The first 'time' wins: its unknown size becomes large, and 'yes' isn't true, so it stays
  // visible. The second 'time', the unknown id and the null leave no trace. Both distances are
  // stored as hidden, so the total is brought back.
  const stored = [
    { id: 'time', size: 'huge', hidden: 'yes' },
    { id: 'altitude' },
    { id: 'time', size: 'small' },
    { id: 'total', size: 'small', hidden: true },
    { id: 'partial', hidden: true },
    null,
  ]
  const mended = normalizeTripLayout(stored)
  expect(mended.slice(0, 3)).toEqual([card('time'), card('total', 'small'), card('partial', 'large', true)])
  // The four cards that weren't stored follow in their default order.
  expect(ids(mended.slice(3))).toEqual(['heading', 'regularity', 'speed', 'average'])
  // A landscape that is no list counts as not arranged.
  expect(normalizeTripLayouts({ landscape: 'none' })).toEqual({ portrait: DEFAULT_TRIP_LAYOUT, landscape: null })
})

test('one distance stays in sight', () => {
  const withoutTotal = toggleTripCardHidden(DEFAULT_TRIP_LAYOUT, 'total') as TripCard[]
  expect(toggleTripCardHidden(withoutTotal, 'partial')).toBeNull()
  // With the partial still visible, other cards may be hidden freely.
  expect(toggleTripCardHidden(withoutTotal, 'time')).not.toBeNull()
  expect(toggleTripCardHidden(withoutTotal, 'total')).toEqual(DEFAULT_TRIP_LAYOUT)
})

test('cards are moved and resized; lying, the phone has an arrangement of its own from the first change on', () => {
  // Index 10 is past the end and is cut to the last place.
  expect(ids(moveTripCard(DEFAULT_TRIP_LAYOUT, 0, 10))?.at(-1)).toBe('total')
  // Seven cards end at index 6, so there is nothing to move at 7.
  expect(moveTripCard(DEFAULT_TRIP_LAYOUT, 7, 0)).toEqual(DEFAULT_TRIP_LAYOUT)
  const layouts = normalizeTripLayouts(null)
  // `toBe` asks for the very same array, not an equal copy.
  expect(layoutFor(layouts, true)).toBe(layouts.portrait)
  const changed = withLayout(layouts, true, toggleTripCardSize(layouts.portrait, 'total'))
  expect(layoutFor(changed, true)[0]).toEqual(card('total', 'small'))
  expect(layoutFor(changed, false)[0]).toEqual(card('total'))
})
