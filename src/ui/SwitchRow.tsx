/*
 * Puts words and a `Toggle` side by side, both reporting to the same `onChange`; the row variant
 * adds only padding and a dividing line. The words are hidden from screen readers and the tab
 * order as a control, so that the switch is met there once and not twice.
 */
import { Pressable, StyleSheet, Text, View } from 'react-native'
import { Toggle } from './Toggle'
import { palette } from './theme'

interface SwitchRowProps {
  label: string
  detail?: string
  /** Beside the label: why the switch doesn't move. */
  mark?: string
  /**
   * The caller must store what `onChange` reports: a tap on the words sends the opposite of this
   * value.
   */
  value: boolean
  onChange: (value: boolean) => void
  /**
   * Blocks the words as well as the switch, and mutes the label.
   */
  disabled?: boolean
}

/** A row of a `ListGroup` with a switch. */
export const SwitchRow = (props: SwitchRowProps) => (
  <View style={styles.row}>
    <SwitchLine {...props} />
  </View>
)

/** A switch beside its words; a tap on them counts as well. */
export const SwitchLine = ({ label, detail, mark, ...toggle }: SwitchRowProps) => (
  <View style={styles.switch}>
    <Pressable
      accessible={false}
      tabIndex={-1}
      disabled={toggle.disabled}
      onPress={() => toggle.onChange(!toggle.value)}
      style={styles.texts}
    >
      <View style={styles.line}>
        <Text style={[styles.label, toggle.disabled && styles.dimmed]}>{label}</Text>
        {mark ? <Text style={styles.mark}>{mark}</Text> : null}
      </View>
      {detail ? <Text style={styles.detail}>{detail}</Text> : null}
    </Pressable>
    <Toggle label={label} {...toggle} />
  </View>
)

/**
 * The words take all the width beside the switch and are at least 44 high, which keeps them easy
 * to tap.
 */
const styles = StyleSheet.create({
  row: {
    paddingHorizontal: 14,
    paddingVertical: 6,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: palette.border,
  },
  switch: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, minHeight: 44, justifyContent: 'center', gap: 2, paddingVertical: 4 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8 },
  label: { flexShrink: 1, fontSize: 15, lineHeight: 21, color: palette.text },
  dimmed: { color: palette.textMuted },
  mark: { fontSize: 12, lineHeight: 18, color: palette.textMuted },
  detail: { fontSize: 12.5, lineHeight: 18, color: palette.textMuted },
})
