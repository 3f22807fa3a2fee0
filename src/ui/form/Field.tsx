/*
 * Draws a labelled text input whose value lives with the caller: the text comes in as `value`, an
 * edit goes out through `onChange`, and no state is kept here. `max` and `maxLength` are two
 * different limits. The first merely changes the look of the counter beside the label, while the
 * second goes to the input itself, which then takes no more.
 */
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { characterCount } from '../texts/counts'
import { palette } from '../theme'
import { formStyles } from './formStyles'

interface FieldProps {
  label: string
  required?: boolean
  /** Only counted: the screen decides what becomes of a text that is too long. */
  max?: number
  value: string
  onChange: (text: string) => void
  placeholder?: string
  multiline?: boolean
  example?: string
  /** Beside the label: where the text came from. */
  mark?: string
  /** No more can be typed. */
  maxLength?: number
  inputMode?: 'tel'
}

/**
 * `maxLength` and `inputMode` stay in `input` and are spread onto the TextInput. A prop added to
 * FieldProps but not taken out here would land there too.
 */
export function Field({
  label,
  required,
  max,
  value,
  onChange,
  placeholder,
  multiline,
  example,
  mark,
  ...input
}: FieldProps) {
  // A `max` of 0 shows no counter, just as when it is left out.
  return (
    <View style={styles.field}>
      <View style={styles.labelRow}>
        <Text style={[formStyles.label, styles.label]}>
          {label}
          {required ? <Text style={styles.star}> *</Text> : null}
          {mark ? <Text style={styles.mark}>{`  ${mark}`}</Text> : null}
        </Text>
        {max ? <Counter length={characterCount(value)} max={max} /> : null}
      </View>
      <TextInput
        aria-label={label}
        value={value}
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={palette.textMuted}
        multiline={multiline}
        {...input}
        style={[formStyles.input, multiline ? styles.multiline : styles.oneLine]}
      />
      {example ? <Text style={formStyles.muted}>{example}</Text> : null}
    </View>
  )
}

/**
 * The limit itself still fits: with a `max` of 20, 20/20 looks normal and 21/20 turns bold in the
 * warning colour.
 */
const Counter = ({ length, max }: { length: number; max: number }) => (
  <Text style={[styles.counter, length > max && styles.tooLong]}>{`${length}/${max}`}</Text>
)

const styles = StyleSheet.create({
  field: { gap: 6 },
  labelRow: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  label: { flex: 1 },
  star: { color: palette.accentText },
  mark: { fontSize: 11.5, fontWeight: '400', color: palette.textMuted },
  counter: { fontSize: 11.5, color: palette.textMuted },
  tooLong: { fontWeight: '700', color: palette.warningText },
  oneLine: { textAlignVertical: 'center' },
  multiline: { minHeight: 96, paddingVertical: 10, textAlignVertical: 'top' },
})
