/*
 * Draws the red button for steps towards deletion, dimmed while it is disabled.
 */
import { StyleSheet, Text } from 'react-native'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

interface DangerButtonProps {
  label: string
  disabled: boolean
  onPress: () => void
}

/**
 * When disabled is false, the second style entry is false too, which React Native ignores. It
 * comes last so that its opacity adds to the base style.
 */
export const DangerButton = ({ label, disabled, onPress }: DangerButtonProps) => (
  <Tappable disabled={disabled} onPress={onPress} style={[styles.button, disabled && styles.disabled]}>
    <Text style={styles.label}>{label}</Text>
  </Tappable>
)

const styles = StyleSheet.create({
  button: {
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 16,
    borderRadius: 16,
    backgroundColor: palette.danger,
  },
  label: { fontSize: 15, fontWeight: '700', color: '#FFFFFF' },
  disabled: { opacity: 0.45 },
})
