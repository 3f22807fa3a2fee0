import { useEffect, useMemo, useRef, useState } from 'react'
import { onNetworkReturn } from '@/platform/network'
import { downloadPack, type PackResult } from '../packs/downloadPack'
import { offlineZoomsFor } from '../packs/offlineTiles'
import { mapStatus, type PackStatus, photoStatus } from '../packs/packStatus'
import { packPhotos } from '../packs/photoFiles'
import type { ExploreTrip } from '../trip/exploreTrip'

/** How much of the map is on the phone; "tooLong" for a route that no pack can hold. */
export type MapPack = PackStatus | 'tooLong' | null

/** Between two tries to get the photos that didn't come. */
const FIRST_WAIT_MS = 15_000
const LONGEST_WAIT_MS = 300_000

/**
 * The map and the photos of a trip on this phone. Photos are small and come by themselves, the map when the user wants
 * it. Everything stops when the page goes, and goes on from there the next time.
 */
export function useTripPacks(trip: ExploreTrip, accessToken: string, isOffline: boolean) {
  const [map, setMap] = useState<MapPack>(null)
  const [photos, setPhotos] = useState<PackStatus | null>(null)
  const [lackedPhotos, setLackedPhotos] = useState(false)
  const [lacksRoom, setLacksRoom] = useState(false)
  const [isDownloading, setDownloading] = useState(false)
  const [result, setResult] = useState<PackResult | null>(null)
  const isOpen = useRef(true)

  useEffect(() => {
    let isShown = true
    isOpen.current = true
    const urls = packPhotos(trip.points)
    const whileShown =
      <T>(show: (value: T) => void) =>
      (value: T) =>
        isShown && show(value)
    mapStatus(trip.line, offlineZoomsFor(trip.planMode)).then(whileShown((status) => setMap(status ?? 'tooLong')))
    photoStatus(urls).then(
      whileShown((status) => {
        setPhotos(status)
        if (status.ready < status.total) setLackedPhotos(true)
      }),
    )
    let goOn = () => {}
    const stopWatching = onNetworkReturn(() => goOn())
    /** Tries until all are there: a network that comes and goes brings a few photos at a time. */
    async function takePhotos() {
      for (let wait = FIRST_WAIT_MS; isShown; wait = Math.min(2 * wait, LONGEST_WAIT_MS)) {
        const { failed, diskFull } = await downloadPack({
          line: trip.line,
          photos: urls,
          photosOnly: true,
          accessToken,
          onProgress: whileShown(setPhotos),
          shouldStop: () => !isShown,
        })
        if (isShown) setLacksRoom(diskFull)
        if (!isShown || diskFull || failed === 0) return
        await new Promise<void>((resolve) => {
          const timer = setTimeout(resolve, wait)
          goOn = () => {
            clearTimeout(timer)
            resolve()
          }
        })
      }
    }
    if (!isOffline && urls.length > 0) void takePhotos()
    return () => {
      isShown = false
      isOpen.current = false
      stopWatching()
      goOn()
    }
  }, [trip, accessToken, isOffline])

  // The route may change on the server meanwhile; then the user wants the map of its new line.
  const way = useMemo(() => JSON.stringify([trip.planMode, trip.line]), [trip])
  const latest = useRef({ trip, way })
  useEffect(() => {
    latest.current = { trip, way }
  }, [trip, way])

  async function downloadMap() {
    if (isDownloading) return
    setDownloading(true)
    setResult(null)
    while (isOpen.current) {
      const begun = latest.current
      const isWanted = () => isOpen.current && latest.current.way === begun.way
      const done = await downloadPack({
        line: begun.trip.line,
        zooms: offlineZoomsFor(begun.trip.planMode),
        accessToken,
        onProgress: (status) => isWanted() && setMap(status),
        shouldStop: () => !isWanted(),
      })
      if (!isWanted()) continue
      setResult(done)
      return setDownloading(false)
    }
  }

  return {
    // The words about the photos come first: they decide how high up the button for the map is.
    map: photos && map,
    photos,
    /** Some photos weren't there when the page was opened. */
    lackedPhotos,
    lacksRoom,
    isDownloading,
    result,
    downloadMap,
  }
}
