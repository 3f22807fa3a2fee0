import { useEffect, useState } from 'react'

/** Rows don't wait longer for what belongs above them. */
const LONGEST_HOLD_MS = 1500
/** How long a finger is on its way to a row that has just moved. */
const FINGER_MS = 400

/**
 * For rows below parts that come with the server's answers and push them down: a tap meant for one row must not hit
 * another. So the rows wait for those parts, though not for long, and take no taps for a moment after they have moved.
 * `above` names the parts that are there.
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
