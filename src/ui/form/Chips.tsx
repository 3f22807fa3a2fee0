/*
 * Draws short labels that can be chosen, one at a time or as a wrapping group. Neither component
 * keeps a selection: the caller passes in what is chosen, hears of a press and passes in the new
 * state. The group is the simple case, with plain toggle chips, while a single chip can also act
 * as a radio button, carry a hint or icon, or be filled.
 */
import { type PressableProps, StyleSheet, Text, View } from 'react-native'
import { Glyph, type GlyphName } from '../Glyph'
import { pressedKey } from '../pressedKey'
import { Tappable } from '../Tappable'
import { palette } from '../theme'

interface ChipProps extends Pick<PressableProps, 'aria-label' | 'disabled' | 'onLayout'> {
  label: string
  /** A second, quieter line. */
  hint?: string
  /** Behind the label. */
  icon?: GlyphName
  isChosen: boolean
  /** In its group only one can be chosen. */
  isRadio?: boolean
  /** Stands out more than anything around it when it is chosen. */
  isFilled?: boolean
  /**
   * Called without the press event, so a handler with optional parameters can be passed as it is.
   */
  onPress: () => void
}

/** A short word that can be chosen. */
export function Chip(props: ChipProps) {
  // What remains in `pressable` is spread first on the `Tappable`, so the role, state and handler
  // set after it win. `disabled` is part of it and is read again for the style.
  const { label, hint, icon, isChosen, isRadio = false, isFilled = false, onPress, ...pressable } = props
  const chosen = isFilled ? styles.filled : styles.chosen
  const chosenLabel = isFilled ? styles.filledLabel : styles.chosenLabel
  return (
    <Tappable
      {...pressable}
      {...(isRadio ? { role: 'radio', 'aria-checked': isChosen } : { role: 'button', ...pressedKey(isChosen) })}
      onPress={() => onPress()}
      style={[styles.chip, isChosen && chosen, pressable.disabled && styles.disabled]}
    >
      <View style={styles.line}>
        <Text style={[styles.label, isChosen && chosenLabel]}>{label}</Text>
        {icon ? <Glyph name={icon} size={15} color={isChosen ? palette.accentText : palette.textSoft} /> : null}
      </View>
      {hint ? <Text style={styles.hint}>{hint}</Text> : null}
    </Tappable>
  )
}

/**
 * Keys may mix numbers and strings. The React key includes the type, so 1 and '1' become
 * "number:1" and "string:1" and don't clash.
 */
interface ChipsProps<Key extends string | number> {
  options: readonly { key: Key; label: string }[]
  selected: readonly Key[]
  onToggle: (key: Key) => void
}

/**
 * `onToggle` gets the key alone, for choosing and for undoing a choice; the caller tells them
 * apart by its own `selected`.
 */
export const Chips = <Key extends string | number>({ options, selected, onToggle }: ChipsProps<Key>) => (
  <View style={styles.chips}>
    {options.map(({ key, label }) => (
      <Chip
        key={`${typeof key}:${key}`}
        label={label}
        isChosen={selected.includes(key)}
        onPress={() => onToggle(key)}
      />
    ))}
  </View>
)

/**
 * The chosen look is laid over `chip`, and `disabled` over both. It changes only the opacity, so a
 * disabled chip still shows whether it is chosen.
 */
const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    minWidth: 56,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 6,
    // As round as one line can be.
    borderRadius: 22,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.bg,
  },
  chosen: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  filled: { borderColor: palette.accent, backgroundColor: palette.accent },
  disabled: { opacity: 0.45 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  label: { flexShrink: 1, fontSize: 13.5, lineHeight: 19, fontWeight: '600', color: palette.textSoft },
  chosenLabel: { fontWeight: '800', color: palette.accentText },
  filledLabel: { fontWeight: '800', color: palette.onAccent },
  hint: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
