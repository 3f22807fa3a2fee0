import { memo, useId, useMemo } from 'react'
import Svg, { Circle, Defs, Line, LinearGradient, Path, Stop } from 'react-native-svg'
import { LARGEST_DRAWING } from '@/platform/pictures/drawingSize'
import type { Position, TripPoint } from '../trip/exploreTrip'
import { type MapWindow, piecesOf } from './mapWindow'
import { linePath, type MeasuredLine, measureLine, routeShape } from './routeShape'
import { metersPerPixel, type Pixel, project } from './tileMath'

const GUIDE = '#2F80ED'
const SMALLEST_RING_PX = 6

const onWindow = ({ sheetX, sheetY, left, top }: MapWindow, { x, y }: Pixel): Pixel => ({
  x: x - sheetX - left,
  y: y - sheetY - top,
})

/** Whether a circle around a place in the window reaches into it. */
const touches = ({ left, top, right, bottom }: MapWindow, { x, y }: Pixel, radius: number) =>
  x > -radius && x < right - left + radius && y > -radius && y < bottom - top + radius

/** The circle in which the point's check-in counts; null where nothing of it is in the window. */
function ringOn(window: MapWindow, point: TripPoint | null) {
  if (!point) return null
  const centre = onWindow(window, project(point, window.zoom))
  const radius = point.radiusM / metersPerPixel(point.lat, window.zoom)
  const isSeen = radius > SMALLEST_RING_PX && touches(window, centre, radius + 1)
  return isSeen ? { cx: centre.x, cy: centre.y, r: radius } : null
}

/** A straight line; null where nothing of it can be in the window. */
function straightOn(window: MapWindow, ends: readonly [Position, Position] | null) {
  if (!ends) return null
  const { x: x1, y: y1 } = onWindow(window, project(ends[0], window.zoom))
  const { x: x2, y: y2 } = onWindow(window, project(ends[1], window.zoom))
  const isSeen = touches(window, { x: (x1 + x2) / 2, y: (y1 + y2) / 2 }, Math.hypot(x2 - x1, y2 - y1) / 2)
  return isSeen ? { x1, y1, x2, y2 } : null
}

interface RouteLinesProps extends MapWindow {
  line: readonly Position[]
  walkedAlongM: number
  /** Nobody will go the rest of the way any more. */
  isOver: boolean
  thumbnail: boolean
  focusPoint: TripPoint | null
  guidePath: readonly Position[] | null
  /** Both ends of the straight line to the route, where no way is known. */
  straight: readonly [Position, Position] | null
}

/** The route with what has been travelled of it, the ring around a point, and the way to somewhere else. */
export const RouteLines = memo(function RouteLines({ line, ...props }: RouteLinesProps) {
  const measured = useMemo(() => measureLine(line), [line])
  const pieces = piecesOf(props, LARGEST_DRAWING)
  return pieces.map((piece) => {
    const key = pieces.length > 1 ? `${piece.left}/${piece.top}` : 'all'
    return <PieceOfLines key={key} {...props} {...piece} measured={measured} />
  })
})

type PieceProps = Omit<RouteLinesProps, 'line'> & { measured: MeasuredLine }

const PieceOfLines = memo(function PieceOfLines(props: PieceProps) {
  const { measured, walkedAlongM, isOver, thumbnail, focusPoint, guidePath, straight } = props
  const { zoom, sheetX, sheetY, left, top, right, bottom } = props
  const gradient = useId()
  const window = useMemo(
    () => ({ zoom, sheetX, sheetY, left, top, right, bottom }),
    [zoom, sheetX, sheetY, left, top, right, bottom],
  )
  const { walked, ahead, arrows } = useMemo(
    () => routeShape(measured, window, walkedAlongM),
    [measured, window, walkedAlongM],
  )
  const guide = useMemo(
    () => (guidePath && guidePath.length > 1 ? linePath(guidePath, window) : ''),
    [guidePath, window],
  )

  const ring = ringOn(window, focusPoint)
  const shortcut = guide ? null : straightOn(window, straight)
  if (!walked && !ahead && !arrows && !guide && !ring && !shortcut) return null
  const width = thumbnail ? 3 : 5
  const stroke = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const
  return (
    <Svg width={right - left} height={bottom - top} style={{ position: 'absolute', left, top }} pointerEvents="none">
      {ahead ? <Path {...stroke} d={ahead} stroke="#FFFFFF" strokeOpacity={0.85} strokeWidth={width + 3} /> : null}
      {walked ? <Path {...stroke} d={walked} stroke="#8C7F73" strokeOpacity={0.75} strokeWidth={width} /> : null}
      {/* What is left of a trip that is over is no more than the white that lies below it: nobody was there. */}
      {ahead && !isOver ? (
        <>
          <RouteColours id={gradient} measured={measured} window={window} />
          <Path {...stroke} d={ahead} stroke={`url(#${gradient})`} strokeWidth={width} />
        </>
      ) : null}
      {arrows && !thumbnail ? <Path {...stroke} d={arrows} stroke="#FFFFFF" strokeWidth={2} /> : null}
      {ring ? (
        <Circle {...ring} fill="#FF5A1F" fillOpacity={0.12} stroke="#FF5A1F" strokeWidth={2} strokeDasharray="6 5" />
      ) : null}
      {guide ? <Path {...stroke} d={guide} stroke={GUIDE} strokeWidth={5} /> : null}
      {shortcut ? (
        <Line {...shortcut} stroke={GUIDE} strokeWidth={2.5} strokeDasharray="5 6" strokeLinecap="round" />
      ) : null}
    </Svg>
  )
})

interface RouteColoursProps {
  id: string
  measured: MeasuredLine
  window: MapWindow
}

/** The colours run from one corner of the whole route to the other, so that its pieces fit together. */
function RouteColours({ id, measured: { box }, window }: RouteColoursProps) {
  if (!box) return null
  const scale = 2 ** window.zoom
  const corner = ({ x, y }: Pixel) => onWindow(window, { x: x * scale, y: y * scale })
  const [first, last] = [corner(box.first), corner(box.last)]
  return (
    <Defs>
      <LinearGradient id={id} gradientUnits="userSpaceOnUse" x1={first.x} y1={first.y} x2={last.x + 1} y2={last.y}>
        <Stop offset="0" stopColor="#FF9A5C" />
        <Stop offset="1" stopColor="#F0420A" />
      </LinearGradient>
    </Defs>
  )
}
