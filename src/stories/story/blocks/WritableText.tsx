import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, TextInput, type TextStyle } from 'react-native'
import { palette } from '@/ui/theme'

interface WritableTextProps {
  label: string
  value: string
  maxLength: number
  placeholder: string
  /** Null while the story is read. */
  onChange: ((text: string) => void) | null
  oneLine?: boolean
  style: StyleProp<TextStyle>
  /** Stands in for the text that is read, where that is no plain one. */
  children?: ReactNode
}

/** A text of the story, and the input that takes its place while the story is edited, as high as what is in it. */
export function WritableText({ label, onChange, oneLine, style, children, ...input }: WritableTextProps) {
  if (!onChange) {
    const plain = (
      <Text selectable style={style}>
        {input.value}
      </Text>
    )
    return children ?? (input.value ? plain : null)
  }
  return (
    <TextInput
      aria-label={label}
      multiline={!oneLine}
      onChangeText={onChange}
      placeholderTextColor={palette.textMuted}
      style={[styles.input, !oneLine && GROWING, style]}
      {...input}
    />
  )
}

/** Phones do it by themselves, browsers want to be asked. */
const GROWING = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  input: {
    minHeight: 48,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderRadius: 10,
    borderWidth: 1,
    borderColor: palette.borderStrong,
    backgroundColor: palette.bg,
    outlineColor: palette.accent,
    textAlignVertical: 'top',
  },
})
