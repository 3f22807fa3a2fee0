/*
 * Draws the levels as a climb: coloured ground, a dashed route and the walked part of it in SVG,
 * with names and badges laid over it as ordinary views. Both layers use the same coordinates,
 * `ALTITUDE_WIDTH` by `ALTITUDE_HEIGHT`. The SVG scales them through its `viewBox`, the views
 * through percentages, and the two match because the frame keeps that same aspect ratio.
 */
import { useId } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import Svg, { ClipPath, Defs, G, Path, Rect } from 'react-native-svg'
import { palette } from '@/ui/theme'
import {
  ALTITUDE_HEIGHT,
  ALTITUDE_WIDTH,
  altitudeArea,
  altitudeBands,
  altitudeMarkerSize,
  altitudePoints,
  altitudeRoute,
} from './altitude'
import { LevelBadge } from './LevelBadge'
import type { LevelStep } from './levelDetail'
import { WalkedRoute } from './WalkedRoute'

interface LevelAltitudeProps {
  steps: LevelStep[]
  level: number
  /**
   * The share of the way from `level` to the next one, so 0.3 is 30%.
   */
  progress: number
}

/**
 * Turns drawing units into a share of the frame: half of `ALTITUDE_WIDTH` becomes 50%, whatever
 * the size on screen.
 */
const across = (x: number) => `${(x / ALTITUDE_WIDTH) * 100}%` as const
const down = (y: number) => `${(y / ALTITUDE_HEIGHT) * 100}%` as const

/** All levels as a climb, and how far up the user is. */
export function LevelAltitude({ steps, level, progress }: LevelAltitudeProps) {
  // The id has to be unique, since on the web `url(#…)` looks through the whole page and could
  // find the ground of another climb.
  const ground = `altitude-area-${useId()}`
  // Points and steps are paired by index further down, so they must keep the same order.
  const points = altitudePoints(steps.map((step) => step.level))
  const bands = altitudeBands(points)
  // Undefined when there are no steps, and then no name is drawn. The name's right edge lies 6
  // units to the right of the summit: `right` counts from the frame's other side, hence the width
  // less `summit.x` less 6.
  const summit = points.at(-1)

  // The drawing is read out as one image with one label. Inside the SVG later shapes cover earlier
  // ones: ground, bands, dashed route, walked route. The bands are rectangles of full height, cut
  // to the ground by the clip path.
  return (
    <View
      accessible
      role="img"
      aria-label={`等级之路：一共 ${steps.length} 级，你在第 ${level} 级`}
      style={styles.frame}
    >
      <Svg width="100%" height="100%" viewBox={`0 0 ${ALTITUDE_WIDTH} ${ALTITUDE_HEIGHT}`}>
        <Defs>
          <ClipPath id={ground}>
            <Path d={altitudeArea(points)} />
          </ClipPath>
        </Defs>
        <Path d={altitudeArea(points)} fill={palette.surfaceRaised} />
        <G clipPath={`url(#${ground})`}>
          {bands.map(({ name, color, x, width }) => (
            <Rect
              key={`${name} ${x}`}
              x={x}
              y={0}
              width={width}
              height={ALTITUDE_HEIGHT}
              fill={color}
              fillOpacity={0.16}
            />
          ))}
        </G>
        <Path
          d={altitudeRoute(points)}
          fill="none"
          stroke={palette.textMuted}
          strokeOpacity={0.5}
          strokeWidth={2.5}
          strokeDasharray="2 6"
          strokeLinecap="round"
        />
        <WalkedRoute points={points} level={level} progress={progress} />
      </Svg>
      {bands.map(({ name, color, x, width }) => (
        <Text
          key={`${name} ${x}`}
          numberOfLines={1}
          style={[styles.band, { color, left: across(x), width: across(width), top: down(ALTITUDE_HEIGHT - 16) }]}
        >
          {name}
        </Text>
      ))}
      {summit && (
        <Text
          numberOfLines={1}
          style={[styles.summit, { right: across(ALTITUDE_WIDTH - summit.x - 6), top: down(summit.y - 32) }]}
        >
          {steps.at(-1)?.name}
        </Text>
      )}
      {points.map((point, index) => {
        // `left` and `top` place the marker's corner on the point; the negative margin of half its
        // size moves its centre there, so a badge of 40 shifts by 20.
        const size = altitudeMarkerSize(point.level, level)
        // The user's own level is not ahead and keeps its full colour. The backing is inset by 12%
        // of the size, 4.8 for a badge of 40, so that it stays behind the emblem.
        const ahead = point.level > level
        return (
          <View key={point.x} style={[styles.marker, { left: across(point.x), top: down(point.y), margin: -size / 2 }]}>
            {/* A dimmed badge is see-through; the route would run across its emblem. */}
            {ahead && <View style={[styles.backing, { margin: size * 0.12, borderRadius: size / 2 }]} />}
            <LevelBadge level={point.level} size={size} dimmed={ahead} iconUrl={steps[index]?.iconThumbUrl} />
          </View>
        )
      })}
    </View>
  )
}

/**
 * `aspectRatio` must follow the drawing's own proportions, or badges and names would slip off the
 * route. Markers let touches through.
 */
const styles = StyleSheet.create({
  frame: { alignSelf: 'stretch', aspectRatio: ALTITUDE_WIDTH / ALTITUDE_HEIGHT },
  // The margin keeps the names clear of the large badge at the foot of the climb.
  band: { position: 'absolute', marginTop: 6, textAlign: 'center', fontSize: 11, fontWeight: '700' },
  summit: { position: 'absolute', fontSize: 11, fontWeight: '800', color: palette.accentText },
  backing: { ...StyleSheet.absoluteFill, backgroundColor: palette.surface },
  marker: { position: 'absolute', pointerEvents: 'none' },
})
