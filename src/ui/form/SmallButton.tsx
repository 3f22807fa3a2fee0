/*
 * Draws a low button with a text and perhaps an icon before it, and leaves the pressing to
 * Tappable. `tone` settles one colour that icon and text share, and `disabled` both goes to
 * Tappable and fades the whole button.
 */
import { StyleSheet, Text } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { Tappable } from '../Tappable'
import { palette } from '../theme'

interface SmallButtonProps {
  label: string
  icon?: GlyphName
  tone?: 'accent'
  disabled?: boolean
  onPress: () => void
}

export function SmallButton({ label, icon, tone, disabled = false, onPress }: SmallButtonProps) {
  const accent = tone === 'accent'
  const color = accent ? palette.accentText : palette.textSoft
  // Later styles win: `accent` replaces the border and background of `button`, while `disabled`
  // just adds opacity. A disabled accent button therefore keeps its colours.
  return (
    <Tappable
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, accent && styles.accent, disabled && styles.disabled]}
    >
      {icon ? <Glyph name={icon} size={15} color={color} /> : null}
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Tappable>
  )
}

/**
 * The height is a minimum and the label may shrink, so a long label can wrap and make the button
 * taller.
 */
const styles = StyleSheet.create({
  button: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surfaceRaised,
  },
  accent: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  disabled: { opacity: 0.45 },
  label: { flexShrink: 1, fontSize: 13, fontWeight: '700' },
})
