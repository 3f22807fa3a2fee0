import { useEffect, useState } from 'react'

/** Rows don't wait longer for what belongs above them. */
const LONGEST_HOLD_MS = 1500
/** How long a finger is on its way to a row that has just moved. */
const FINGER_MS = 400

/**
 * For rows below parts that come with the answers of the server: a tap meant for one must not hit another. They come
 * with those parts, and what comes later than that moves them while they take no taps. `above` names the parts.
 */
export function useSteadyRows(above: string, isLoaded: boolean): { areShown: boolean; areMoving: boolean } {
  const [areShown, setShown] = useState(isLoaded)
  const [place, setPlace] = useState({ above, isNew: false })
  if (isLoaded && !areShown) setShown(true)
  if (place.above !== above) setPlace({ above, isNew: areShown })

  useEffect(() => {
    const timer = setTimeout(() => setShown(true), LONGEST_HOLD_MS)
    return () => clearTimeout(timer)
  }, [])
  useEffect(() => {
    if (!place.isNew) return
    const timer = setTimeout(() => setPlace({ ...place, isNew: false }), FINGER_MS)
    return () => clearTimeout(timer)
  }, [place])

  return { areShown, areMoving: place.isNew }
}
