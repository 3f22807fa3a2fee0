import { type ReactNode, useLayoutEffect, useState } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'

/** Applied in this order to what lies in the view: moved, then scaled, then turned. */
export interface Movement {
  x: number
  y: number
  scale: number
  /** In degrees. */
  rotation: number
}

export interface MovedViewProps {
  /** Tells where the view is, at once and whenever that changes. Gives the function that ends it. */
  follow: (move: (movement: Movement) => void) => () => void
  style: StyleProp<ViewStyle>
  children: ReactNode
}

/** A view that is moved many times a second, while what lies in it rests. */
export function MovedView({ follow, style, children }: MovedViewProps) {
  const [at, setAt] = useState<Movement>({ x: 0, y: 0, scale: 1, rotation: 0 })
  useLayoutEffect(() => follow(setAt), [follow])
  const transform = [{ rotate: `${at.rotation}deg` }, { scale: at.scale }, { translateX: at.x }, { translateY: at.y }]
  return <View style={[style, { transform }]}>{children}</View>
}
