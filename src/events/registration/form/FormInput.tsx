import { useState } from 'react'
import { StyleSheet, Text, TextInput, type TextInputProps, useWindowDimensions, View } from 'react-native'
import { formStyles } from '@/ui/formKit'
import { palette } from '@/ui/theme'
import { maskIdNo } from '../registrationProfile'

interface FormInputProps extends Pick<TextInputProps, 'placeholder' | 'maxLength'> {
  label: string
  required?: boolean
  value: string
  /** Left out for a text that can only be read. */
  onChange?: (text: string) => void
  /** What the registration profile holds. A text that is still the same gets the tag. */
  saved?: string
  tag?: string
  isPhone?: boolean
  /** Shown with stars while nobody edits it. */
  isSecret?: boolean
}

/** So wide is a phone number, which may be the one that is called after an accident, and what an input has around it. */
export const PHONE_WIDTH = 95
const AROUND_TEXT = 30
/** Of two texts side by side the other one leaves a phone number its room. */
const TEXT_WIDTH = 80

export function FormInput(props: FormInputProps) {
  const { label, required, value, onChange, saved, tag = '已带入', isPhone, isSecret, ...input } = props
  const [isEdited, setEdited] = useState(false)
  const { fontScale } = useWindowDimensions()
  const minWidth = isPhone ? AROUND_TEXT + fontScale * PHONE_WIDTH : fontScale * TEXT_WIDTH
  const isFilled = saved !== undefined && saved !== '' && value === saved
  return (
    <View style={[styles.field, { minWidth }]}>
      <View style={styles.head}>
        <Text style={styles.label}>
          {label}
          {required ? <Text style={styles.star}> *</Text> : null}
        </Text>
        {isFilled ? <Text style={styles.tag}>{tag}</Text> : null}
      </View>
      <TextInput
        aria-label={label}
        value={isSecret && !isEdited ? maskIdNo(value) : value}
        editable={onChange !== undefined}
        onChangeText={onChange}
        onFocus={() => setEdited(true)}
        onBlur={() => setEdited(false)}
        keyboardType={isPhone ? 'phone-pad' : 'default'}
        placeholderTextColor={palette.textMuted}
        style={[formStyles.input, !onChange && styles.readOnly]}
        {...input}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  field: { flex: 1, gap: 6 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  label: { flex: 1, fontSize: 13, lineHeight: 19, fontWeight: '700', color: palette.text },
  star: { color: palette.accentText },
  readOnly: { color: palette.textSoft, backgroundColor: palette.surfaceRaised },
  tag: { flexShrink: 0, fontSize: 11, lineHeight: 16, color: palette.successText },
})
