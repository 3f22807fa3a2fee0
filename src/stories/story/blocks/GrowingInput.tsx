/*
 * Wraps a text input that grows with its content and gives it the look shared by editable fields.
 * Value and changes belong to the caller. The caller's style comes last in the list and so wins
 * over the shared one.
 */
import { type StyleProp, StyleSheet, TextInput, type TextStyle } from 'react-native'
import { palette } from '@/ui/theme'

interface GrowingInputProps {
  label: string
  value: string
  maxLength: number
  placeholder: string
  onChange: (text: string) => void
  /**
   * Left out, the input takes several lines and may grow; set, it neither wraps nor asks for
   * content sizing.
   */
  oneLine?: boolean
  style?: StyleProp<TextStyle>
}

/** As high as its text. */
export const GrowingInput = ({ label, oneLine, onChange, style, ...input }: GrowingInputProps) => (
  <TextInput
    aria-label={label}
    multiline={!oneLine}
    onChangeText={onChange}
    placeholderTextColor={palette.textMuted}
    style={[styles.input, !oneLine && GROWING, style]}
    {...input}
  />
)

/** Phones do it by themselves, browsers want to be asked. */
const GROWING = { fieldSizing: 'content' } as TextStyle

const styles = StyleSheet.create({
  input: {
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
