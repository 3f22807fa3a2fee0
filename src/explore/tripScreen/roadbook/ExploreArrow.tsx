/*
 * Draws the arrow for one move as an SVG on a 200 by 200 canvas that is scaled to `size`.
 * `arrowMove` supplies the geometry and `arrowStyleOf` the look, and the two meet only here.
 * Painting order sets what covers what: context, road, the arrow's line, its head or the arrival
 * circle, and last the dot at the start.
 */
import { memo, useId } from 'react'
import { Circle, Defs, G, LinearGradient, Path, Stop, Svg } from 'react-native-svg'
import {
  ARRIVE_GLYPH,
  ARROW_GRADIENT_STOPS,
  ARROW_HEADS,
  type ArrowStyle,
  arrowMove,
  arrowStyleOf,
} from './arrowShapes'

interface ExploreArrowProps {
  arrowStyle: string
  move: string | null
  size: number
  dim?: boolean
}

/** What to do at a point of the route. */
export const ExploreArrow = memo(function ExploreArrow({ arrowStyle, move, size, dim = false }: ExploreArrowProps) {
  // Ids are the whole page's.
  const gradient = `arrow-${useId().replace(/\W/g, '')}`
  const style = arrowStyleOf(arrowStyle)
  // `start` and `tip` also span the gradient, so its colours run along the arrow whichever way it
  // points.
  const { path, start, tip, headAngle, context } = arrowMove(move)
  const isArrival = move === 'arrive'
  // `as const` keeps the literal types, which the SVG props ask for when this is spread into them.
  const line = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const
  return (
    <Svg width={size} height={size} viewBox="0 0 200 200" opacity={dim ? 0.45 : 1}>
      <Defs>
        <LinearGradient
          id={gradient}
          gradientUnits="userSpaceOnUse"
          x1={start[0]}
          y1={start[1]}
          x2={tip[0]}
          y2={tip[1]}
        >
          {ARROW_GRADIENT_STOPS.map(([offset, color]) => (
            <Stop key={offset} offset={offset} stopColor={color} />
          ))}
        </LinearGradient>
      </Defs>
      {context ? (
        <Path
          d={context}
          {...line}
          stroke={style.context.color}
          strokeWidth={style.context.width}
          strokeDasharray={style.context.dash}
        />
      ) : null}
      {style.roadWidth > 0 ? (
        <Path d={path} {...line} stroke={style.context.color} strokeWidth={style.roadWidth} />
      ) : null}
      <Path
        d={path}
        {...line}
        stroke={style.stroke === 'gradient' ? `url(#${gradient})` : style.stroke}
        strokeWidth={style.width}
        strokeDasharray={style.dash}
      />
      {isArrival ? (
        <Circle
          cx={ARRIVE_GLYPH.tip[0]}
          cy={ARRIVE_GLYPH.tip[1]}
          r={13}
          fill={style.headColor}
          stroke="#FFFFFF"
          strokeWidth={5}
        />
      ) : (
        <G transform={`translate(${tip.join(' ')}) rotate(${headAngle}) scale(${style.headScale})`}>
          <Head {...style} />
        </G>
      )}
      <StartDot at={start} {...style} />
    </Svg>
  )
})

/**
 * The chevron is an open line and has to be stroked; the other heads are filled shapes. A head is
 * drawn around the origin, and the group around it scales it, turns it and moves it to the tip.
 */
const Head = ({ head, headColor }: ArrowStyle) =>
  head === 'chevron' ? (
    <Path
      d={ARROW_HEADS.chevron}
      fill="none"
      stroke={headColor}
      strokeWidth={9}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  ) : (
    <Path d={ARROW_HEADS[head]} fill={headColor} />
  )

/**
 * A dot without fill becomes a ring of width 4, in its own outline colour or else that of the
 * head. A filled one gets an outline of 3 if the style names one, otherwise a width of 0.
 */
function StartDot({ at: [cx, cy], dot, headColor }: ArrowStyle & { at: [number, number] }) {
  const { fill, radius } = dot
  const outline = dot.outline ?? (fill ? undefined : headColor)
  const width = !fill ? 4 : outline ? 3 : 0
  return <Circle cx={cx} cy={cy} r={radius} fill={fill ?? 'none'} stroke={outline} strokeWidth={width} />
}
