import { memo, useId, useMemo } from 'react'
import Svg, { Circle, Defs, Line, LinearGradient, Path, Stop } from 'react-native-svg'
import { LARGEST_DRAWING } from '@/platform/pictures/drawingSize'
import type { Position, TripPoint } from '../trip/exploreTrip'
import { type MapWindow, piecesOf } from './mapWindow'
import { linePath, type MeasuredLine, measureLine, routeShape } from './routeShape'
import { metersPerPixel, type Pixel, project } from './tileMath'

const GUIDE = '#2F80ED'
const SMALLEST_RING_PX = 6

const middleOf = (a: Pixel, b: Pixel): Pixel => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** Whether a circle around a place in the window reaches into it. */
const touches = ({ left, top, right, bottom }: MapWindow, { x, y }: Pixel, radius: number) =>
  x > -radius && x < right - left + radius && y > -radius && y < bottom - top + radius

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

  const onWindow = ({ x, y }: { x: number; y: number }) => ({ x: x - sheetX - left, y: y - sheetY - top })
  const scaled = ({ x, y }: { x: number; y: number }) => onWindow({ x: x * 2 ** zoom, y: y * 2 ** zoom })
  const first = measured.box && scaled(measured.box.first)
  const last = measured.box && scaled(measured.box.last)
  const ring = focusPoint && {
    ...onWindow(project(focusPoint, zoom)),
    radius: focusPoint.radiusM / metersPerPixel(focusPoint.lat, zoom),
  }
  const [from, to] = (!guide && straight?.map((end) => onWindow(project(end, zoom)))) || []
  const isRingHere = ring && ring.radius > SMALLEST_RING_PX && touches(window, ring, ring.radius + 1)
  const isStraightHere = from && to && touches(window, middleOf(from, to), Math.hypot(to.x - from.x, to.y - from.y) / 2)
  if (!walked && !ahead && !arrows && !guide && !isRingHere && !isStraightHere) return null
  const width = thumbnail ? 3 : 5
  const stroke = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const
  return (
    <Svg width={right - left} height={bottom - top} style={{ position: 'absolute', left, top }} pointerEvents="none">
      {first && last ? (
        <Defs>
          <LinearGradient
            id={gradient}
            gradientUnits="userSpaceOnUse"
            x1={first.x}
            y1={first.y}
            x2={last.x + 1}
            y2={last.y}
          >
            <Stop offset="0" stopColor="#FF9A5C" />
            <Stop offset="1" stopColor="#F0420A" />
          </LinearGradient>
        </Defs>
      ) : null}
      {ahead ? <Path {...stroke} d={ahead} stroke="#FFFFFF" strokeOpacity={0.85} strokeWidth={width + 3} /> : null}
      {walked ? <Path {...stroke} d={walked} stroke="#8C7F73" strokeOpacity={0.75} strokeWidth={width} /> : null}
      {/* What is left of a trip that is over is no more than the white that lies below it: nobody was there. */}
      {ahead && !isOver ? <Path {...stroke} d={ahead} stroke={`url(#${gradient})`} strokeWidth={width} /> : null}
      {arrows && !thumbnail ? <Path {...stroke} d={arrows} stroke="#FFFFFF" strokeWidth={2} /> : null}
      {isRingHere ? (
        <Circle
          cx={ring.x}
          cy={ring.y}
          r={ring.radius}
          fill="#FF5A1F"
          fillOpacity={0.12}
          stroke="#FF5A1F"
          strokeWidth={2}
          strokeDasharray="6 5"
        />
      ) : null}
      {guide ? <Path {...stroke} d={guide} stroke={GUIDE} strokeWidth={5} /> : null}
      {isStraightHere ? (
        <Line
          x1={from.x}
          y1={from.y}
          x2={to.x}
          y2={to.y}
          stroke={GUIDE}
          strokeWidth={2.5}
          strokeDasharray="5 6"
          strokeLinecap="round"
        />
      ) : null}
    </Svg>
  )
})
