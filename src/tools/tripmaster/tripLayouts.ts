/*
 * Keeps the arrangement of the cards as plain data, with the functions that mend, change and lay
 * it out. Stored data enters through the normalizers, which yield each known card exactly once.
 * The edit helpers return new arrays and leave their input alone, and the row and column helpers
 * turn the result into what is drawn. The order of the array is the order on the page, and hidden
 * cards keep their entry in it. Mending and hiding both hold to one rule: the total or the partial
 * stays visible.
 */
import { fieldsOf, recordsOf } from '@/server/readers'

// Which cards the tripmaster shows, in which order and size.

const CARDS = {
  total: { label: '大里程 TOTAL', size: 'large' },
  partial: { label: '小里程 PARTIAL', size: 'large' },
  heading: { label: '航向 CAP', size: 'large' },
  regularity: { label: '规律赛', size: 'large' },
  speed: { label: '速度', size: 'small' },
  average: { label: '平均速度', size: 'small' },
  time: { label: '时间 · GPS', size: 'large' },
} as const

/**
 * Derived from the table, so a card added there also gets its label and its default entry, and
 * joins stored layouts as a missing card.
 */
export type TripCardId = keyof typeof CARDS

/**
 * The order of the keys above is the default order of the cards.
 */
const IDS = Object.keys(CARDS) as TripCardId[]

export const TRIP_CARD_LABELS = Object.fromEntries(IDS.map((id) => [id, CARDS[id].label])) as Record<TripCardId, string>

export interface TripCard {
  id: TripCardId
  size: 'large' | 'small'
  hidden: boolean
}

export const DEFAULT_TRIP_LAYOUT: readonly TripCard[] = IDS.map((id) => ({ id, size: CARDS[id].size, hidden: false }))

export const DEFAULT_TRIP_LAYOUTS: TripLayouts = { portrait: [...DEFAULT_TRIP_LAYOUT], landscape: null }

const isOdometer = ({ id }: TripCard) => id === 'total' || id === 'partial'

/**
 * One visible distance of the two is enough.
 */
const showsOdometer = (cards: readonly TripCard[]) => cards.some((card) => isOdometer(card) && !card.hidden)

/** A tripmaster without a distance is none. */
const ensureOdometerVisible = (cards: TripCard[]): TripCard[] =>
  showsOdometer(cards) ? cards : cards.map((card) => (card.id === 'total' ? { ...card, hidden: false } : card))

/** Each card once, whatever was stored. */
export function normalizeTripLayout(stored: unknown): TripCard[] {
  // A Map keeps the order of insertion, so the stored order survives, and its keys reveal repeats:
  // the first entry of an id wins.
  const cards = new Map<unknown, TripCard>()
  for (const { id, size, hidden } of recordsOf(stored)) {
    // The lookup turns an unknown value into a typed id; whatever isn't in the table is skipped.
    const known = IDS.find((one) => one === id)
    if (!known || cards.has(known)) continue
    // Each field falls back by itself, so one damaged value doesn't cost the card. A missing size
    // becomes large, even for a card that is small by default.
    cards.set(known, { id: known, size: size === 'small' ? 'small' : 'large', hidden: hidden === true })
  }
  // Cards the stored list lacks join at its end, so an empty list gives the default layout.
  const missing = DEFAULT_TRIP_LAYOUT.filter(({ id }) => !cards.has(id))
  return ensureOdometerVisible([...cards.values(), ...missing])
}

export function normalizeTripLayouts(stored: unknown) {
  // An empty landscape list still counts as arranged and becomes a full default layout, not null.
  const { portrait, landscape } = fieldsOf(stored)
  return {
    portrait: normalizeTripLayout(portrait),
    /** Null until this one is arranged by itself; until then it follows the other one. */
    landscape: Array.isArray(landscape) ? normalizeTripLayout(landscape) : null,
  }
}

export type TripLayouts = ReturnType<typeof normalizeTripLayouts>

/** Moves a card within any list: what the editor shows lacks the hidden cards. */
export function moveTripCard(cards: readonly TripCard[], from: number, to: number): TripCard[] {
  // An index without a card leaves the order alone; the caller gets a copy all the same.
  const moved = cards[from]
  if (!moved || from === to) return [...cards]
  const rest = cards.filter((_, index) => index !== from)
  // `to` is the place in the finished list, counted with the card taken out. Moving 0 to 2 in a,
  // b, c, d leaves b, c, d and gives b, c, a, d.
  const target = Math.min(Math.max(to, 0), rest.length)
  return [...rest.slice(0, target), moved, ...rest.slice(target)]
}

/**
 * The other cards keep their objects, and an id that isn't in the list changes nothing.
 */
const changed = (cards: readonly TripCard[], id: TripCardId, change: (card: TripCard) => Partial<TripCard>) =>
  cards.map((card) => (card.id === id ? { ...card, ...change(card) } : card))

/** Null when neither distance would be left. */
export function toggleTripCardHidden(cards: readonly TripCard[], id: TripCardId): TripCard[] | null {
  const next = changed(cards, id, ({ hidden }) => ({ hidden: !hidden }))
  // A refusal needs a distance card that this very call hides. Showing one, or toggling another
  // card, goes through.
  const hidesOdometer = next.some((card) => card.id === id && isOdometer(card) && card.hidden)
  return hidesOdometer && !showsOdometer(next) ? null : next
}

export const toggleTripCardSize = (cards: readonly TripCard[], id: TripCardId): TripCard[] =>
  changed(cards, id, ({ size }) => ({ size: size === 'large' ? 'small' : 'large' }))

/** Two small cards share a row when no large one stands between them. */
export function tripRows(cards: readonly TripCard[]): TripCard[][] {
  const rows: TripCard[][] = []
  for (const card of cards) {
    if (card.hidden) continue
    const last = rows.at(-1)
    // There is room beside a single small card only, so three small ones in a row give a pair and
    // one alone.
    const hasRoom = last?.length === 1 && last[0]?.size === 'small'
    if (last && hasRoom && card.size === 'small') last.push(card)
    else rows.push([card])
  }
  return rows
}

export const splitColumns = <T>(rows: readonly T[]): [T[], T[]] => {
  // Rounded up, so an odd row goes to the first column; a single row leaves the second one empty.
  const half = Math.ceil(rows.length / 2)
  return [rows.slice(0, half), rows.slice(half)]
}

/**
 * An array is truthy even when it is empty, so only null falls back to the upright layout.
 */
export const layoutFor = ({ portrait, landscape }: TripLayouts, isLandscape: boolean): TripCard[] =>
  (isLandscape && landscape) || portrait

/**
 * The other orientation is carried over. While landscape is null, a change made upright therefore
 * shows lying as well.
 */
export const withLayout = (layouts: TripLayouts, isLandscape: boolean, cards: TripCard[]): TripLayouts => ({
  ...layouts,
  [isLandscape ? 'landscape' : 'portrait']: cards,
})
