/*
 * Draws a bottom sheet with one input per field and hands the values back as strings under the
 * fields' keys. The state lives in `OpenSheet`, which is mounted only while the sheet is visible,
 * so closing it drops whatever was typed. Every input reports through `change`, which writes a ref
 * first and the state after it; drawing reads the state, submitting reads the ref. `onSubmit` runs
 * before `onClose`, and a message from it is shown in place of closing.
 */
import { useRef, useState } from 'react'
import { type KeyboardTypeOptions, StyleSheet, Text, TextInput, View } from 'react-native'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { ButtonRow, ToolButton } from './buttons'
import { TimeField } from './TimeField'
import { Live } from './ticker'
import { MONO, tp } from './toolPalette'

interface SheetField {
  /** The name under which its value comes back. */
  key: string
  label: string
  kind?: 'text' | 'decimal' | 'integer' | 'clock' | 'duration'
  placeholder?: string
  defaultValue?: string
  /** For times, see `TimeField`. */
  optional?: boolean
  initialTime?: () => string
}

type Values = Record<string, string>

interface InputSheetProps {
  visible: boolean
  title: string
  hint?: string
  fields: SheetField[]
  submitLabel?: string
  /** What the values mean at present, where one has to know it before submitting them. */
  note?: (values: Values, now: number) => string | null
  /** Gives what is wrong, which keeps the sheet open. */
  onSubmit: (values: Values) => string | undefined
  onClose: () => void
}

/** Asks for a few values; each opening begins anew. */
export const InputSheet = ({ visible, ...sheet }: InputSheetProps) => (visible ? <OpenSheet {...sheet} /> : null)

/**
 * Splits the fields in two: times are drawn by `TimeField`, all others by a plain `TextInput` with
 * the system's keyboard.
 */
const isTime = ({ kind }: SheetField) => kind === 'clock' || kind === 'duration'

const NOTE_CHECK_MS = 1000

/**
 * A kind without an entry, such as 'text', gives undefined and so the default keyboard.
 */
const KEYBOARDS: Partial<Record<string, KeyboardTypeOptions>> = { decimal: 'decimal-pad', integer: 'number-pad' }

function OpenSheet(props: Omit<InputSheetProps, 'visible'>) {
  const { title, hint, fields, submitLabel = '确定', note, onSubmit, onClose } = props
  // Made once per opening: defaults that change while the sheet is open are ignored, and a field
  // without one starts as an empty string. The object itself also serves as the mark for "nothing
  // typed yet", so it must never be changed in place.
  const [before] = useState<Values>(() =>
    Object.fromEntries(fields.map(({ key, defaultValue = '' }) => [key, defaultValue])),
  )
  // A press right after a key is faster than the next drawing.
  const latest = useRef(before)
  const [values, setValues] = useState(before)
  const [error, setError] = useState<string>()

  // Takes a function so that two changes before the next drawing build on each other: two hour
  // steps from 10:30:00 give 12:30:00, where both would give 11:30:00 if they started from the
  // drawn value. Each change makes a new object, so `values !== before` holds from the first one
  // on, even if the old text is typed back in.
  const change = (key: string, next: (value: string) => string) => {
    latest.current = { ...latest.current, [key]: next(latest.current[key] ?? '') }
    setValues(latest.current)
  }
  const submit = () => {
    // Reads the ref, since `values` may still lack the last key. An empty string counts as no
    // objection, just like undefined.
    const wrong = onSubmit(latest.current)
    if (wrong) setError(wrong)
    else onClose()
  }
  // Only these take part in the keyboard's order: the first may get the focus on opening, and the
  // last one's return key submits, even where a time field follows it. With any time field in the
  // sheet nothing is focused, so the keyboard stays down at first.
  const inputs = fields.filter((field) => !isTime(field))
  const hasTime = inputs.length < fields.length
  return (
    <BottomSheet
      name={title}
      visible
      onClose={onClose}
      hasTyped={values !== before}
      buttons={
        <>
          {note ? (
            <Live everyMs={NOTE_CHECK_MS}>
              {(now) => {
                const text = note(values, now)
                return text ? <Text style={styles.note}>{text}</Text> : null
              }}
            </Live>
          ) : null}
          {error ? (
            <Text role="alert" style={styles.error}>
              {error}
            </Text>
          ) : null}
          <ButtonRow>
            <ToolButton label="取消" onPress={onClose} />
            <ToolButton label={submitLabel} tone="primary" onPress={submit} />
          </ButtonRow>
        </>
      }
    >
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      {hint ? <Text style={styles.hint}>{hint}</Text> : null}
      {fields.map((field) => {
        // `defaultValue` is taken out so that it doesn't reach `TimeField` with `rest`, which
        // leaves the placeholder, `optional` and `initialTime`.
        const { key, label, kind = 'text', defaultValue: _, ...rest } = field
        const value = values[key] ?? ''
        if (kind === 'clock' || kind === 'duration') {
          return (
            <TimeField
              key={key}
              {...rest}
              label={label}
              kind={kind}
              value={value}
              onChange={(next) => change(key, next)}
            />
          )
        }
        const isLast = field === inputs.at(-1)
        const isNumber = kind !== 'text'
        return (
          <View key={key} style={styles.field}>
            <Text style={styles.label}>{label}</Text>
            <TextInput
              aria-label={label}
              value={value}
              onChangeText={(text) => change(key, () => text)}
              placeholder={rest.placeholder}
              placeholderTextColor={tp.textMuted}
              keyboardType={KEYBOARDS[kind]}
              selectTextOnFocus={isNumber}
              autoFocus={!hasTime && field === inputs[0]}
              returnKeyType={isLast ? 'done' : 'next'}
              onSubmitEditing={isLast ? submit : undefined}
              style={[styles.input, isNumber && styles.number]}
            />
          </View>
        )
      })}
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  title: { fontSize: 19, lineHeight: 26, fontWeight: '800', color: tp.text },
  hint: { fontSize: 14, lineHeight: 21, color: tp.textSoft },
  field: { gap: 6 },
  label: { fontSize: 14.5, lineHeight: 21, color: tp.textSoft },
  input: {
    minHeight: 52,
    paddingHorizontal: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: tp.borderStrong,
    backgroundColor: tp.well,
    fontSize: 17,
    color: tp.text,
  },
  number: { ...MONO, fontSize: 24 },
  note: { paddingBottom: 6, fontSize: 15, lineHeight: 22, fontWeight: '700', color: tp.text },
  error: { paddingBottom: 6, fontSize: 15, lineHeight: 22, fontWeight: '700', color: tp.dangerText },
})
