import type { LocationReading } from './location'

export interface Desk {
  watch(listener: (position: LocationReading) => void): () => void
  last(): LocationReading | null
}

/** Only browsers sit at a desk. */
export const desk: Desk | null = null
