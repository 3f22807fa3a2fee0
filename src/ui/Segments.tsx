/*
 * Draws a row of equal segments and marks the one whose key equals `value`. It holds no choice of
 * its own: a press only reports the key, and the mark moves once the caller passes the new
 * `value`.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Tappable } from './Tappable'
import { palette } from './theme'

interface SegmentsProps<K extends string> {
  /**
   * Keys must differ, as they also serve as React keys. The hint is for screen readers alone and
   * isn't drawn.
   */
  options: readonly { key: K; label: string; hint?: string }[]
  value: K
  /**
   * Also called when the segment already chosen is pressed again.
   */
  onChange: (key: K) => void
  /** What is chosen here, where it is a setting and not a page of its own. */
  setting?: string
}

/** Two or three things side by side, one of which is chosen. */
export const Segments = <K extends string>({ options, value, onChange, setting }: SegmentsProps<K>) => (
  <View role={setting ? 'radiogroup' : 'tablist'} aria-label={setting} style={styles.segments}>
    {options.map(({ key, label, hint }) => {
      // Feeds both the colours and the state that is read out: `aria-checked` for a setting,
      // `aria-selected` for tabs.
      const isChosen = key === value
      return (
        <Tappable
          key={key}
          {...(setting ? { role: 'radio', 'aria-checked': isChosen } : { role: 'tab', 'aria-selected': isChosen })}
          accessibilityHint={hint}
          onPress={() => onChange(key)}
          style={[styles.segment, isChosen && styles.chosen]}
        >
          <Text style={[styles.label, isChosen && styles.chosenLabel]}>{label}</Text>
        </Tappable>
      )
    })}
  </View>
)

/**
 * A `flexBasis` of 0 with equal growth gives segments the same width, however long their labels
 * are.
 */
const styles = StyleSheet.create({
  segments: {
    flexDirection: 'row',
    gap: 4,
    padding: 4,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: palette.border,
    backgroundColor: palette.surfaceRaised,
  },
  segment: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 0,
    minWidth: 52,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
  },
  chosen: { backgroundColor: palette.accent },
  label: { fontSize: 14, lineHeight: 20, fontWeight: '600', textAlign: 'center', color: palette.textSoft },
  chosenLabel: { fontWeight: '700', color: palette.onAccent },
})
