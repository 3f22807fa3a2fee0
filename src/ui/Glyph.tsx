import Ionicons from '@expo/vector-icons/Ionicons'
import { View } from 'react-native'

// A browser's loader gives up after 12 seconds and each icon with it, unless the font was asked for before: then they
// show as soon as it is there.
Ionicons.loadFont().catch(() => {})

export type GlyphName = keyof typeof Ionicons.glyphMap

interface GlyphProps {
  name: GlyphName
  size: number
  color: string
}

/** A picture of the icon font. Always decoration: the control around it carries the words for a screen reader. */
export function Glyph({ name, size, color }: GlyphProps) {
  // The box keeps its place while the font is still loading, so that nothing jumps.
  return (
    <View aria-hidden style={{ width: size, height: size, flexShrink: 0 }}>
      <Ionicons name={name} size={size} color={color} style={{ lineHeight: size }} />
    </View>
  )
}
