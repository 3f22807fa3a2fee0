import { type StyleProp, Text, type TextStyle } from 'react-native'
import { useScale } from './ToolFigure'
import { tp } from './toolPalette'

interface AdviceProps {
  children: string
  /** The type's size on a phone. */
  size?: number
  style?: StyleProp<TextStyle>
}

/** The sentence that the co-driver reads aloud. It grows with the figures beside it. */
export function Advice({ children, size = 18, style }: AdviceProps) {
  const fontSize = size * useScale()
  const lineHeight = Math.ceil(fontSize * 1.4)
  return <Text style={[{ fontSize, lineHeight, fontWeight: '800', color: tp.textSoft }, style]}>{children}</Text>
}
