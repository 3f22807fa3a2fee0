import { type ReactNode, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { monotonicNow } from '@/platform/monotonicClock'
import { FittedText } from '@/ui/FittedText'
import { pressedKey } from '@/ui/pressedKey'
import { useIsSideKeys } from './ToolPage'
import { TONES, tp } from './toolPalette'

interface ToolButtonProps {
  label: string
  /** Gets for how long the finger was on the key, in ms: what it stamps happened when that came down. */
  onPress?: (heldMs: number) => void
  /** For keys that act while they are held. */
  onPressIn?: () => void
  onPressOut?: () => void
  tone?: 'secondary' | 'primary' | 'danger'
  /** Something is on that this button switches off. */
  active?: boolean
  disabled?: boolean
  compact?: boolean
  /** Pressed while the car drives over stones. */
  driving?: boolean
  /** Shares of the row; 0 is as wide as the label. */
  flex?: number
  accessibilityLabel?: string
}

/** A browser would wait for a moment whether the finger scrolls. */
const AT_ONCE = { delayPressIn: 0 }

export function ToolButton(props: ToolButtonProps) {
  const { label, tone = 'secondary', active, disabled, compact, driving, flex = 1, accessibilityLabel } = props
  const isColumn = useIsSideKeys()
  const height = driving ? styles.driving : compact ? styles.compact : null
  const downAt = useRef<number | null>(null)
  const comeDown = () => {
    downAt.current = monotonicNow()
    props.onPressIn?.()
  }
  const lift = () => {
    // A screen reader presses without a finger.
    const heldMs = downAt.current === null ? 0 : monotonicNow() - downAt.current
    downAt.current = null
    props.onPress?.(heldMs)
  }
  const width = isColumn ? null : flex === 0 ? styles.asLabel : { flex }
  return (
    <Pressable
      role="button"
      aria-label={accessibilityLabel}
      {...pressedKey(active)}
      disabled={disabled}
      {...AT_ONCE}
      onPress={lift}
      onPressIn={comeDown}
      onPressOut={props.onPressOut}
      style={({ pressed }) => [
        styles.button,
        styles[tone],
        height,
        width,
        active && styles.active,
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <FittedText
        numberOfLines={isColumn || driving ? 2 : 1}
        style={[
          styles.label,
          driving && styles.drivingLabel,
          tone !== 'secondary' && styles.onColour,
          active && styles.activeLabel,
        ]}
      >
        {label}
      </FittedText>
    </Pressable>
  )
}

/** Side by side, or one below the other where the keys stand beside the page. */
export const ButtonRow = ({ children }: { children: ReactNode }) => (
  <View style={useIsSideKeys() ? styles.column : styles.row}>{children}</View>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  column: { gap: 8 },
  button: {
    minHeight: 52,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 8,
    borderRadius: 14,
    borderWidth: 1,
  },
  compact: { minHeight: 44 },
  driving: { minHeight: 76 },
  asLabel: { minWidth: 48, paddingHorizontal: 14 },
  secondary: { backgroundColor: tp.surface, borderColor: tp.borderStrong },
  primary: { backgroundColor: tp.accent, borderColor: tp.accent },
  danger: { backgroundColor: tp.danger, borderColor: tp.danger },
  active: { backgroundColor: TONES.warn.soft, borderColor: TONES.warn.line },
  pressed: { opacity: 0.75 },
  disabled: { opacity: 0.4 },
  label: { fontSize: 16, lineHeight: 22, fontWeight: '800', textAlign: 'center', color: tp.text },
  drivingLabel: { fontSize: 19, lineHeight: 26 },
  onColour: { color: tp.onAccent },
  activeLabel: { color: TONES.warn.text },
})
