import { useState } from 'react'
import { type StyleProp, Text, type TextStyle, useWindowDimensions, View } from 'react-native'
import { FixedText } from '@/ui/FixedText'
import { MONO, tp } from './toolPalette'

/** Widths in units of the font size. */
const CHARACTER = 0.605
const CHINESE = 1.02

const unitsOf = (text: string) =>
  [...text].reduce((sum, character) => sum + (character > '\u2e80' ? CHINESE : CHARACTER), 0)

/** Sizes were chosen on a phone of this width. */
const PHONE_WIDTH = 390
const MOST = 1.7

/** By how much larger figures may be on this screen. */
export function useScale(): number {
  const { width, height } = useWindowDimensions()
  return Math.min(MOST, Math.max(1, Math.min(width, height) / PHONE_WIDTH))
}

interface FigureProps {
  size: number
  children: string
  /** Smaller characters behind it, such as a unit or the milliseconds. */
  small?: string
  smallStyle?: TextStyle
  style?: StyleProp<TextStyle>
}

/** How large the smaller characters are; below this size they can't be read. */
const SMALL = 0.5
const SMALLEST = 13

/** A number on one line, as large as its place allows. It is fitted by counting: measuring takes too long at 20 Hz. */
export function ToolFigure({ size, children, small = '', smallStyle, style }: FigureProps) {
  const [width, setWidth] = useState(0)
  const largest = size * useScale()
  const share = Math.max(SMALL, SMALLEST / largest)
  const units = unitsOf(children) + share * unitsOf(small)
  const fontSize = width > 0 ? Math.min(largest, width / units) : largest
  const lineOf = (height: number) => ({ fontSize: height, lineHeight: Math.ceil(height * 1.2) })
  return (
    <View style={fill} onLayout={({ nativeEvent }) => setWidth(Math.floor(nativeEvent.layout.width))}>
      <FixedText numberOfLines={1} ellipsizeMode="clip" style={[MONO, lineOf(fontSize), { color: tp.ink }, style]}>
        {children}
        {small ? <Text style={[lineOf(fontSize * share), smallStyle]}>{small}</Text> : null}
      </FixedText>
    </View>
  )
}

const fill = { alignSelf: 'stretch' } as const
