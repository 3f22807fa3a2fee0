import type { ComponentProps } from 'react'
import { Pressable, type StyleProp, type ViewStyle } from 'react-native'

interface TappableProps extends Omit<ComponentProps<typeof Pressable>, 'style'> {
  style?: StyleProp<ViewStyle>
  /** The opacity while a finger is on it. */
  dim?: number
}

/** A row, a card or a picture that can be pressed: a button, unless it is given another role. */
export const Tappable = ({ style, dim = 0.75, ...props }: TappableProps) => (
  <Pressable role="button" {...props} style={({ pressed }) => [style, pressed && { opacity: dim }]} />
)
