/*
 * Renders a pressable label in one of three looks, chosen by `kind`. The styles go through
 * `useCarStyles` first, so the component must read its result and not `STYLES` directly.
 */
import { StyleSheet, Text } from 'react-native'
import { useCarStyles } from './screen/inCar'
import { Tappable } from './Tappable'
import { palette } from './theme'

interface PillButtonProps {
  label: string
  onPress: () => void
  /** "quiet" is for the way out: small text without a shape. */
  kind?: 'filled' | 'outlined' | 'quiet'
}

/** The buttons of sheets, cards and notices that ask the user for something. */
export function PillButton({ label, onPress, kind = 'filled' }: PillButtonProps) {
  const styles = useCarStyles(STYLES)
  return (
    <Tappable onPress={onPress} style={[styles.button, styles[kind]]} dim={0.85}>
      <Text style={[styles.label, kind === 'outlined' && styles.outlinedLabel, kind === 'quiet' && styles.quietLabel]}>
        {label}
      </Text>
    </Tappable>
  )
}

/**
 * The names `filled`, `outlined` and `quiet` must match the values of `kind`, which looks them up.
 * They come after `button` in the style list and win: a quiet button is at least 44 high instead
 * of 48.
 */
const STYLES = StyleSheet.create({
  button: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 24,
    paddingVertical: 10,
    borderRadius: 999,
  },
  filled: { backgroundColor: palette.accent },
  outlined: { borderWidth: 1, borderColor: palette.borderStrong },
  quiet: { minHeight: 44 },
  label: { color: palette.onAccent, fontSize: 16, lineHeight: 22, fontWeight: '700', textAlign: 'center' },
  outlinedLabel: { color: palette.text, fontWeight: '600' },
  quietLabel: { color: palette.textMuted, fontSize: 14, lineHeight: 20, fontWeight: '500' },
})
