/*
 * Turns permission, cached position and live position into one state that the sheet can draw. Each
 * look asks for permission first, then shows a recent known position, then lets two live sources
 * run side by side. A position once found is not replaced by 'loading' or 'unavailable', only by
 * another position or by a denial.
 */
import { useEffect, useState } from 'react'
import { waitForSystemFix } from '@/capture/sources/systemGnss'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { currentPosition, type LocationReading, lastKnownPosition } from '@/platform/sensors/location'

/** How much is known of where the user is. */
export type StartFixState =
  | { state: 'loading' }
  | { state: 'unavailable' }
  | { state: 'denied'; canAsk: boolean }
  | { state: 'ready'; lat: number; lng: number; at: number }

const OLDEST_FIX_MS = 600_000
const LONGEST_WAIT_MS = 15_000

/** Looks for the position whenever the sheet opens, and again with `lookAgain`. What was known before stays. */
export function useStartFix(visible: boolean): { fix: StartFixState; lookAgain: () => void } {
  const [fix, setFix] = useState<StartFixState>({ state: 'loading' })
  const [looks, setLooks] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another look begins anew.
  useEffect(() => {
    if (!visible) return
    let isWanted = true
    const show = (next: StartFixState) => {
      // Drops results that arrive after closing or after a newer look, and keeps a position on
      // show when there is nothing better.
      if (isWanted) setFix((before) => (before.state === 'ready' && next.state !== 'ready' ? before : next))
    }
    const take = (reading: LocationReading | null): boolean => {
      if (reading) {
        const { coords, timestamp } = reading
        show({ state: 'ready', lat: coords.latitude, lng: coords.longitude, at: timestamp })
      }
      return reading !== null
    }

    async function look() {
      const { granted, canAskAgain } = await requestLocationWithRationale()
      if (!granted) {
        // Goes round show on purpose: a denial must replace even a position that is already known.
        if (isWanted) setFix({ state: 'denied', canAsk: canAskAgain })
        return
      }
      show({ state: 'loading' })
      // Any accuracy will do here, as this only fills the gap until a live position arrives.
      take(await lastKnownPosition({ maxAgeMs: OLDEST_FIX_MS, accuracyM: Number.MAX_VALUE }))
      // Each source shows its reading as soon as it has one; Promise.all only decides whether both
      // came back empty.
      const found = await Promise.all([
        currentPosition().then(take, () => false),
        waitForSystemFix(LONGEST_WAIT_MS).then(take),
      ])
      if (!found.includes(true)) show({ state: 'unavailable' })
    }
    look().catch(() => show({ state: 'unavailable' }))
    return () => {
      isWanted = false
    }
  }, [visible, looks])

  // Raising the count reruns the effect, whose cleanup first cancels the look before it.
  return { fix, lookAgain: () => setLooks((count) => count + 1) }
}
