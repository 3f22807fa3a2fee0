import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { monotonicNow } from '@/platform/monotonicClock'
import { useDragging } from '@/platform/screen/dragging'
import type { TripFix } from '../location/tripFix'
import type { ExploreTrip, Position } from '../trip/exploreTrip'
import { animate } from './animate'
import type { Size } from './mapWindow'
import { boundsOf, centerOf, fitZoom, MAX_ZOOM, MIN_ZOOM, type Pixel, project, unproject } from './tileMath'
import { type MapPlace, useMapPlace } from './useMapPlace'

// Where a map looks: it follows the user, is dragged away, and comes back by itself.

const FOLLOW_AGAIN_AFTER_MS = 10_000
const LOOK_MS = 1000
/** The buttons zoom out no farther than this; a map that shows a long way may. */
const FARTHEST_BUTTON_ZOOM = MIN_ZOOM + 8
const CLOSE_ENOUGH_ZOOM = 15

const GLIDE_MS = 250
const ZOOM_MS = 200
/** A released map runs on as if it had weight. */
const COAST_MS = 350
const COAST_FACTOR = 130
const COASTS_FROM_PX_PER_MS = 0.25

export interface MapAims {
  trip: Pick<ExploreTrip, 'line' | 'points'>
  here: TripFix | null
  thumbnail: boolean
  fitTo: readonly Position[] | null
  flyTo: { point: Position; nonce: number } | null
  /** What the map looks at lies so much below the middle of the view, since the page covers more of its top. */
  lowerBy?: number
}

const fitKey = (positions: readonly Position[] | null): string => {
  const [first, last] = [positions?.[0], positions?.at(-1)]
  return first && last ? [positions?.length, first.lat, first.lng, last.lat, last.lng].join(':') : ''
}

/** The shorter way round. */
const turnBetween = (from: number, to: number) => ((((to - from) % 360) + 540) % 360) - 180

