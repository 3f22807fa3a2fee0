import type { StyleProp, TextStyle } from 'react-native'
import { FixedText } from '@/ui/FixedText'
import { instrumentStyles } from '../../instrumentPalette'

interface FigureProps {
  id?: string
  children: string
  size: number
  lineHeight?: number
  style?: StyleProp<TextStyle>
}

/** A number that is read at a glance. The phone's text size is left out: it would push figures off their place. */
export const InstrumentFigure = ({ id, children, size, lineHeight = 1.16 * size, style }: FigureProps) => (
  <FixedText
    id={id}
    numberOfLines={1}
    ellipsizeMode="clip"
    style={[instrumentStyles.figure, { fontSize: size, lineHeight }, style]}
  >
    {children}
  </FixedText>
)
