import { type ComponentRef, useRef, useState } from 'react'
import { StyleSheet, Text, type TextProps } from 'react-native'

/** One line that shrinks until it fits the width it is given. A browser can't do that by itself. */
export function FittedText({ style, ...props }: TextProps) {
  const { fontSize = 14 } = StyleSheet.flatten(style)
  const [scale, setScale] = useState(1)
  const line = useRef<ComponentRef<typeof Text>>(null)

  function measure() {
    const { clientWidth, scrollWidth } = line.current as unknown as Element
    if (scrollWidth > 0) setScale((current) => Math.min(1, (current * clientWidth) / scrollWidth))
  }

  return (
    <Text
      ref={line}
      numberOfLines={1}
      {...props}
      onLayout={measure}
      style={[style, { alignSelf: 'stretch', fontSize: fontSize * scale }]}
    />
  )
}
