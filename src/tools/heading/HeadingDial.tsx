/*
 * Draws a compass dial as SVG in a fixed 220 by 220 space, which the view box scales to the size
 * asked for. The memoized face depends on one flag alone, while the needle and the target mark are
 * drawn over it and turned by SVG rotation. Letters and numbers are placed by sine and cosine
 * instead, so that they stay upright.
 */
import { memo } from 'react'
import { View } from 'react-native'
import Svg, { Circle, G, Line, Polygon, Text as SvgText } from 'react-native-svg'
import { tp } from '../toolKit'

/**
 * The middle of the view box and the pivot of the rotations, so it has to change together with the
 * view box.
 */
const C = 110
export const LETTERS = ['N', 'E', 'S', 'W']
const NUMBERS = [30, 60, 120, 150, 210, 240, 300, 330]

/** A place on the dial around (middle, middle), for what stands upright there. */
export const onDial = (middle: number, radius: number, deg: number) => {
  // Sine gives x and minus cosine gives y, because 0° is up, angles run clockwise and y grows
  // downwards: middle 110, radius 74 and 90° give x 184, y 110.
  const angle = (deg * Math.PI) / 180
  return { x: middle + radius * Math.sin(angle), y: middle - radius * Math.cos(angle) }
}

interface HeadingDialProps {
  deg: number | null
  /**
   * Only colours the pointing half of the needle; an old heading keeps its place but is muted.
   */
  live: boolean
  size: number
  target: number | null
  showNumbers?: boolean
}

/** A dial on which north is always up, and the needle turns. */
export const HeadingDial = ({ deg, live, size, target, showNumbers = false }: HeadingDialProps) => (
  <View
    role="img"
    aria-label={deg === null ? '航向：还没有方向' : `航向 ${Math.round(deg)} 度`}
    style={{ width: size, height: size }}
  >
    <Svg width={size} height={size} viewBox="0 0 220 220">
      <Face showNumbers={showNumbers} />
      {target === null ? null : (
        <Polygon points="110,16 103,4 117,4" fill={tp.success} transform={`rotate(${target} ${C} ${C})`} />
      )}
      {deg === null ? null : (
        <G transform={`rotate(${deg} ${C} ${C})`}>
          <Polygon points={`${C - 3},${C} ${C - 3},160 ${C + 3},160 ${C + 3},${C}`} fill={tp.borderStrong} />
          <Polygon points={`${C - 5},${C} ${C},22 ${C + 5},${C}`} fill={live ? tp.accent : tp.textMuted} />
        </G>
      )}
      <Circle cx={C} cy={C} r={7} fill={tp.text} />
    </Svg>
  </View>
)

/** The face of the dial doesn't turn, so it is drawn once. */
const Face = memo(({ showNumbers }: { showNumbers: boolean }) => {
  // Both steps divide 30, so the long ticks are hit either way: 72 ticks at 5°, 24 at 15°.
  const step = showNumbers ? 5 : 15
  return (
    <>
      <Circle cx={C} cy={C} r={106} fill={tp.dial} stroke={tp.border} strokeWidth={1} />
      {Array.from({ length: 360 / step }, (_, index) => index * step).map((deg) => {
        const isMain = deg % 30 === 0
        return (
          <Line
            key={deg}
            x1={C}
            y1={10}
            x2={C}
            y2={isMain ? 22 : 16}
            transform={`rotate(${deg} ${C} ${C})`}
            stroke={isMain ? tp.text : tp.textMuted}
            strokeWidth={isMain ? 2.2 : 1.2}
          />
        )
      })}
      {LETTERS.map((letter, index) => (
        <DialText key={letter} radius={74} deg={index * 90} size={showNumbers ? 15 : 16} isStrong={index === 0}>
          {letter}
        </DialText>
      ))}
      {showNumbers
        ? NUMBERS.map((deg) => (
            <DialText key={deg} radius={76} deg={deg} size={9.5}>
              {String(deg)}
            </DialText>
          ))
        : null}
    </>
  )
})

interface DialTextProps {
  children: string
  radius: number
  deg: number
  size: number
  isStrong?: boolean
}

function DialText({ children, radius, deg, size, isStrong = false }: DialTextProps) {
  // This y is the centre, but SVG text stands on its baseline, so it is lowered by 0.36 of the
  // size, 5.4 for size 15.
  const { x, y } = onDial(C, radius, deg)
  return (
    <SvgText
      x={x}
      y={y + size * 0.36}
      textAnchor="middle"
      fontSize={size}
      fontWeight="700"
      fill={isStrong ? tp.text : tp.textMuted}
    >
      {children}
    </SvgText>
  )
}
