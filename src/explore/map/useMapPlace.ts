import { useCallback, useReducer, useRef } from 'react'
import type { Position } from '../trip/exploreTrip'
import { drawnSize, type Size, windowAround, windowKey } from './mapWindow'

export interface MapPlace {
  centre: Position
  /** On the way from one zoom to the next it lies between them. */
  level: number
  /** In degrees. */
  rotation: number
}

/**
 * Where the map is at this moment. Whoever follows it hears of every step; the map itself is drawn anew only when other
 * tiles come into view.
 */
export function useMapPlace(size: Size) {
  const current = useRef<MapPlace | null>(null)
  const drawn = useRef('')
  const followers = useRef(new Set<(place: MapPlace) => void>())
  const [, redraw] = useReducer((count: number) => count + 1, 0)

  const setPlace = (place: MapPlace, zoom: number) => {
    current.current = place
    for (const follower of followers.current) follower(place)
    const isTurned = place.rotation !== 0
    const key = `${isTurned} ${windowKey(windowAround(place.centre, zoom, drawnSize(size, isTurned)))}`
    if (drawn.current === key) return
    drawn.current = key
    redraw()
  }

  const follow = useCallback((follower: (place: MapPlace) => void) => {
    followers.current.add(follower)
    if (current.current) follower(current.current)
    return () => {
      followers.current.delete(follower)
    }
  }, [])

  return { place: () => current.current, setPlace, follow }
}
