/** A position as the desk's simulated drive delivers it. */
export interface DeskPosition {
  coords: {
    latitude: number
    longitude: number
    altitude: number | null
    accuracy: number | null
    altitudeAccuracy: number | null
    heading: number | null
    speed: number | null
  }
  timestamp: number
  mocked?: boolean
}

export interface Desk {
  watch(listener: (position: DeskPosition) => void): () => void
  last(): DeskPosition | null
}

/** Only browsers sit at a desk. */
export const desk: Desk | null = null
