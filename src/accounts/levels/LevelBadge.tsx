/*
 * Shows the badge of a level, either as the server's picture or drawn from the shapes that
 * `levelBadgeArt` gives for it. Both ways fill the same square and dim alike, so callers need not
 * know which one they get. The drawing is laid out on a field of 100 by 100 and scaled to the
 * wanted size.
 */
import { useId } from 'react'
import { Image, View } from 'react-native'
import Svg, { Circle, Defs, LinearGradient, Path, Stop } from 'react-native-svg'
import { type BadgeShapeArt, levelBadgeArt } from './levelBadgeArt'

interface LevelBadgeProps {
  level: number
  size: number
  /** For levels that are still ahead. */
  dimmed?: boolean
  /** The server's own picture of the level; without one the badge is drawn. */
  iconUrl?: string | null
}

export function LevelBadge({ level, size, dimmed = false, iconUrl }: LevelBadgeProps) {
  const opacity = dimmed ? 0.38 : 1
  if (iconUrl) {
    return (
      <Image
        source={{ uri: iconUrl }}
        resizeMode="contain"
        accessibilityIgnoresInvertColors
        style={{ width: size, height: size, opacity }}
      />
    )
  }
  // Hidden from screen readers: the places that use a badge give the level in words.
  return (
    <View aria-hidden style={{ width: size, height: size, opacity }}>
      <DrawnBadge level={level} size={size} />
    </View>
  )
}

/**
 * A component of its own, so `useId` runs only for drawn badges and never behind the early return
 * above, where hooks are not allowed.
 */
function DrawnBadge({ level, size }: { level: number; size: number }) {
  // In a browser an id holds for the whole page: a badge on a hidden screen would lend its gradient, and show none.
  const gradient = `lv${level}-fill-${useId()}`
  const { fill, body, inset, shapes, frame } = levelBadgeArt(level)
  // Painted from back to front: body, inset line, shapes, frame. Stroke widths scale too, so at
  // size 40 the inset line of 1.6 is 0.64 wide. Shapes are keyed by path or centre, which must
  // differ within a badge.
  return (
    <Svg width={size} height={size} viewBox="0 0 100 100">
      <Defs>
        <LinearGradient id={gradient} x1="0" y1="0" x2="0" y2="1">
          <Stop offset="0" stopColor={fill[0]} />
          <Stop offset="1" stopColor={fill[1]} />
        </LinearGradient>
      </Defs>
      <Path d={body} fill={`url(#${gradient})`} />
      <Path d={inset} fill="none" stroke="#FFFFFF" strokeOpacity={0.35} strokeWidth={1.6} />
      {shapes.map((shape) => (
        <BadgeShape key={shape.kind === 'path' ? shape.d : `${shape.cx} ${shape.cy}`} shape={shape} />
      ))}
      {frame && <Path d={frame.d} fill="none" stroke={frame.color} strokeWidth={frame.width} />}
    </Svg>
  )
}

/** @public */
export function BadgeShape({ shape }: { shape: BadgeShapeArt }) {
  // The look is the same for circles and paths. `??` lets an opacity of 0 stand and fills in 1
  // only when none is given.
  const look = {
    fill: shape.fill,
    fillOpacity: shape.opacity ?? 1,
    stroke: shape.stroke,
    strokeWidth: shape.strokeWidth,
    strokeDasharray: shape.dash,
    strokeLinecap: 'round',
    strokeLinejoin: 'round',
  } as const
  return shape.kind === 'circle' ? (
    <Circle cx={shape.cx} cy={shape.cy} r={shape.r} {...look} />
  ) : (
    <Path d={shape.d} {...look} />
  )
}
