/*
 * A button that asks for a sign-in code and shows in its label why it can't be pressed yet. It
 * keeps no timer: the caller counts down and passes new props.
 */
import { StyleSheet, Text } from 'react-native'
import { Tappable } from '@/ui/Tappable'
import { palette } from '@/ui/theme'

interface SendCodeButtonProps {
  /** Seconds until another code may be asked for. */
  countdown: number
  /**
   * Takes precedence over the countdown in the label, so a request under way reads 发送中… even if
   * seconds remain.
   */
  sending?: boolean
  /**
   * Blocks the button without changing its label, unlike the other two reasons.
   */
  disabled?: boolean
  onPress: () => void
}

export function SendCodeButton({ countdown, sending = false, disabled = false, onPress }: SendCodeButtonProps) {
  // A countdown of 42 blocks and reads "42 秒后重发"; at 0 the button is free again and shows its
  // first label.
  const blocked = disabled || sending || countdown > 0
  return (
    <Tappable disabled={blocked} onPress={onPress} style={[styles.button, blocked && styles.blocked]}>
      <Text style={styles.label}>{sending ? '发送中…' : countdown > 0 ? `${countdown} 秒后重发` : '获取验证码'}</Text>
    </Tappable>
  )
}

const styles = StyleSheet.create({
  button: {
    minWidth: 96,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: palette.accent,
  },
  label: { fontSize: 13, fontWeight: '700', color: palette.accentText },
  blocked: { opacity: 0.5 },
})
