/*
 * Builds roadbook boxes from defaults, which the given fields override, even with null.
 */
import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'

type BoxFields = Partial<{ [Key in keyof RoadbookItem]: RoadbookItem[Key] | null }>

/** A box with nothing on it but what a test is about. */
export function box(fields: BoxFields & { symbols?: Record<string, unknown>[] } = {}): RoadbookItem {
  // `symbols` is no field of a box, so it is kept out of the rest.
  const { symbols, ...rest } = fields
  const placed = symbols?.map((symbol, index) => ({ id: `symbol-${index}`, icon_code: 'none', ...symbol }))
  // The id follows seqNo: `box({ seqNo: 4 })` has id 4.
  return {
    id: fields.seqNo ?? 1,
    seqNo: 1,
    title: '',
    instruction: '',
    distanceM: 0,
    designMetaJson: placed ? { symbol_placements: placed } : null,
    ...rest,
  } as RoadbookItem
}
