/*
 * Puts a label above a group of choices and gives the group that label as its accessible name; the
 * star of a required one is drawn but isn't part of the name.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formStyles } from '@/ui/formKit'
import { palette } from '@/ui/theme'

interface LabelledChoiceProps {
  label: string
  required?: boolean
  children: ReactNode
}

export const LabelledChoice = ({ label, required, children }: LabelledChoiceProps) => (
  <View role="group" aria-label={label} style={styles.choice}>
    <Text style={formStyles.label}>
      {label}
      {required ? <Text style={styles.star}> *</Text> : null}
    </Text>
    {children}
  </View>
)

const styles = StyleSheet.create({
  choice: { gap: 8 },
  star: { color: palette.accentText },
})
