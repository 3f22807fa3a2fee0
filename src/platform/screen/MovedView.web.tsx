/*
 * Writes each movement straight into the element's style, so that moving renders nothing again.
 */
import { useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'
import type { MovedViewProps } from './MovedView'

export function MovedView({ follow, style, children }: MovedViewProps) {
  const view = useRef<View>(null)
  useLayoutEffect(
    () =>
      follow(({ x, y, scale, rotation }) => {
        const { style } = view.current as unknown as HTMLElement
        // CSS applies these from right to left: an x of 10 at scale 2 shifts the content by 20
        // pixels before the turn.
        style.transform = `rotate(${rotation}deg) scale(${scale}) translate(${x}px, ${y}px)`
      }),
    [follow],
  )
  return (
    <View ref={view} style={style}>
      {children}
    </View>
  )
}
