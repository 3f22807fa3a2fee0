import type { ComponentProps, ReactNode } from 'react'
import { Pressable, type StyleProp, type ViewStyle } from 'react-native'
import { instrumentStyles } from './instrumentPalette'

interface KeyProps extends Omit<ComponentProps<typeof Pressable>, 'style' | 'children'> {
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Whatever is pressed among the instruments: it gives way a little under the finger. */
export const InstrumentKey = ({ style, ...props }: KeyProps) => (
  <Pressable role="button" {...props} style={({ pressed }) => [style, pressed && instrumentStyles.pressed]} />
)
