import { Pressable, StyleSheet, Text } from 'react-native'
import { palette } from '@/ui/theme'

interface DangerButtonProps {
  label: string
  disabled: boolean
  onPress: () => void
}

export const DangerButton = ({ label, disabled, onPress }: DangerButtonProps) => (
  <Pressable
    role="button"
    disabled={disabled}
    onPress={onPress}
    style={({ pressed }) => [styles.button, disabled ? styles.disabled : pressed && styles.pressed]}
  >
    <Text style={styles.label}>{label}</Text>
  </Pressable>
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
  pressed: { opacity: 0.8 },
  disabled: { opacity: 0.45 },
})
