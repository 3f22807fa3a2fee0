/*
 * Works on seen marks as plain strings of the form id@revision, in lists that the caller holds and
 * stores. The functions that add or merge marks return a new list and leave the given one alone.
 * Beside them stand the choice of tutorials by placement and the test for a new account.
 */
import { now as currentTime } from '@/platform/clock'
import type { TutorialItem } from './tutorial'

// Each tutorial that was seen, with its revision, newest first.

const MAX_SEEN = 200

type Marked = Pick<TutorialItem, 'id' | 'revision'>

/** @public */
export const seenKey = ({ id, revision }: Marked): string => `${id}@${revision}`

/**
 * The @ belongs to the prefix: id a matches a@1 but not ab@1.
 */
const isOf =
  ({ id }: Marked) =>
  (key: string) =>
    key.startsWith(`${id}@`)

export type SeenState = 'seen' | 'updated' | 'new'

export function seenStateOf(item: Marked, seen: readonly string[]): SeenState {
  if (seen.includes(seenKey(item))) return 'seen'
  return seen.some(isOf(item)) ? 'updated' : 'new'
}

export const unseenCount = (items: readonly TutorialItem[], seen: readonly string[] | null): number =>
  seen === null ? 0 : items.filter((item) => seenStateOf(item, seen) !== 'seen').length

/** Earlier revisions of the same tutorial make way. */
export const withSeen = (seen: readonly string[], item: Marked): string[] =>
  [seenKey(item), ...seen.filter((key) => !isOf(item)(key))].slice(0, MAX_SEEN)

/**
 * May grow past MAX_SEEN; storedSeen cuts it, and the keys taken from second go first because they
 * stand last.
 */
export const mergeSeen = (first: readonly string[], second: readonly string[]): string[] => [
  ...first,
  ...second.filter((key) => !first.includes(key)),
]

/** The marks as they are stored. */
export const storedSeen = (seen: readonly string[]): string => JSON.stringify(seen.slice(0, MAX_SEEN))

export const isFor =
  (placement: string) =>
  (item: TutorialItem): boolean =>
    item.placements.includes(placement)

/** The first tutorial that is offered at that place. */
export const pickForPlacement = (items: readonly TutorialItem[], placement: string): TutorialItem | null =>
  items.find(isFor(placement)) ?? null

/** @public */
export const NEW_USER_DAYS = 7

export function isNewUser(createdAt: string | null | undefined, now: number = currentTime()): boolean {
  // A missing or unreadable date makes this NaN, which fails both comparisons below, so the
  // account is not new.
  const age = now - Date.parse(createdAt ?? '')
  return age >= 0 && age <= NEW_USER_DAYS * 86_400_000
}
