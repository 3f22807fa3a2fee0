import { type ComponentRef, useLayoutEffect, useRef } from 'react'
import { StyleSheet, Text, type TextProps } from 'react-native'

/** One line that shrinks until it fits the width it is given. A browser can't do that by itself. */
export function FittedText({ style, ...props }: TextProps) {
  const { fontSize = 14 } = StyleSheet.flatten(style)
  const ref = useRef<ComponentRef<typeof Text>>(null)

  function shrink() {
    const line = ref.current as unknown as HTMLElement
    line.style.fontSize = `${fontSize}px`
    const { clientWidth, scrollWidth } = line
    if (scrollWidth > clientWidth) line.style.fontSize = `${(fontSize * (clientWidth - 1)) / scrollWidth}px`
  }
  useLayoutEffect(shrink)

  return <Text ref={ref} numberOfLines={1} {...props} onLayout={shrink} style={[style, { alignSelf: 'stretch' }]} />
}
