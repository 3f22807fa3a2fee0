import { useRef } from 'react'
import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, Text } from 'react-native'
import { palette } from '@/ui/theme'

interface Option {
  key: string
  label: string
  hint?: string
  disabled?: boolean
}

/** So much of the option before the chosen one stays in sight, as a sign that there are more. */
const PEEK = 56

interface OptionRowProps {
  options: Option[]
  chosen: string
  onChoose: (key: string) => void
}

/** One of several, side by side; it scrolls when there are many. */
export function OptionRow({ options, chosen, onChoose }: OptionRowProps) {
  const row = useRef<ScrollView>(null)
  /** What was chosen on the way here may stand far behind others that can't be chosen. */
  const isShown = useRef(false)
  const show = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    if (!isShown.current) row.current?.scrollTo({ x: Math.max(0, layout.x - PEEK), animated: false })
    isShown.current = true
  }
  return (
    <ScrollView
      ref={row}
      horizontal
      showsHorizontalScrollIndicator={false}
      role="radiogroup"
      contentContainerStyle={styles.row}
    >
      {options.map(({ key, label, hint, disabled = false }) => {
        const isChosen = key === chosen
        return (
          <Pressable
            key={key}
            role="radio"
            aria-checked={isChosen}
            disabled={disabled}
            onPress={() => onChoose(key)}
            onLayout={isChosen ? show : undefined}
            style={({ pressed }) => [
              styles.option,
              isChosen && styles.chosen,
              disabled && styles.disabled,
              pressed && styles.pressed,
            ]}
          >
            <Text style={[styles.label, isChosen && styles.chosenLabel]}>{label}</Text>
            {hint ? <Text style={styles.hint}>{hint}</Text> : null}
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  row: { gap: 8 },
  option: {
    minHeight: 44,
    minWidth: 56,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.surface,
  },
  chosen: { borderColor: palette.accent, backgroundColor: palette.accentSoft },
  disabled: { opacity: 0.45 },
  pressed: { opacity: 0.75 },
  label: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: palette.textSoft },
  chosenLabel: { color: palette.accentText },
  hint: { fontSize: 12, lineHeight: 17, color: palette.textMuted },
})
