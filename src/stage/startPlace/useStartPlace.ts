/*
 * Supplies what a view of the start place needs from the phone: the navigation apps that can be
 * opened, and the driver's own position. Both hooks work only while `visible` is true and keep
 * their state when it turns false, so a view that opens again starts with what it had. Each run of
 * an effect has its own `isLive` flag, by which late answers to a closed view are dropped.
 */
import { useEffect, useState } from 'react'
import { waitForSystemFix } from '@/capture/sources/systemGnss'
import { requestLocationWithRationale } from '@/consent/permissions/permissions'
import { canOpenLink } from '@/platform/links'
import { currentPosition, type LocationReading, lastKnownPosition } from '@/platform/location'
import { appsForPlatform, loadPreferredNavApp, type NavApp, type NavAppId, probeUrlFor } from './navApps'

export const PLATFORM = 'android'

/**
 * Ten minutes and 100 km: an old or rough position is welcome as a first answer, since better ones
 * are asked for right after it.
 */
const LAST_KNOWN_MAX_AGE_MS = 600_000
const ANY_ACCURACY_M = 100_000
const SYSTEM_FIX_TIMEOUT_MS = 15_000

export type FixState =
  | { kind: 'loading' }
  | { kind: 'unavailable' }
  | { kind: 'ready'; lat: number; lng: number; at: number }
  | { kind: 'denied'; canAsk: boolean }

async function installedApps(): Promise<NavApp[]> {
  const apps = appsForPlatform(PLATFORM)
  const isThere = async (app: NavApp) => {
    const url = probeUrlFor(app, PLATFORM)
    // A probe that fails counts as an app that isn't there, so one failure can't reject the whole
    // list.
    return url === null || canOpenLink(url).catch(() => false)
  }
  // `filter` can't wait for a promise, so the answers are gathered first. They keep the order of
  // `apps`, which is why the index fits.
  const there = await Promise.all(apps.map(isThere))
  return apps.filter((_, index) => there[index])
}

/** The navigation apps on the phone, null until they are known, and the one that the driver wants without being asked. */
export function useNavApps(visible: boolean) {
  const [offered, setOffered] = useState<NavApp[] | null>(null)
  const [preferredId, setPreferredId] = useState<NavAppId | null>(null)
  useEffect(() => {
    if (!visible) return
    let isLive = true
    void loadPreferredNavApp().then(setPreferredId)
    void installedApps().then((apps) => isLive && setOffered(apps))
    return () => {
      isLive = false
    }
  }, [visible])
  return { offered, preferredId, setPreferredId }
}

/** Where the driver is, as soon as anything tells. A position of an earlier look stays until a newer one comes. */
export function useOwnPlace(visible: boolean) {
  const [fix, setFix] = useState<FixState>({ kind: 'loading' })
  const [tries, setTries] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another try looks again.
  useEffect(() => {
    if (!visible) return
    let isLive = true
    const show = (next: FixState) => {
      if (isLive) setFix(next)
    }
    // For states that tell less than a position. The check is made on the state held at that
    // moment, so a position that came in meanwhile isn't wiped.
    const unlessReady = (next: FixState) => {
      if (isLive) setFix((held) => (held.kind === 'ready' ? held : next))
    }
    const take = (reading: LocationReading | null) => {
      if (reading)
        show({ kind: 'ready', lat: reading.coords.latitude, lng: reading.coords.longitude, at: reading.timestamp })
    }
    async function look() {
      const { granted, canAskAgain } = await requestLocationWithRationale()
      // Uses `show`, so a refusal replaces even a position from an earlier look.
      if (!granted) return show({ kind: 'denied', canAsk: canAskAgain })
      unlessReady({ kind: 'loading' })
      take(await lastKnownPosition({ maxAgeMs: LAST_KNOWN_MAX_AGE_MS, accuracyM: ANY_ACCURACY_M }).catch(() => null))
      // The view may have closed during the wait; then the receiver isn't started for nobody.
      if (!isLive) return
      // Whichever comes counts, also the later one.
      await Promise.allSettled([currentPosition().then(take), waitForSystemFix(SYSTEM_FIX_TIMEOUT_MS).then(take)])
      // Reached once both sources have settled, and without effect if either, or the last known
      // position, gave a reading.
      unlessReady({ kind: 'unavailable' })
    }
    look().catch(() => unlessReady({ kind: 'unavailable' }))
    return () => {
      isLive = false
    }
  }, [visible, tries])
  // Raising `tries` runs the effect again; its cleanup first cuts off the look that is still going
  // on.
  return { fix, lookAgain: () => setTries((count) => count + 1), tries }
}