export function useMapView({ trip, here, thumbnail, fitTo, flyTo, lowerBy = 0 }: MapAims) {
  const [size, setSize] = useState<Size>({ width: 0, height: 0 })
  const [zoom, drawZoom] = useState(16)
  /** The zoom without waiting for the next drawing: a map that opens is fitted and follows before that. */
  const latestZoom = useRef(zoom)
  const setZoom = (next: number) => {
    latestZoom.current = next
    drawZoom(next)
  }
  /** The zoom before, whose tiles stand in for those that are still to come. */
  const [zoomBefore, setZoomBefore] = useState<{ zoom: number; centre: Position } | null>(null)
  const [isFollowing, setFollowing] = useState(!thumbnail)
  const [isNorthUp, setNorthUp] = useState(false)
  /** The map's own size: with `lowerBy` it reaches beyond the lower end of the view. */
  const whole = { width: size.width, height: size.height + 2 * lowerBy }
  const { place, setPlace, follow: followPlace } = useMapPlace(whole)
  const touchedAt = useRef(Number.NEGATIVE_INFINITY)
  const stopMotion = useRef(() => {})
  const fittedTo = useRef('')

  const follows = isFollowing && !thumbnail && !fitTo && here !== null
  const rotation = follows && !isNorthUp ? -(here.headingDeg ?? 0) : 0
  const isLaidOut = size.width > 0 && size.height > 0

  const goTo = (next: Partial<MapPlace>, durationMs: number, nextZoom = latestZoom.current) => {
    stopMotion.current()
    const from = place()
    // A motion that cuts off a zoom ends at that zoom all the same.
    const to = from && { ...from, level: nextZoom, ...next }
    if (!from || !to) return
    const start = project(from.centre, zoom)
    const end = project(to.centre, zoom)
    const isNear = Math.hypot(end.x - start.x, end.y - start.y) < 2 * Math.max(size.width, size.height)
    if (!isNear) return setPlace(to, nextZoom)
    const turn = turnBetween(from.rotation, to.rotation)
    stopMotion.current = animate(durationMs, (part) => {
      if (part === 1) return setPlace(to, nextZoom)
      const between = { x: start.x + (end.x - start.x) * part, y: start.y + (end.y - start.y) * part }
      const level = from.level + (to.level - from.level) * part
      setPlace({ centre: unproject(between, zoom), level, rotation: from.rotation + turn * part }, nextZoom)
    })
  }
  useEffect(() => () => stopMotion.current(), [])

  const lookAt = (centre: Position, nextZoom: number) => {
    stopMotion.current()
    setZoom(nextZoom)
    setZoomBefore(null)
    setPlace({ centre, level: nextZoom, rotation: 0 }, nextZoom)
  }

  const fitFirst = useEffectEvent(() => {
    const bounds = boundsOf(trip.line) ?? boundsOf(trip.points)
    if (!bounds || (place() && !thumbnail)) return
    const fitting = fitZoom(bounds, size.width, size.height)
    lookAt(follows ? here : centerOf(bounds), thumbnail ? fitting : Math.max(CLOSE_ENOUGH_ZOOM, fitting))
  })
  /** A screen that was turned has to be fitted anew; a panel that grows by a line leaves the map alone. */
  const fitted = `${size.width} ${fitKey(fitTo)}`
  const fitWish = useEffectEvent(() => {
    const bounds = fitTo && boundsOf(fitTo)
    if (!bounds || fittedTo.current === fitted) return
    fittedTo.current = fitted
    lookAt(centerOf(bounds), Math.max(MIN_ZOOM, fitZoom(bounds, size.width, size.height) - 1))
  })
  const hasRoute = trip.line.length + trip.points.length > 0
  /** Nobody moves a thumbnail: it shows the whole route, also when that or its own size becomes another. */
  const picture = thumbnail && [size.width, size.height, fitKey(trip.line), fitKey(trip.points)].join()
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key tells when there is something else to fit.
  useEffect(() => {
    if (!isLaidOut) return
    if (hasRoute) fitFirst()
    fitWish()
  }, [isLaidOut, hasRoute, fitted, picture])

  const follow = useEffectEvent(() => {
    if (!follows) return
    if (place()) goTo({ centre: here, rotation }, GLIDE_MS)
    else if (isLaidOut) lookAt(here, zoom)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new position moves the map.
  useEffect(() => follow(), [follows, here?.lat, here?.lng, rotation, isLaidOut])

  /** The number of the last flight. Those from before the map was opened are over. */
  const latestFlight = useRef(flyTo?.nonce)
  const fly = useEffectEvent(() => {
    if (!flyTo || flyTo.nonce === latestFlight.current) return
    latestFlight.current = flyTo.nonce
    touchedAt.current = monotonicNow()
    setFollowing(false)
    goTo({ centre: flyTo.point, rotation: 0 }, GLIDE_MS)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each request has its own number.
  useEffect(() => fly(), [flyTo?.nonce])

  /** Where the map was when the finger that holds it came. */
  const dragFrom = useRef<Pixel | null>(null)
  const mayReturn = !isFollowing && !thumbnail && here !== null
  useEffect(() => {
    if (!mayReturn) return
    const timer = setInterval(() => {
      const isHeld = dragFrom.current !== null
      if (!isHeld && monotonicNow() - touchedAt.current >= FOLLOW_AGAIN_AFTER_MS) setFollowing(true)
    }, LOOK_MS)
    return () => clearInterval(timer)
  }, [mayReturn])

  const beginDrag = () => {
    stopMotion.current()
    touchedAt.current = monotonicNow()
    setFollowing(false)
    const from = place()
    if (!from) return
    dragFrom.current = project(from.centre, zoom)
    setPlace({ centre: from.centre, level: zoom, rotation: 0 }, zoom)
  }
  const drag = (dx: number, dy: number) => {
    const start = dragFrom.current
    if (!start) return
    const centre = unproject({ x: start.x - dx, y: start.y - dy }, zoom)
    setPlace({ centre, level: zoom, rotation: 0 }, zoom)
  }
  const endDrag = (vx: number, vy: number) => {
    touchedAt.current = monotonicNow()
    dragFrom.current = null
    const from = place()
    if (!from || Math.hypot(vx, vy) < COASTS_FROM_PX_PER_MS) return
    const { x, y } = project(from.centre, zoom)
    goTo({ centre: unproject({ x: x - vx * COAST_FACTOR, y: y - vy * COAST_FACTOR }, zoom) }, COAST_MS)
  }
  const dragProps = useDragging(!thumbnail, { onStart: beginDrag, onMove: drag, onEnd: endDrag })

  const zoomTo = (next: number) => {
    const from = place()
    if (!from || next === zoom) return
    touchedAt.current = monotonicNow()
    setZoomBefore({ zoom, centre: from.centre })
    setZoom(next)
    goTo({ level: next, ...(follows && { centre: here, rotation }) }, ZOOM_MS, next)
  }

  const onLayout = useCallback(({ nativeEvent }: { nativeEvent: { layout: Size } }) => {
    const { width, height } = nativeEvent.layout
    setSize((before) => (before.width === width && before.height === height ? before : { width, height }))
  }, [])

  return {
    size,
    whole,
    place: isLaidOut ? place() : null,
    followPlace,
    zoom,
    zoomBefore,
    /** Where the map turns to; on the way there `place` says how far it is. */
    rotation,
    isNorthUp,
    isFitted: fitTo !== null,
    mayFollow: !follows && here !== null && !fitTo,
    onLayout,
    dragProps,
    turnNorth: () => setNorthUp(!isNorthUp),
    zoomIn: () => zoomTo(Math.min(MAX_ZOOM, zoom + 1)),
    zoomOut: () => zoomTo(Math.max(FARTHEST_BUTTON_ZOOM, zoom - 1)),
    followAgain: () => setFollowing(true),
  }
}
