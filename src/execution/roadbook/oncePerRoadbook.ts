import type { RoadbookItem } from '@/events/roadbook/roadbookDocument'

/**
 * What follows from the boxes alone is worked out once for each list of them. A drive asks ten times a second, and a
 * long stage has hundreds of boxes.
 */
export function oncePerRoadbook<T>(work: (items: readonly RoadbookItem[]) => T): (items: readonly RoadbookItem[]) => T {
  const known = new WeakMap<readonly RoadbookItem[], { result: T }>()
  return (items) => {
    const { result } = known.get(items) ?? { result: work(items) }
    if (!known.has(items)) known.set(items, { result })
    return result
  }
}
