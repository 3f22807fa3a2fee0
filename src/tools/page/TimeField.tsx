/*
 * Edits a time as three boxes for hours, minutes and seconds, each with keys to step it up and
 * down. The value stays a single string owned by the parent: `splitTime` takes it apart for
 * drawing, and `withPart` puts one changed part back. While there is no time to split, a button is
 * drawn that sets a first one. Changes go up as functions of the latest string, so steps from a
 * held key add up even before the parent has drawn again.
 */
import { Fragment, useState } from 'react'
import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native'
import { twoDigits } from '@/ui/texts/localTime'
import { RepeatButton } from './RepeatButton'
import { splitTime, type TimeKind, typedPart, withPart } from './timeText'
import { MONO, tp } from './toolPalette'

/**
 * The order is a rule: a part's index here selects its number from `splitTime` and is the index
 * given to `withPart` and `typedPart`.
 */
const PARTS = [
  { name: '小时', unit: '时' },
  { name: '分钟', unit: '分' },
  { name: '秒', unit: '秒' },
]

/**
 * Used where `initialTime` is missing or gives null or undefined; an empty string from it would be
 * kept.
 */
const START = { clock: '12:00:00', duration: '1:00:00' }

interface TimeFieldProps {
  label: string
  kind: TimeKind
  value: string
  /** Gets a function, so that quick changes follow each other on the latest value. */
  onChange: (change: (value: string) => string) => void
  placeholder?: string
  /** The field may be cleared. */
  optional?: boolean
  /** What an empty field begins with. */
  initialTime?: () => string
}

export function TimeField(props: TimeFieldProps) {
  // `initialTime` is called at the press on the set button and not while drawing, so a time that
  // depends on the clock is fresh.
  const { label, kind, value, onChange, placeholder = '不填', optional, initialTime } = props
  // Decides which face is drawn: with parts the three boxes, without them the set button. The key
  // for clearing needs both `optional` and parts.
  const parts = splitTime(value)
  return (
    <View style={styles.field}>
      <View style={styles.head}>
        <Text style={styles.label}>{label}</Text>
        {optional && parts ? (
          <Pressable role="button" aria-label={`${label}不填`} hitSlop={12} onPress={() => onChange(() => '')}>
            <Text style={styles.clear}>不填</Text>
          </Pressable>
        ) : null}
      </View>
      {parts ? (
        <View style={styles.parts}>
          {PARTS.map((part, index) => (
            <Fragment key={part.name}>
              {index > 0 ? <Text style={styles.colon}>:</Text> : null}
              <TimePart
                {...part}
                label={label}
                value={parts[index] ?? 0}
                onStep={(step) => onChange((time) => withPart(time, index, kind, (old) => old + step))}
                onType={(text) => onChange((time) => withPart(time, index, kind, () => typedPart(text, index, kind)))}
              />
            </Fragment>
          ))}
        </View>
      ) : (
        <Pressable
          role="button"
          aria-label={`设置${label}`}
          onPress={() => onChange(() => initialTime?.() ?? START[kind])}
          style={styles.empty}
        >
          <Text style={styles.placeholder}>{placeholder}</Text>
          <Text style={styles.set}>设置</Text>
        </Pressable>
      )}
    </View>
  )
}

/**
 * `value` is the part as it counts, which may differ from what its box shows while someone types.
 */
interface TimePartProps {
  name: string
  unit: string
  label: string
  value: number
  onStep: (step: number) => void
  onType: (text: string) => void
}

/** What is typed counts at once, so that no button can come before it; it keeps its look until the cursor leaves. */
function TimePart({ name, unit, label, value, onStep, onType }: TimePartProps) {
  // The raw text while typing, null otherwise. With 75 typed as the minutes of 10:30:00 the box
  // shows 75 although the time is already 10:59:00; drawn from `value` alone, the box would be
  // rewritten under the cursor at each key.
  const [typed, setTyped] = useState<string | null>(null)
  const step = (by: number) => () => {
    // Without this the box would go on showing the typed text and hide the step: after typing 75,
    // a step down must show 58.
    setTyped(null)
    onStep(by)
  }
  return (
    <View style={styles.part}>
      <RepeatButton icon="chevron-up" label={`${name}加 1`} onStep={step(1)} />
      <TextInput
        aria-label={`${label}，${name}`}
        value={typed ?? twoDigits(value)}
        onChangeText={(text) => {
          // The text is kept for the box and passed on in the same event, so nothing waits for the
          // blur, which only drops the text and lets the counted value show.
          setTyped(text)
          onType(text)
        }}
        onBlur={() => setTyped(null)}
        keyboardType="number-pad"
        maxLength={2}
        selectTextOnFocus
        style={styles.input}
      />
      <RepeatButton icon="chevron-down" label={`${name}减 1`} onStep={step(-1)} />
      <Text style={styles.unit}>{unit}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: 6 },
  head: { flexDirection: 'row', justifyContent: 'space-between' },
  label: { fontSize: 14.5, lineHeight: 21, color: tp.textSoft },
  clear: { fontSize: 14.5, lineHeight: 21, fontWeight: '700', color: tp.accentText },
  parts: { flexDirection: 'row', alignItems: 'center', borderRadius: 14, backgroundColor: tp.well },
  part: { flex: 1, alignItems: 'center', paddingBottom: 8 },
  colon: { ...MONO, fontSize: 26, color: tp.textMuted, paddingBottom: 20 },
  input: {
    ...MONO,
    width: '100%',
    minHeight: 44,
    padding: 0,
    fontSize: 30,
    textAlign: 'center',
    color: tp.ink,
  },
  unit: { fontSize: 13, lineHeight: 18, color: tp.textMuted },
  empty: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 14,
    borderRadius: 14,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: tp.borderStrong,
  },
  placeholder: { flex: 1, fontSize: 15, lineHeight: 21, color: tp.textMuted },
  set: { fontSize: 15, lineHeight: 21, fontWeight: '700', color: tp.accentText },
})
