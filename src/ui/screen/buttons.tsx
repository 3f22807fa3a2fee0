/*
 * Draws the labelled buttons of a screen and the row that sets two of them side by side. Both
 * exported buttons hand their props to one private component and differ only in `kind`, which
 * picks colours, height and label size. Sizes are written for a phone; the hooks from `./inCar`
 * enlarge them on a tablet in a car.
 */
import { Children, type ReactNode } from 'react'
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { palette } from '../theme'
import { useCarStyles, useCarTimes } from './inCar'

interface ButtonProps {
  label: string
  icon?: GlyphName
  onPress: () => void
  disabled?: boolean
  size?: 'compact'
}

/** The one thing a screen wants to be done. */
export const PrimaryButton = (props: ButtonProps) => <Button {...props} kind="primary" />

export const SecondaryButton = (props: ButtonProps) => <Button {...props} kind="secondary" />

/** Two answers or ways on, side by side; below each other where their texts are too long for that. */
export const ActionRow = ({ children }: { children: ReactNode }) => (
  <View style={STYLES.row}>
    {Children.map(children, (button) => button && <View style={STYLES.share}>{button}</View>)}
  </View>
)

function Button({
  label,
  icon,
  onPress,
  disabled = false,
  size,
  kind,
}: ButtonProps & { kind: 'primary' | 'secondary' }) {
  // The grown styles are cached by the identity of the object passed in, so this must be the
  // module's constant. An object built during render would be grown again each time.
  const styles = useCarStyles(STYLES)
  // The glyph gets its size as a prop, which the grown styles don't reach, so it is multiplied by
  // hand: at 1.5 times, 16 becomes 24 and the compact 14 becomes 21.
  const times = useCarTimes()
  const compact = size === 'compact'
  const color = kind === 'primary' ? palette.onAccent : palette.textSoft
  // Later styles win, so the order counts: `compact` has to follow the kind to bring a primary
  // button from a height of 48 down to 44, and `compactLabel` has to follow `primaryLabel` to get
  // 13 instead of 15. A disabled button never takes the pressed look.
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        styles[kind],
        compact && styles.compact,
        disabled ? styles.disabled : pressed && styles.pressed,
      ]}
    >
      {icon ? <Glyph name={icon} size={(compact ? 14 : 16) * times} color={color} /> : null}
      <Text
        style={[styles.label, { color }, kind === 'primary' && styles.primaryLabel, compact && styles.compactLabel]}
      >
        {label}
      </Text>
    </Pressable>
  )
}

/**
 * An example for `share`: in a row 300 wide each button takes at least 132, and 132 + 12 + 132 =
 * 276 fits, so both grow to fill the line. If one needs 160, 160 + 12 + 132 = 304 doesn't fit and
 * the second one wraps.
 */
const STYLES = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  // More than half of the row for one of them doesn't fit: each then has a row of its own.
  share: { flexGrow: 1, minWidth: '44%' },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 8,
    borderRadius: 16,
  },
  primary: { minHeight: 48, backgroundColor: palette.accent },
  secondary: {
    minHeight: 46,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surfaceRaised,
  },
  compact: { minHeight: 44, borderRadius: 11, paddingHorizontal: 14, paddingVertical: 6, gap: 6 },
  pressed: { transform: [{ scale: 0.985 }] },
  disabled: { opacity: 0.45 },
  label: { flexShrink: 1, textAlign: 'center', fontSize: 14, fontWeight: '700' },
  primaryLabel: { fontSize: 15 },
  compactLabel: { fontSize: 13 },
})
