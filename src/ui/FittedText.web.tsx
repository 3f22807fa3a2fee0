import { type ComponentRef, useLayoutEffect, useRef } from 'react'
import { StyleSheet, Text, type TextProps } from 'react-native'

const SMALLEST_PX = 8

/** A text on one line, or on `numberOfLines`, that shrinks to its width: a browser can't do that by itself. */
export function FittedText({ style, ...props }: TextProps) {
  const { fontSize = 14 } = StyleSheet.flatten(style)
  const ref = useRef<ComponentRef<typeof Text>>(null)

  function shrink() {
    const line = ref.current as unknown as HTMLElement
    line.style.fontSize = `${fontSize}px`
    const { clientWidth, scrollWidth } = line
    if (props.numberOfLines) {
      // How the words fall into lines isn't known before.
      const isCut = () => line.scrollHeight > line.clientHeight || line.scrollWidth > line.clientWidth
      for (let size = fontSize - 1; isCut() && size >= SMALLEST_PX; size -= 1) line.style.fontSize = `${size}px`
    } else if (scrollWidth > clientWidth) line.style.fontSize = `${(fontSize * (clientWidth - 1)) / scrollWidth}px`
  }
  useLayoutEffect(shrink)

  return <Text ref={ref} numberOfLines={1} {...props} onLayout={shrink} style={[style, { alignSelf: 'stretch' }]} />
}
