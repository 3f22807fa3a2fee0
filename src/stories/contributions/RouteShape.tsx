/*
 * Draws a line of points as an SVG path in a box of fixed size. The path and the end circles are
 * computed from the same line, size and margin, so the circles sit on the path's ends. An empty
 * line leaves just the box.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path } from 'react-native-svg'
import { palette } from '@/ui/theme'
import { type LinePoint, shapePath, shapePoints } from './routeLine'

/**
 * The end circle reaches 4.5 from its centre, radius 3.5 plus half its stroke of 2, so a margin
 * below that could cut it off at the edge.
 */
const MARGIN = 6

interface RouteShapeProps {
  /**
   * Compared by reference in `memo`: pass the same array while the line is unchanged, or the
   * drawing is computed again.
   */
  line: readonly LinePoint[]
  width: number
  height: number
  /** Where it begins and ends. */
  showEnds?: boolean
  strokeWidth?: number
}

/** A route as a small drawing, the north up. One with thousands of points isn't drawn anew at every key. */
export const RouteShape = memo(function RouteShape(props: RouteShapeProps) {
  const { line, width, height, showEnds = true, strokeWidth = 2.5 } = props
  const points = shapePoints(line, width, height, MARGIN)
  const [start, end] = [points[0], points.at(-1)]
  return (
    <View style={[styles.box, { width, height }]}>
      {start && end ? (
        <Svg width={width} height={height} viewBox={`0 0 ${width} ${height}`} aria-hidden>
          <Path
            d={shapePath(line, width, height, MARGIN)}
            fill="none"
            stroke={palette.accent}
            strokeWidth={strokeWidth}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
          {showEnds ? (
            <>
              <Circle cx={start[0]} cy={start[1]} r={3.5} fill={palette.accent} />
              <Circle cx={end[0]} cy={end[1]} r={3.5} fill={palette.surface} stroke={palette.accent} strokeWidth={2} />
            </>
          ) : null}
        </Svg>
      ) : null}
    </View>
  )
})

const styles = StyleSheet.create({
  box: { flexShrink: 0, overflow: 'hidden', borderRadius: 12, backgroundColor: palette.surfaceRaised },
})
