/*
 * Draws the coloured notice line used on stage cards. The tone picks text and background colour
 * together, and the presence of a press handler decides whether the line acts as a button.
 */
import { StyleSheet, Text } from 'react-native'
import { Glyph, type GlyphName } from '@/ui/Glyph'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

const TONES = {
  warning: { color: palette.warningText, backgroundColor: 'rgba(242, 181, 68, 0.16)' },
  danger: { color: palette.dangerText, backgroundColor: 'rgba(230, 83, 75, 0.14)' },
}

interface NoticeProps {
  /**
   * Taken from the keys of TONES, so a new tone added there is accepted here at once.
   */
  tone: keyof typeof TONES
  icon: GlyphName
  text: string
  disabled?: boolean
  onPress?: () => void
}

/** A coloured line on a card, to be read or pressed. */
export function Notice({ tone, icon, text, disabled, onPress }: NoticeProps) {
  // The glyph and the text share this colour. Without onPress the line below has no button role
  // and is disabled, whatever the disabled prop says.
  const { color, backgroundColor } = TONES[tone]
  return (
    <Tappable
      role={onPress ? 'button' : undefined}
      disabled={disabled || !onPress}
      onPress={onPress}
      style={[styles.notice, { backgroundColor }]}
    >
      <Glyph name={icon} size={18} color={color} />
      <Text style={[styles.text, { color }]}>{text}</Text>
    </Tappable>
  )
}

const styles = StyleSheet.create({
  notice: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderRadius: 12,
  },
  text: { flex: 1, fontSize: 13, lineHeight: 19, fontWeight: '600' },
})
