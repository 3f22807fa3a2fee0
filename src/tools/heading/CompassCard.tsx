/*
 * Draws the compass as one SVG in a fixed 240-unit box that is scaled to `size`. Ticks and target
 * mark sit in a group turned by minus the heading, while the letters are placed one by one at the
 * same angles and the needle stays still. With heading 200 and target 245 the mark thus stands 45
 * degrees right of the top.
 */
import { memo } from 'react'
import { View } from 'react-native'
import Svg, { Circle, G, Line, Polygon, Text as SvgText } from 'react-native-svg'
import { tp } from '../toolKit'
import { LETTERS, onDial } from './HeadingDial'

/**
 * The centre of the box in both directions; each rotation turns about it.
 */
const C = 120
const RIM = 14

interface CompassCardProps {
  heading: number | null
  target: number | null
  size: number
}

/** The card turns under a fixed pointer, so that the heading stands at the top. */
export function CompassCard({ heading, target, size }: CompassCardProps) {
  // Without a heading the card is drawn as for 0, and the label leaves the degrees out.
  const deg = Math.round(heading ?? 0)
  return (
    <View
      role="img"
      aria-label={heading === null ? '罗盘' : `罗盘：当前航向 ${deg} 度`}
      style={{ width: size, height: size }}
    >
      <Svg width={size} height={size} viewBox="0 0 240 240">
        <Circle cx={C} cy={C} r={108} fill={tp.dial} stroke={tp.borderStrong} strokeWidth={2} />
        <G transform={`rotate(${-(heading ?? 0)} ${C} ${C})`}>
          <Ticks />
          {target === null ? null : (
            <Polygon points="120,20 112,6 128,6" fill={tp.success} transform={`rotate(${target} ${C} ${C})`} />
          )}
        </G>
        {LETTERS.map((letter, index) => {
          // Upright, wherever the card has turned to.
          const { x, y } = onDial(C, 68, index * 90 - (heading ?? 0))
          const isNorth = index === 0
          return (
            <SvgText
              key={letter}
              x={x}
              y={y + 6}
              textAnchor="middle"
              fontSize={isNorth ? 18 : 16}
              fontWeight="800"
              fill={isNorth ? tp.accentText : tp.text}
            >
              {letter}
            </SvgText>
          )
        })}
        <Polygon points="120,66 110,88 130,88" fill={tp.ink} />
        <Line x1={C} y1={88} x2={C} y2={150} stroke={tp.ink} strokeWidth={3} strokeLinecap="round" />
      </Svg>
    </View>
  )
}

/**
 * Takes no props, so `memo` spares the twelve lines a redraw when the heading changes; just the
 * group around them turns.
 */
const Ticks = memo(() =>
  Array.from({ length: 12 }, (_, index) => index * 30).map((deg) => {
    // True for 0, 90, 180 and 270, whose lines run from 14 to 32 instead of 26.
    const isMain = deg % 90 === 0
    return (
      <Line
        key={deg}
        x1={C}
        y1={RIM}
        x2={C}
        y2={RIM + (isMain ? 18 : 12)}
        transform={`rotate(${deg} ${C} ${C})`}
        stroke={deg === 0 ? tp.accent : isMain ? tp.text : tp.textMuted}
        strokeWidth={deg === 0 ? 4 : isMain ? 3 : 2}
      />
    )
  }),
)
