/*
 * Puts a label, with an optional star and note, above whatever control is passed as children, and
 * joins them into one group for screen readers. It knows nothing of the choice itself: value and
 * presses stay with the children.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { palette } from '../theme'
import { formStyles } from './formStyles'

interface LabelledChoiceProps {
  /**
   * Shown above the children and also read out as the group's name, there without the star.
   */
  label: string
  required?: boolean
  /** At the right of the label. */
  note?: string
  children: ReactNode
}

/** One thing that the user decides. */
export const LabelledChoice = ({ label, required, note, children }: LabelledChoiceProps) => (
  <View role="group" aria-label={label} style={styles.choice}>
    <View style={styles.head}>
      <Text style={formStyles.label}>
        {label}
        {required ? <Text style={styles.star}> *</Text> : null}
      </Text>
      {note ? <Text style={formStyles.muted}>{note}</Text> : null}
    </View>
    {children}
  </View>
)

const styles = StyleSheet.create({
  choice: { gap: 8 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', justifyContent: 'space-between', gap: 6 },
  star: { color: palette.accentText },
})
