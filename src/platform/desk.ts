import type { LocationReading } from './location'

export interface Desk {
  watch(listener: (position: LocationReading) => void): () => void
  last(): LocationReading | null
  isOnline(): boolean
  onNetworkReturn(listener: () => void): () => void
}

/** Only browsers sit at a desk. */
export const desk: Desk | null = null
