import { type ReactNode, useId } from 'react'
import { Pressable, type StyleProp, Text, type TextStyle, type ViewStyle } from 'react-native'

interface TickRowProps {
  checked: boolean
  onToggle: () => void
  box: ReactNode
  /** What one agrees to; documents in it can be opened. */
  children: ReactNode
  style?: StyleProp<ViewStyle>
  textStyle?: StyleProp<TextStyle>
}

/**
 * A box to tick beside a text with links. A finger may press anywhere in the row; a screen reader finds the box, named
 * by the text, and the links beside it, which it couldn't reach inside the box.
 */
export function TickRow({ checked, onToggle, box, children, style, textStyle }: TickRowProps) {
  const textId = useId()
  return (
    <Pressable accessible={false} tabIndex={-1} onPress={() => onToggle()} style={style}>
      <Pressable role="checkbox" aria-checked={checked} aria-labelledby={textId} onPress={() => onToggle()}>
        {box}
      </Pressable>
      <Text id={textId} style={textStyle}>
        {children}
      </Text>
    </Pressable>
  )
}
